import type { JsonRecord } from '#shared/values/unknown-values.js';
import { Refusal } from './refusal.js';

/**
 * What a change gives for a text: undefined where it does not speak of it, null where it takes the text away. Numbers count as
 * their digits. An object or a list is refused, as "[object Object]" would replace what is stored.
 */
export function readGivenText(changes: JsonRecord, name: string): string | null | undefined {
  const value = changes[name];
  if (value === null || value === undefined) return value;
  if (typeof value === 'object') throw new Refusal(400, `${name} must be a text`);
  return String(value);
}

/** The same for a value that has no name: what is missing is an empty text. */
export function toGivenText(value: unknown): string {
  if (typeof value === 'object' && value !== null)
    throw new Refusal(400, 'A text cannot be an object or a list');
  return String(value ?? '');
}
