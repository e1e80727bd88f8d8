import { type ModelProvider, NAMED_PROVIDERS } from '../models/catalog.js';
import type { JsonRecord } from '../values/unknown-values.js';

/** The families of models whose notes Lumora's identity grows from, in the order in which they are named. */
export const GENERA: readonly ModelProvider[] = [...NAMED_PROVIDERS, 'local'];

/** The key of what Lumora notes in her own name: her converged notes, and those that she writes in a chat. */
export const LUMORA = 'lumora';

/** So many notes of each genus stand in her timeline, and so many asides. Older ones are memories like all others. */
export const NOTES_PER_GENUS = 10;
export const MAX_ASIDES = 100;

/** A lasting first-person statement of Lumora about herself. Times are ISO 8601. */
export type LumoraKeystone = {
  id: string;
  content: string;
  category?: string | null;
  source?: string | null;
  sourceNotes?: unknown[];
  proposedAt?: string | null;
  approvedAt?: string;
  confidence?: number;
  /** `active`, also when missing. What is `superseded`, `retired` or `merged` stays as history and counts no more. */
  status?: string;
  /** How often she has looked at it again and found it true. */
  reaffirmedCount?: number;
  reaffirmReasons?: { at: string; reason: string }[];
  lastReviewedAt?: string | null;
  supersededBy?: string | null;
  supersedes?: string[] | null;
  mergedInto?: string | null;
  mergedFrom?: string[] | null;
  mergedAt?: string;
  /** What it said before, oldest first. */
  revisions?: { content: string; revisedAt: string; reason: string | null }[];
  retiredAt?: string;
  retiredReason?: string | null;
  approvedBy?: string;
  reviewReason?: string | null;
  /** From 0 to 1: how well other memories bear out what she wrote in her journal. */
  corroborationScore?: number;
  /** What the keystone says in plain words, by which those memories were searched. */
  claim?: string;
  importedAt?: string;
  /** By which private things it is private, too. */
  madeFrom?: string[];
};

/** A keystone that waits for review, or a change of approved ones. */
export type PendingLumoraKeystone = LumoraKeystone & {
  /** `new` when missing; else `refine`, `supersede`, `retire` or `merge`. */
  proposalType?: string;
  targetId?: string;
  targetIds?: string[];
  newContent?: string;
  newCategory?: string;
  reason?: string | null;
  /** What was read from outside before it was written, in words for the user. Only they decide on it then. */
  readFrom?: string[];
  /** What becomes a note to herself, for the type `note`. */
  note?: JsonRecord;
};

export type DeniedLumoraKeystone = {
  id: string;
  content: string;
  category?: string | null;
  source?: string | null;
  proposedAt?: string | null;
  deniedAt?: string;
  deniedBy?: string;
  reason?: string | null;
  importedAt?: string;
  madeFrom?: string[];
};

/** The whole store, in the order of insertion. */
export type LumoraKeystones = {
  approved: LumoraKeystone[];
  pending: PendingLumoraKeystone[];
  denied: DeniedLumoraKeystone[];
};

/** What `GET /api/lumora/keystones` answers: nothing that a reader counts on is missing. */
export type LumoraKeystoneList = {
  approved: (LumoraKeystone & Required<Pick<LumoraKeystone, 'status' | 'reaffirmedCount' | 'revisions'>>)[];
  pending: (PendingLumoraKeystone & Required<Pick<PendingLumoraKeystone, 'proposalType'>>)[];
  denied: DeniedLumoraKeystone[];
};

type Entry<Type extends string, Fields> = { type: Type; appliedAt: string; reason: string | null } & Fields;
type OfTarget = { targetId: string; targetCategory: string | null };
type Replacement = { newId: string; newContent: string; newCategory: string | null };

/** One change of Lumora's keystones, as her revision log keeps it. */
export type KeystoneRevisionEntry =
  | Entry<'reaffirm', OfTarget & { targetContent: string; reaffirmedCount: number }>
  | Entry<'refine', OfTarget & { oldContent: string; newContent: string }>
  | Entry<'supersede', OfTarget & { oldContent: string } & Replacement>
  | Entry<'retire', OfTarget & { targetContent: string; source?: string }>
  | Entry<'merge', MergeSources & { sourceCategory: string | null; source?: string } & Replacement>
  | Entry<'pending-approve' | 'pending-deny', OfTarget & { targetContent: string; source: string }>
  | Entry<
      'pending-merge',
      MergeSources & { targetId: string; targetContent: string; newContent: string | null; source: string }
    >;

type MergeSources = { sourceIds: string[]; sourceContents: string[] };

/** What `GET /api/lumora/keystones/revisions` answers, newest first; `total` counts all there are. */
export type KeystoneRevisions = { entries: KeystoneRevisionEntry[]; total: number };

/** What `POST /api/lumora/keystones/revise` answers beside `success`. `reason` tells why nothing ran. */
export type RevisionCycleResult = {
  ran: boolean;
  reason?: string;
  reviewed: number;
  reaffirmed: number;
  applied: number;
  entries?: KeystoneRevisionEntry[];
};

/** What `POST /api/lumora/keystones/audit-pairwise` answers in the same way. */
export type PairwiseAuditResult = {
  ran: boolean;
  reason?: string;
  mergeCount?: number;
  entries?: KeystoneRevisionEntry[];
};

/** What `POST /api/lumora/keystones/review-pending` answers in the same way. */
export type PendingReviewResult = {
  ran: boolean;
  reason?: string;
  reviewed?: number;
  approved?: number;
  merged?: number;
  denied?: number;
  skipped?: number;
  /** How many proposals still wait. */
  remaining?: number;
  entries?: KeystoneRevisionEntry[];
  /** The model that answered. */
  model?: string | null;
};

/** What `GET /api/lumora/identity` answers. */
export type IdentityBundle = {
  version: string;
  profileId: string;
  assembledAt: string;
  selfNotes: JsonRecord;
  asides: unknown[];
  keystones: unknown[];
  genera: Record<string, { noteCount: number; latestNote: string | null; latestContent: string | null }>;
};

/** What `GET /api/lumora/identity/stats` answers. */
export type IdentityStats = {
  /** The number of notes of each genus that has any. */
  genusCoverage: Record<string, number>;
  genusCount: number;
  totalSelfNotes: number;
  convergenceNotes: number;
  asideCount: number;
  keystoneCount: number;
  oldestNote: string | null;
  newestNote: string | null;
  estimatedTokens: number;
};

export type IdentityItem =
  | {
      type: 'self-note' | 'convergence';
      genus: string;
      content: string;
      timestamp: string | null;
      authorModel: string | null;
      sourceGenera: string[] | null;
    }
  | {
      type: 'aside';
      genus: string | null;
      content: string;
      timestamp: string | null;
      authorModel: string | null;
      /** Written with the user's keystones at hand. */
      includeLayer1: boolean;
    };

/** What `GET /api/lumora/identity/timeline` answers, newest first; `total` counts all there are. */
export type IdentityTimeline = { total: number; items: IdentityItem[] };

/** What `GET /api/lumora/identity/brief` answers. */
export type IdentityBrief = {
  brief: string | null;
  generatedAt: string | null;
  /** By which private things it is private, too. Missing where nobody knows. */
  madeFrom?: string[];
  keystoneCount?: number;
  genusCount?: number;
  tokenEstimate?: number;
};

/** What `GET /api/lumora/identity/chat-context` answers. */
export type IdentityChatContext = {
  identityBrief: string;
  lumoraKeystones: string[];
  latestConvergence: string | null;
  activeGenera: string[];
  userName: string;
  tokenEstimate: number;
};

/** What `GET /api/lumora/identity/sphere-data` answers: the identity in numbers, without a word of it. */
export type IdentitySphere = {
  particles: { genus: string; type: IdentityItem['type']; timestamp: string | null }[];
  total: number;
  seed: string;
  counts: { keystones: number; tokens: number };
};

/** What `GET /api/lumora/identity/export` answers, and `POST /api/lumora/identity/import` takes as `bundle`. */
export type IdentityExport = {
  format: 'lumora-identity-v3';
  version: string;
  exportedAt: string;
  profileId: string;
  selfNotes: JsonRecord;
  asides: unknown[];
  lumoraKeystones: { kind: 'lumora' } & LumoraKeystoneList;
  includes: Record<
    'workingSelfNotes' | 'asides' | 'lumoraKeystones' | 'archivedSelfNotes' | 'revisionLog' | 'journal',
    boolean
  >;
  counts: Record<
    | 'selfNotes'
    | 'asides'
    | 'activeLumoraKeystones'
    | 'historicalLumoraKeystones'
    | 'pendingLumoraKeystones'
    | 'deniedLumoraKeystones',
    number
  >;
  legacyKeystones: unknown[];
};

/** What `POST /api/lumora/identity/import` answers. Notes and asides are counted as they were offered. */
export type IdentityImport = {
  success: true;
  format: string;
  imported: {
    selfNotes: number;
    asides: number;
    keystones: number;
    lumoraKeystones: { approved: number; pending: number; denied: number; skippedExisting: number };
  };
};

/** What `POST /api/lumora/identity/notes/forget` answers, and `bring-back` takes. */
export type ForgottenNote = {
  /** Null for what stood in a margin. */
  genus: string | null;
  /** The whole record, and where it stood. */
  note: JsonRecord;
  place: number;
  /** The memories in which searches found it. */
  memoryIds: string[];
};
