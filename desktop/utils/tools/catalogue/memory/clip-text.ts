import { shortenText } from '#shared/texts/cut-text.js';

/** `clipped` tells the model that there is more. */
export function clipText(text: string, maxLength: number): { text: string; clipped?: true } {
  return { text: shortenText(text, maxLength), ...(text.length > maxLength && { clipped: true }) };
}
