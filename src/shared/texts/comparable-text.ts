import { toLine } from './to-line.js';

/** Two texts say the same where these are alike: neither case nor spacing matters. Digests of them are stored. */
export function toComparableText(text: string): string {
  return toLine(text.toLowerCase());
}
