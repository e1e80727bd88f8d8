import type { JsonRecord } from '#shared/values/unknown-values.js';
import { ToolError } from './tool-error.js';

// Read what a model sent to one of the assistant's tools. Models write numbers as text and text as numbers.

/** Trimmed; empty when it is missing. */
export function readText(args: JsonRecord, name: string): string {
  const value = args[name];
  if (typeof value === 'string') return value.trim();
  return typeof value === 'number' && value !== 0 ? String(value) : '';
}

export function requireText(args: JsonRecord, name: string): string {
  const text = readText(args, name);
  if (!text) throw new ToolError(`${name} is required`);
  return text;
}

/** From 1 to `max`. Nothing, nonsense and 0 stand for the usual number. */
export function readCount(
  args: JsonRecord,
  name: string,
  { fallback, max }: { fallback: number; max: number },
): number {
  const count = Number.parseInt(String(args[name]), 10) || fallback;
  return Math.min(max, Math.max(1, count));
}
