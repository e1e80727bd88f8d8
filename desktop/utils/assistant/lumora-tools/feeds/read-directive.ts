import type { ConsentQuestion } from '#shared/jobs/consent.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { text } from '../../../tools/catalogue/parameters.js';
import { ToolError } from '../tool-error.js';

export const directive = text('The whole new text; an empty one clears it');

/** Kept as it is written: an empty text means something too. */
export function readDirective({ directive }: JsonRecord): string {
  if (typeof directive === 'string') return directive;
  throw new ToolError('directive (string) is required. Pass empty string to clear.');
}

/** The old text is gone then, and the scans run by themselves. */
export function askAboutDirective(scan: string, directive: string): ConsentQuestion {
  return {
    title: `Give every ${scan} scan new instructions?`,
    message: directive.trim()
      ? `“${directive}”\n\nThey replace yours.`
      : 'Yours are deleted, and none take their place.',
    confirmLabel: 'Replace them',
  };
}
