import type { JsonRecord } from '#shared/values/unknown-values.js';
import { wordsOf } from '../../../models/model-output/field-text.js';
import { readText } from '../tool-arguments.js';
import { ToolError } from '../tool-error.js';

export function requireNodeId(args: JsonRecord, message = 'nodeId is required.'): string {
  const nodeId = readText(args, 'nodeId');
  if (!nodeId) throw new ToolError(message);
  return nodeId;
}

/** Of what is listed. Nothing, nonsense and less than one stand for the usual number. */
export function readLimit(
  { limit }: JsonRecord,
  { fallback, max }: { fallback: number; max: number },
): number {
  const count = Math.trunc(Number(limit));
  return count >= 1 ? Math.min(max, count) : fallback;
}

/** Where a new node is to lie. A null leaves it to the canvas. */
export function readPlace({ x, y }: JsonRecord): { x: number | null; y: number | null } {
  return { x: finiteOrNull(x), y: finiteOrNull(y) };
}

/** Trimmed, without empty ones. */
export function readNames(value: unknown): string[] {
  return Array.isArray(value) ? value.map((name) => wordsOf(name).trim()).filter(Boolean) : [];
}

/** Those of the named models that may answer, in the given order. */
export function readProviders({ providers }: JsonRecord, accepted: string[]): string[] {
  return readNames(providers)
    .map((name) => name.toLowerCase())
    .filter((name) => accepted.includes(name));
}

function finiteOrNull(value: unknown): number | null {
  return typeof value === 'number' && Number.isFinite(value) ? value : null;
}
