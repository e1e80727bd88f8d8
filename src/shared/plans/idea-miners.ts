/** An idea that a miner has found, and that waits for the user to approve or dismiss it. */
export type MinedProposal = {
  id: string;
  summary: string;
  /** As a rule project, feature, app, tool or exploration. */
  theme: string | null;
  /** From 0 to 1. */
  confidence: number | null;
  /** ISO 8601, like every time here. */
  proposedAt: string;
};

/** Something that the user once said they would like to do. */
export type IdeaMinerProposal = MinedProposal & {
  /** Their words, or an empty text. */
  context: string;
  /** The id of the memory that holds these words, where it was found. */
  sourceMemoryId: string | null;
  sourceTimestamp: string | null;
};

/** Something new that fits the user. */
export type ProposalMinerProposal = MinedProposal & {
  /** Why it fits them, or an empty text. */
  reasoning: string;
  /** Whose model wrote it: the one for Lumora, or the one for background work. */
  generatedBy: MinerMode;
  modelId: string;
};

export type MinerMode = 'lumora' | 'processing';

/** `GET /api/idea-miner/proposals` and `/api/proposal-miner/proposals`, newest first. */
export type MinedProposals<Proposal> = { proposals: Proposal[]; count: number };

/** `GET /api/idea-miner/status` and `/api/proposal-miner/status` */
export type IdeaScanStatus = {
  scanning: boolean;
  /** For the user to read; empty when nothing runs. */
  progress: string;
  lastScanAt: string | null;
  lastScanResults: number;
};

/** `POST /api/idea-miner/scan`, at the end of the scan. */
export type IdeaMinerScan = {
  success: true;
  /** How many excerpts the model has read; missing when there were none. */
  sampled?: number;
  proposalsAdded: number;
  totalProposals: number;
  /** For the user to read. */
  message: string;
};

/** `POST /api/proposal-miner/scan`, at the end of the scan. */
export type ProposalMinerScan = Omit<IdeaMinerScan, 'sampled'> & { mode: MinerMode; modelId: string };

/** `POST …/approve` and `POST …/dismiss` with `ids`. `remaining` is how many still wait. */
export type ApprovedProposals = { success: true; approved: number; remaining: number };
export type DismissedProposals = { success: true; dismissed: number; remaining: number };
