import { explainDiskFailure } from '../application/disk-failure.js';

/** A JSON object whose fields have not been checked yet. */
export type JsonRecord = Record<string, unknown>;

export function isRecord(value: unknown): value is JsonRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The value itself when it is an object, else an empty one. */
export function recordOf(value: unknown): JsonRecord {
  return isRecord(value) ? value : {};
}

/** The value itself when it is a text, else an empty one. */
export function textOf(value: unknown): string {
  return typeof value === 'string' ? value : '';
}

/** The value itself when it is a list, else an empty one. */
export function listOf(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

/** Looks up a key that came from outside, where `constructor` or `__proto__` would find inherited members. */
export function ownValue<T>(table: Record<string, T>, key: string): T | undefined {
  return Object.hasOwn(table, key) ? table[key] : undefined;
}

export function errorMessage(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  const { message, cause } = error;
  // A request that failed says no more than that; why stands in its cause.
  if (message === 'fetch failed' && cause)
    return `${message}: ${recordOf(cause).message || recordOf(cause).code}`;
  if (error.name === 'TimeoutError' && message.includes('aborted')) return 'No answer came in time';
  return explainDiskFailure(error) ?? message;
}
