import { type FamilyKey, mapFamilies } from '../models/catalog.js';

/** Which models answer a roundtable, and how their answers are brought together. */
export type RoundtableConfig = Record<FamilyKey, boolean> & {
  enabled: boolean;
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

/** Who answers unless the user chooses others. */
export const USUAL_PANEL = mapFamilies((_provider, id) => id === 'openai' || id === 'anthropic');
