import { cutText } from '../../../../../src/shared/cut-text.js';

/** `clipped` tells the model that there is more. */
export function clipText(text: string, maxLength: number): { text: string; clipped?: true } {
  return text.length > maxLength ? { text: `${cutText(text, maxLength)}…`, clipped: true } : { text };
}
