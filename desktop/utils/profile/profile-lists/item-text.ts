import { cutText } from '#shared/texts/cut-text.js';
import { textOf } from '#shared/values/unknown-values.js';
import { listOutsideSources } from '../../tools/consent/outside-texts.js';

/** Anything but a text counts as an empty one. */
export function cleanText(value: unknown, maxLength: number): string {
  return cutText(textOf(value).trim(), maxLength);
}

/** Null for what was left out. */
export function cleanOptionalText(value: unknown, maxLength: number): string | null {
  return value ? cleanText(value, maxLength) : null;
}

/** How outside agents are told of a change: `Updated: Call the dentist`. */
export function describeChange(change: string, itemText: string): string {
  return `${change}: ${cutText(itemText, 60)}`;
}

/** What a text is written after reading, together with how it stood before; nothing where all are the user's own words. */
export function noteReadings(before: { readFrom?: string[] } = {}): { readFrom?: string[] } {
  const readFrom = [...new Set([...(before.readFrom ?? []), ...listOutsideSources()])];
  return readFrom.length > 0 ? { readFrom } : {};
}
