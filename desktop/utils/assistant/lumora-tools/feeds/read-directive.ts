import type { JsonRecord } from '../../../../../src/shared/unknown-values.js';
import { text } from '../../../tools/catalogue/parameters.js';
import { ToolError } from '../tool-error.js';

export const directive = text('The whole new text; an empty one clears it');

/** Kept as it is written: an empty text means something too. */
export function readDirective({ directive }: JsonRecord): string {
  if (typeof directive === 'string') return directive;
  throw new ToolError('directive (string) is required. Pass empty string to clear.');
}
