import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';

// Nodes come from many versions of the application, from imports and from agents: any field may be missing or odd.

/** The text of a field, or an empty one. */
export function textIn(value: unknown): string {
  return typeof value === 'string' ? value : '';
}

/** Any value in a form that a model can read. */
export function toText(value: unknown): string {
  return typeof value === 'string' ? value : (JSON.stringify(value, null, 2) ?? '');
}

export function recordIn(value: unknown): JsonRecord {
  return isRecord(value) ? value : {};
}

export function listIn(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}
