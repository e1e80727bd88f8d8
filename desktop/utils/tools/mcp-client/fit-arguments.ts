import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';

/** Models write some lists as text; a server that asked for a list would refuse them. */
export function fitArguments(args: JsonRecord, inputSchema: unknown): JsonRecord {
  const properties = recordOf(recordOf(inputSchema).properties);
  const fitted = Object.entries(args).map(([name, value]) => {
    const property = Object.hasOwn(properties, name) ? properties[name] : undefined;
    const isList = isRecord(property) && property.type === 'array';
    return [name, isList && typeof value === 'string' ? toList(value) : value];
  });
  return Object.fromEntries(fitted);
}

function toList(text: string): unknown[] {
  try {
    const list: unknown = JSON.parse(text);
    if (Array.isArray(list)) return list;
  } catch {
    // Not JSON, so the items stand between commas.
  }
  return text
    .split(',')
    .map((item) => item.trim())
    .filter(Boolean);
}
