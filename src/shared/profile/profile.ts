import type { ModelProvider } from '../models/catalog.js';
import type { JsonRecord } from '../values/unknown-values.js';

/**
 * The user's profile as it is stored and as `/api/profile` and `/api/export-profile` answer it. What is beside the record
 * itself survives a save.
 */
export type ProfileDocument = JsonRecord & { kestrelbAY_profile: JsonRecord };

/** What `GET /api/profile/history` answers, newest first. */
export type ProfileHistory = { snapshots: ProfileSnapshot[] };

/** An earlier version of the profile. */
export type ProfileSnapshot = {
  /** Its file name. */
  id: string;
  timestamp: string;
  /** Who wrote the archived profile: a provider, `local`, or `snapshot` when that cannot be told. */
  provider: string;
  hash: string;
  sizeBytes: number;
};

/** What `GET /api/context-profile` answers: all that models are told of the user. Lists hold what users have put there. */
export type ContextProfile = {
  identity: { name: string; profession: string; primaryFocus: string; aiSummary: string };
  surface: {
    keystoneBullets: string[];
    conversationSummaries: { title: string; recap: string }[];
    recentProjects: unknown[];
  };
  profile: {
    tools: {
      development_tools: unknown[];
      platforms_used: unknown[];
      custom_tools: unknown[];
      custom_workflows: unknown[];
    };
    values: unknown[];
    domains: unknown[];
    communicationStyle: { tone: string; examples: unknown[]; notes: string };
    workingPatterns: { approach: string; notes: string };
  };
  dynamicContext: {
    todayFocus: string;
    currentBlockers: unknown[];
    nextMilestones: unknown[];
    workMode: string;
    lastUpdated: unknown;
  };
  interactionPrefs: JsonRecord;
  /** The whole in a few sentences; empty without a profile. */
  microRendering: string;
  metadata: { hasProfile: boolean; generatedAt: unknown; generationMethod: unknown; timestamp: string };
  /** By section of the profile. */
  sectionFreshness: Record<string, SectionFreshness>;
};

export type SectionFreshness = {
  updated_at: string;
  ttl_days: number;
  daysSinceUpdate: number;
  /** How much of the time until the next refresh has passed. */
  percentOfTTL: number;
  isStale: boolean;
};

/** What `GET /api/profile/micro-rendering` answers: the user in a few sentences, for any assistant. */
export type MicroRendering = {
  rendering: string;
  /** A model wrote it, or it was put together from the profile's fields. */
  source: 'llm' | 'template';
  tokenEstimate: number;
  generatedAt: string;
  /** Sections of which the text may tell what no longer holds. */
  staleFields: string[];
};

/** What `POST /api/profile/propose-updates` answers. */
export type ProfileProposals = {
  proposals: ProfileProposal[];
  memoriesAnalyzed: number;
  generatedAt: string;
  /** Why there are none, where no model could say; for the user to read. */
  error?: string;
};

/** A change of the profile that a model suggests after reading the latest memories. */
export type ProfileProposal = {
  id: string;
  /** The dotted path of the field, such as `core_profile.primary_focus`. */
  section: string;
  sectionLabel: string;
  /** Send it back with an approved list, which then loses nothing that was added meanwhile. */
  currentValue: unknown;
  proposedValue: unknown;
  rationale: string;
  /** From 0 to 1. */
  confidence: number;
};

/** What `POST /api/profile/apply-proposals` takes. Rejected ones are not proposed again. */
export type ProposalDecisions = Record<'approved' | 'rejected', DecidedProposal[]>;

export type DecidedProposal = Pick<ProfileProposal, 'section' | 'proposedValue'> &
  Partial<Pick<ProfileProposal, 'currentValue'>>;

/** What the routes that store a new summary say of the profile. */
export type PromotionResult = {
  promoted: boolean;
  /** `fallback`: only the summary is new. `error`: the profile is as it was, and saving again may help. */
  mode: 'full' | 'fallback' | 'error';
};

/** What `POST /api/identity-summary` answers, which stores a summary as the user's own. */
export type SavedSummary = { ok: true; canonicalPromotion: PromotionResult };

/** What `POST /api/generate-summary` takes. Without more, a model reads the memories alone. */
export type SummaryRequest = {
  provider: ModelProvider;
  includeKeystones?: boolean;
  includeTimeline?: boolean;
};

/** What `POST /api/generate-summary` answers. */
export type GeneratedSummary = {
  summary: string;
  canonicalPromotion: PromotionResult;
  /** All that the model was told. */
  rawData: string;
  extraSourcesUsed: { keystones: boolean; timeline: boolean };
};

/** What `GET /api/current-ai-summary` answers: an empty text when nothing is known. */
export type CurrentSummary = { summary: string; source: 'canonical' | 'shards' | 'none' };

/** What `POST /api/export-profile` takes; a GET stands for an empty one. */
export type ExportRequest = {
  format?: 'json' | ProfileText['format'];
  includeKeystones?: boolean;
  redact?: Partial<ScrubFlags>;
  /** Whether the status names what was taken out. */
  listRemoved?: boolean;
};

/** What users can have taken out of an export. */
export type ScrubFlags = {
  financial: boolean;
  locations: boolean;
  organizations: boolean;
  personal: boolean;
  /** Names that stay, whatever the others say. */
  preserveTerms: string[];
};

/** What `/api/export-profile` answers, unless another format is asked for. */
export type ExportedProfile = ProfileDocument & { _scrubStatus?: ScrubStatus };

/** What an export tells of its privacy scrub. */
export type ScrubStatus = {
  attempted: boolean;
  /** How many texts were long enough to be looked at. */
  scanned?: number;
  /** How many of them were rewritten. */
  scrubbed?: number;
  consistency_sweep_terms?: number;
  consistency_sweep_replacements?: number;
  /** Why nothing was changed: the profile left as it is. */
  reason?: string;
  /** The names and other passages that were taken out, for the user who asks for them. */
  removed?: RemovedPassage[];
};

export type RemovedPassage = {
  text: string;
  /** How often it stood in the profile. */
  count: number;
  /** How many of these the model has left behind when it rewrote the texts. */
  sweptCount: number;
};

/** What `/api/export-profile` answers in its two other formats. */
export type ProfileText = {
  format: 'markdown' | 'micro_prompt';
  content: string;
  generated_at?: string | null;
  scrubStatus?: ScrubStatus;
};
