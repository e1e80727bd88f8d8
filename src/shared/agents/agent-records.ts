import type { JsonRecord } from '../values/unknown-values.js';

/** A decision of the log, as its list and its search answer it. Long texts are cut, unless `whole=true` is asked for. */
export type DecisionSummary = {
  /** Null, like the texts, for a page that somebody wrote by hand in another form. */
  decisionId: string | null;
  topic: string;
  choice: string | null;
  rationale: string | null;
  /** The name of its project, or the path of the code that the agent worked on. */
  project: string | null;
  /** Who logged it: `user`, or else an AI agent, such as `mcp-agent`. */
  source: string | null;
  timestamp: string | null;
  pageId: string;
};

/** `GET /api/decisions/list` and `/search` */
export type DecisionList = {
  decisions: DecisionSummary[];
  count: number;
  /** How many there are; not told by a search. */
  total?: number;
};

/** An entry of the journal that AI partners keep, as the list shows it. */
export type JournalEntrySummary = {
  id: string;
  title: string;
  createdAt: string;
  updatedAt: string;
  /** Who wrote it, as far as that is known. */
  model: string | null;
  modelDisplayName: string | null;
  source: string | null;
};

export type JournalEntry = JournalEntrySummary & { content: string };

/** `GET /api/journal/list`, newest first. */
export type JournalList = { entries: JournalEntrySummary[]; count: number; profileId: string };

/** `GET /api/journal/entry/:id` */
export type JournalEntryAnswer = { entry: JournalEntry; profileId: string };

/** How the user and AI agents work together, as the agents have noted it. The user may edit every part by hand. */
export type WorkingProfile = JsonRecord & {
  workingStyle?: JsonRecord;
  /** Texts, or objects with a `term`. */
  sharedVocabulary?: unknown[];
  interactionPatterns?: JsonRecord;
  trustCalibration?: JsonRecord;
  /** Oldest first. */
  observations?: (Observation | unknown)[];
};

/** `GET /api/collaboration-profile` */
export type WorkingProfileAnswer = { profile: WorkingProfile };

export type Observation = {
  timestamp: string;
  category: string;
  note: string;
  source: string;
  /** The session with a coding assistant that it comes from: it goes with that one. */
  sessionId?: string;
  /** Where that session took place. Who works on other code is not told. */
  folder?: string;
};

/** A note of the agents' scratchpad. */
export type ScratchEntry = {
  key: string;
  /** In bytes. */
  size: number;
  createdAt: string;
  updatedAt: string;
  /** Nobody has written it for a week. It stays until an agent clears the scratchpad. */
  expired: boolean;
  /** Told where the notes of all projects are listed. Notes for all work have none. */
  project?: { id: string; name: string };
};

/** `GET /api/scratchpad/read` */
export type ScratchNote = ScratchEntry & { content: string };

/** `GET /api/scratchpad/list`, newest change first: of one project, or with `everywhere=true` of all. */
export type ScratchList = { entries: ScratchEntry[]; count: number };
