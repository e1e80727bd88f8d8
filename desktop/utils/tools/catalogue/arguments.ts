import { isBlank } from '#shared/texts/is-blank.js';
import { toDate, toEnd } from '#shared/values/local-day.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';

// Read what a model sent as a tool's arguments. Models write null for what they leave out, and numbers as text.

export function readText(args: JsonRecord, name: string): string | undefined {
  const value = args[name] ?? '';
  if (typeof value !== 'string') throw new Error(`${name} must be text`);
  return isBlank(value) ? undefined : value;
}

export function requireText(args: JsonRecord, name: string): string {
  const value = readText(args, name);
  if (value === undefined) throw new Error(`${name} is required`);
  return value;
}

/** For what goes into a file, where also nothing at all or a few blanks are meant. */
export function requireContent(args: JsonRecord, name: string): string {
  const value = args[name];
  if (typeof value !== 'string') throw new Error(`${name} is required and must be text`);
  return value;
}

export function readNumber(args: JsonRecord, name: string): number | undefined {
  const value = args[name];
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
}

/** A whole number that keeps to its limits. */
export function readCount(
  args: JsonRecord,
  name: string,
  { fallback, min = 1, max }: { fallback: number; min?: number; max: number },
): number {
  return Math.min(max, Math.max(min, Math.trunc(readNumber(args, name) ?? fallback)));
}

export function readFlag(args: JsonRecord, name: string): boolean {
  return args[name] === true || args[name] === 'true';
}

export function readTexts(args: JsonRecord, name: string): string[] {
  const value = args[name] ?? [];
  const items = typeof value === 'string' ? value.split(',').map((item) => item.trim()) : value;
  if (!Array.isArray(items)) throw new Error(`${name} must be a list of texts`);
  return items.filter((item): item is string => typeof item === 'string' && item !== '');
}

/**
 * A date or a time, in milliseconds since 1970. A date alone means that day where the user is, from its first moment on
 * or to its last.
 */
export function readTime(args: JsonRecord, name: string, edge: 'start' | 'end'): number | undefined {
  const text = String(args[name] ?? '').trim();
  const time = (edge === 'start' ? toDate(text) : toEnd(text)).getTime();
  return Number.isNaN(time) ? readNumber(args, name) : time;
}
