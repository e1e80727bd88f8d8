import type { JsonRecord } from '../values/unknown-values.js';

export const KEYSTONE_CATEGORIES = [
  'identity',
  'preference',
  'rule',
  'glossary',
  'objective',
  'constraint',
] as const;

/** Where room is short, models are told only the beginning of a longer one. */
export const LONG_KEYSTONE_LENGTH = 1000;

/** A durable fact about the user. The timeline writes some without `hash`, `scope` and `projectId`. */
export type Keystone = {
  id: string;
  hash?: string;
  content: string;
  category?: string;
  /** `global`, or `project` in files from the time when projects had keystones of their own. */
  scope?: string;
  projectId?: string | null;
  /** ISO 8601, like every time here. */
  createdAt?: string;
  source?: string;
  /** From 0 to 1, like the two below. */
  confidence?: number;
  importance?: number;
  /** How readily it is told to a model: low for what is true but should not be volunteered. */
  activation?: number;
  /** "high" keeps it from programs outside. */
  sensitivity?: string;
  /** Marks of private things from which it comes, which keep it private as long as they are. */
  madeFrom?: string[];
  /** While it waits: what others had written that the model had read by then. They may have told it to propose this. */
  readFrom?: string[];
  /** While it waits: the memories, and the conversation, from which it comes. It goes for good with any of them. */
  sourceIds?: string[];
  /** Only in answers: whether programs outside hear nothing of it, for whichever of these reasons. */
  isKept?: boolean;
  /** The approved keystone that this proposal replaces once it is approved, unless both are kept (`keepBoth`). */
  supersedes?: string | null;
  /**
   * An approved keystone that is much like this proposal. Both may hold, as for a mother and a father, or only the new one:
   * the user is asked, and a program that doesn't ask keeps both.
   */
  mayReplace?: string;
  supersededBy?: string | null;
  version?: number;
  status?: string;
  /** What a proposal rests on: `quote`, `date`, `reason` and `detector`, each a text. */
  evidence?: JsonRecord;
  generatedBy?: string;
  lastConfirmedAt?: string;
  lastConfirmedBy?: string;
  /** From this day on the user is asked whether it still holds. */
  stale_after?: string;
  eventDate?: string | null;
  eventPrecision?: string | null;
};

/** A replacement that the user declined. */
export type DeniedRevision = { supersedes: string; deletedAt: string | null };

/** What `GET /api/keystone2/list` answers; both lists newest first. */
export type KeystoneList = {
  pending: Keystone[];
  approved: Keystone[];
  deniedRevisions: DeniedRevision[];
};

/** What `POST /api/keystone2/propose` answers: null where the keystone is known already. */
export type ProposedKeystone = { success: true; added: Keystone | null };

/** What `GET /api/keystone-miner/status` answers. */
export type MinerStatus = {
  scanning: boolean;
  jobId: string | null;
  /** For the user to read; stays after the scan has ended. */
  progress: string;
  lastScanAt: string | null;
  lastScanResults: number;
};

/** What `GET /api/keystone-miner/settings` answers. */
export type MinerSettings = {
  enabled: boolean;
  intervalDays: number;
  maxProposals: number;
  lastScanAt: string | null;
  lastScanResults: number;
};

/** What the two routes of the interview answer; a failure has only `success` and `error`. */
export type InterviewQuestion = { success: true; question: string };
export type InterviewProposal = {
  success: true;
  proposal: { content: string; category: string };
  /** Nothing was proposed: a keystone says so already. */
  isKnown?: true;
  /** The keystone that says so already still waits for the user's approval. */
  isWaiting?: true;
};
