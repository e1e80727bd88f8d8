/** What one refining, or a state that was saved by hand, leaves in the history of a piece. */
export type RefinerHistoryEntry = {
  ranAt: string;
  editorNotes: string;
  /** The draft as it was before. */
  inputDraft: string;
  result: {
    assessment: string;
    suggestions: RefinerSuggestion[];
    revisedDraft: string;
    /** The model gave no text of its own, so `revisedDraft` is the old one. */
    revisedDraftFallback?: boolean;
  };
  /** The checks of the draft as it was before. */
  autoChecks: AutoCheckScorecard | null;
  model: string | null;
  isCheckpoint?: true;
  checkpointLabel?: string;
  /** Set where the assistant has edited the text. */
  source?: string;
  sourceTool?: string;
};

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
