/** Which models answer a roundtable, and how their answers are brought together. */
export type RoundtableConfig = {
  enabled: boolean;
  gpt: boolean;
  claude: boolean;
  gemini: boolean;
  grok: boolean;
  local?: boolean;
  /** "basic", "deep" or "iterative"; the assistant's own roundtables also store "detailed". */
  synthesisDepth: string;
  /** In the assistant's voice ("lumora", also when missing) or "neutral". */
  synthesisMode?: string;
  mode?: string;
  /** Follow-up rounds included. */
  rounds?: number;
  /** "prefer" (also when missing) or "none". */
  toolMode?: string;
  /** Set on the copy that is sent, never stored. */
  followUps?: number;
};
