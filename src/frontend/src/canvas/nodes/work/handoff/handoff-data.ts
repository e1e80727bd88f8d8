import type { NodeData } from '#shared/graph/graph-records.js';
import { listOf } from '#shared/values/unknown-values.js';
import { toText } from '../../../graph/to-text.js';

export type HandoffData = NodeData & {
  title?: string;
  instructions?: string[];
  /** "pending" when absent, "in_progress", "completed" or "blocked". */
  status?: string;
  notes?: string;
  blockedReason?: string;
  completedAt?: string;
};

/** The steps, which some agents write as one text. */
export function readInstructions({ instructions }: NodeData): string[] {
  if (typeof instructions !== 'string') return listOf(instructions).map(toText);
  return instructions
    .split('\n')
    .map((line) => line.replace(/^\s*(?:[-*•]|\d{1,3}[.)])\s+/, '').trim())
    .filter(Boolean);
}
