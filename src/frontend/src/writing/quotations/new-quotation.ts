import { randomLetters } from '#shared/values/random-id.js';
import type { QuotationItem } from '#shared/writing/writing.js';

/** `position` parts those that are made at the same moment. */
export function newQuotation(
  text: string,
  position: number,
  more: Partial<QuotationItem> = {},
): QuotationItem {
  return {
    id: `q_${Date.now()}_${randomLetters(4)}_${position}`,
    text,
    speakerName: '',
    speakerRole: '',
    ...more,
  };
}
