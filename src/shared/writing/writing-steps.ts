/** One version in the history of a piece: what a refining has found and made, or a state of the draft that was kept. */
export type RefinerHistoryEntry = {
  /** By this it is looked at and deleted. What a step has just made has none yet. */
  id?: string;
  ranAt: string;
  editorNotes: string;
  /** The draft as it was before. Like `revisedDraft`, only the version itself holds it, and no list for the interface. */
  inputDraft?: string;
  result: RefinerResult;
  /** The checks of the draft as it was before. */
  autoChecks: AutoCheckScorecard | null;
  model: string | null;
  isCheckpoint?: true;
  checkpointLabel?: string;
  /** Kept by the user, until they delete it. All others make room for newer ones. */
  isSaved?: true;
  /** Of a refining in early versions, which have kept no draft from before it. */
  isLegacy?: true;
  /** Set where the assistant has edited the text. */
  source?: string;
  sourceTool?: string;
};

export type RefinerResult = {
  assessment: string;
  suggestions: RefinerSuggestion[];
  revisedDraft?: string;
  /** The model gave no text of its own, so `revisedDraft` is the old one. */
  revisedDraftFallback?: boolean;
};

/** What a refining has made, with the text that takes the place of the draft if the user wants it. */
export type Revision = RefinerResult & { revisedDraft: string };

/** As the model wrote it: no field is certain. */
export type RefinerSuggestion = {
  type?: string;
  severity?: string;
  original?: string;
  suggested?: string;
  reason?: string;
};

export type AutoCheckScorecard = {
  /** All checks in their fixed order, also those that do not apply. */
  checks: AutoCheckResult[];
  /** From 0 to 100. */
  overall: number | null;
};

export type AutoCheckResult = {
  id: string;
  label: string;
  /** `na`: says nothing about this piece. */
  status: 'pass' | 'warn' | 'fail' | 'na';
  message: string;
  /** From 0 to 1. */
  score: number;
  weight: number;
};

export type FactCheckOutput = {
  findings: { scopeClaims: FactCheckFinding[]; statClaims: FactCheckFinding[] };
  summary: FactCheckSummary;
  ranAt: string;
  model: string | null;
  tavilyQueriesUsed: string[];
  fixesAppliedAt?: string;
  fixesAppliedCount?: number;
  /** Those whose passage was not found in the text, and which are as they were. */
  missedClaims?: string[];
};

export type FactCheckFinding = {
  claim: string;
  /** `source-supported`, `-silent` or `-contradicted`; for the web `web-verified`, `-inconclusive` or `-contradicted`. */
  status: string;
  evidence: string;
  suggestedFix?: string;
};

export type FactCheckSummary = {
  scopeTotal: number;
  scopeSupported: number;
  scopeSilent: number;
  scopeContradicted: number;
  webTotal: number;
  webVerified: number;
  webInconclusive: number;
  webContradicted: number;
  durationMs: number;
  note: string | null;
  hardFlags: number;
  softFlags: number;
};

/** The text as it can be published, with what belongs around it. */
export type FinalizeOutput = {
  finalDraft: string;
  assessment: string;
  /** What no model could write this time, and why. */
  note?: string | null;
  metaDescription: string;
  bulletSummary: string[];
  faqs: { question: string; answer: string }[];
  /** Structured data for the head of a web page. */
  schema: Record<string, unknown> | null;
  faqSchema: Record<string, unknown> | null;
  finalDraftFallback?: boolean;
  model: null;
  /** The draft that was finalised: while it is still the piece's, `finalDraft` is up to date. */
  inputDraft?: string;
  /** The user has taken it over or refused it: from then on, their text is what goes out. */
  isDecided?: boolean;
  /** When a press release was finalised. */
  ranAt?: string;
  /** When a blog post was finalised. */
  finalizedAt?: string;
};
