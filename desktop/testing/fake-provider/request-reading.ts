import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';

/** The providers refuse a request that offers a tool with another name. */
export const SAFE_TOOL_NAME = /^[a-zA-Z0-9_-]{1,128}$/;
export const OPENAI_TOOL_NAME = /^[a-zA-Z0-9_-]{1,64}$/;

/** The objects in a list; none when it is no list. */
export function listRecords(value: unknown): JsonRecord[] {
  return Array.isArray(value) ? value.filter(isRecord) : [];
}

/** OpenAI takes a strict schema only where each object names all its properties as required, and allows no others. */
export function isStrictSchema(schema: unknown): boolean {
  if (Array.isArray(schema)) return schema.every(isStrictSchema);
  if (!isRecord(schema)) return true;
  const { type, properties, required, additionalProperties, items, anyOf } = schema;
  const parts = isRecord(properties) ? Object.entries(properties) : [];
  const isClosed =
    additionalProperties === false && parts.every(([name]) => [required].flat().includes(name));
  const isOpenObject = [type].flat().includes('object') && !isClosed;
  return !isOpenObject && isStrictSchema([...parts.map(([, part]) => part), items, anyOf]);
}

/** Whether a schema refers to a definition that it does not hold. */
export function hasOpenReference(schema: unknown): boolean {
  const references = JSON.stringify(schema)?.matchAll(/"\$ref":"#\/\$defs\/([^"]+)"/g) ?? [];
  const definitions = isRecord(schema) && isRecord(schema.$defs) ? schema.$defs : {};
  return [...references].some(([, name = '']) => !(name in definitions));
}

/** Anthropic and OpenAI want one kind of object, and no choice between several. */
export function hasChoiceOnTop(schema: unknown): boolean {
  return isRecord(schema) && ['anyOf', 'oneOf', 'allOf'].some((name) => name in schema);
}

/** In tokens, under the name that each provider has for it; NaN where there is none. */
export function readOutputLimit(body: JsonRecord): number {
  const { maxOutputTokens } = recordOf(body.generationConfig);
  return Number(body.max_tokens ?? body.max_completion_tokens ?? body.max_output_tokens ?? maxOutputTokens);
}
