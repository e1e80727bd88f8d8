import type { JsonRecord } from '#shared/values/unknown-values.js';

/** The JSON schema of a tool's arguments, in the plain form that every provider takes. */
export function describeParameters(properties: JsonRecord, required: string[] = []): JsonRecord {
  return { type: 'object', properties, ...(required.length > 0 && { required }) };
}

// Every request pays for each word: what the name says already needs no description.

export const text = (description?: string) => ({ type: 'string', description });
export const number = (description?: string) => ({ type: 'number', description });
export const integer = (description?: string) => ({ type: 'integer', description });
export const flag = (description?: string) => ({ type: 'boolean', description });
export const texts = (description?: string) => ({
  type: 'array',
  items: { type: 'string' },
  description,
});
export const choice = (options: readonly string[], description?: string) => ({
  type: 'string',
  enum: options,
  description,
});
export const choices = (options: readonly string[], description: string) => ({
  type: 'array',
  items: { type: 'string', enum: options },
  description,
});
