import { isRecord, type JsonRecord } from '../values/unknown-values.js';

/** What a model or program has sent, for a question to the user: all of it, a line for each field, without the marks of JSON. */
export function tellFields(fields: JsonRecord, indent = ''): string {
  return Object.entries(fields)
    .map(([name, value]) => `${indent}${name}: ${tellValue(value, `${indent}  `)}`)
    .join('\n');
}

function tellValue(value: unknown, indent: string): string {
  if (Array.isArray(value)) {
    return value.length === 0
      ? '(none)'
      : value.map((item) => `\n${indent}• ${tellValue(item, `${indent}  `)}`).join('');
  }
  return isRecord(value) ? `\n${tellFields(value, indent)}` : String(value);
}
