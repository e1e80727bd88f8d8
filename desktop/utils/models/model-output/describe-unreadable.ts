import { cutText } from '#shared/texts/cut-text.js';
import { errorMessage } from '#shared/values/unknown-values.js';

const PREVIEW_LENGTH = 500;

/** For whoever looks into why an answer could not be used. Without an error, it was JSON of another form. */
export function describeUnreadable(text: string): { parseError: string | null; rawPreview: string } {
  const rawPreview = cutText(text, PREVIEW_LENGTH);
  try {
    JSON.parse(text);
    return { parseError: null, rawPreview };
  } catch (error) {
    return { parseError: errorMessage(error), rawPreview };
  }
}
