import { fitText } from '#shared/texts/cut-text.js';
import { localDay } from '#shared/values/local-day.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';

/** The only key of `extensions`: whatever the protocol does not know rides below it. */
export const KESTRELBAY_EXT = 'com.kestrelbay';

const LEVELS: readonly unknown[] = ['low', 'medium', 'high'];

/** Each field may also be unknown; `dropEmpty` leaves those out. */
type Fields<T> = { [Name in keyof T]: T[Name] | null | undefined };

/** What readers get has no field without content: neither null nor an empty text, list or object. */
export function dropEmpty<T extends object>(fields: Fields<T>): T {
  const kept = Object.entries(fields).filter(([, value]) => !isEmpty(value));
  // The required fields of every protocol object are never empty.
  return Object.fromEntries(kept) as T;
}

/** The program's own fields of an object, or undefined when it has none. */
export function extensionsOf(fields: JsonRecord): JsonRecord | undefined {
  const block = dropEmpty<JsonRecord>(fields);
  return isEmpty(block) ? undefined : { [KESTRELBAY_EXT]: block };
}

function isEmpty(value: unknown): boolean {
  if (value === undefined || value === null) return true;
  if (typeof value === 'string') return value.trim() === '';
  if (Array.isArray(value)) return value.length === 0;
  return isRecord(value) && Object.keys(value).length === 0;
}

export function isNonEmptyString(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '';
}

export function firstNumber(...values: unknown[]): number | undefined {
  return values.find((value): value is number => Number.isFinite(value));
}

/** One line of at most this length, whose end tells when something is missing. */
export function clip(value: unknown, maxLength: number): string {
  const text = String(value || '')
    .replace(/\s+/g, ' ')
    .trim();
  return fitText(text, maxLength);
}

/** A word that may also be written in capitals. */
export function lowerCased(value: unknown): string {
  return isNonEmptyString(value) ? value.toLowerCase() : '';
}

/** How private something is; undefined where nobody has said so. */
export function sensitivityOf(value: unknown): string | undefined {
  const level = lowerCased(value);
  return LEVELS.includes(level) ? level : undefined;
}

/** The day of a time, as people at this machine call it. A date without a time is one already. */
export function dayOf(time: string): string {
  const isTime = /^\d{4}-\d{2}-\d{2}T/.test(time) && !Number.isNaN(Date.parse(time));
  return isTime ? localDay(time) : time.slice(0, 10);
}

/** Any value as prose: a line for each entry of an object. */
export function asText(value: unknown): string {
  if (typeof value === 'string') return value.trim();
  if (typeof value === 'number' || typeof value === 'boolean') return String(value);
  if (Array.isArray(value)) return joinTexts(value, '; ');
  if (!isRecord(value)) return '';
  return Object.entries(value)
    .flatMap(([name, entry]) => {
      const text = Array.isArray(entry) ? joinTexts(entry, ', ') : asText(entry);
      return text ? [`${name.replaceAll('_', ' ')}: ${text}`] : [];
    })
    .join('\n');
}

function joinTexts(values: unknown[], separator: string): string {
  return values.map(asText).filter(Boolean).join(separator);
}
