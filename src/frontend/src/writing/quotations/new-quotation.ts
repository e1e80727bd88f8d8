import type { QuotationItem } from '#shared/writing/writing.js';
import { randomBase36 } from '#shared/writing/writing-piece.js';

/** `position` parts those that are made at the same moment. */
export function newQuotation(
  text: string,
  position: number,
  more: Partial<QuotationItem> = {},
): QuotationItem {
  return {
    id: `q_${Date.now()}_${randomBase36(4)}_${position}`,
    text,
    speakerName: '',
    speakerRole: '',
    ...more,
  };
}
