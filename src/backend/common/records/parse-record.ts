import { parseJson } from '#base/files/parse-json.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';

/** The JSON object that a text holds, if it holds one. */
export function parseRecord(text: string): JsonRecord | undefined {
  try {
    const value: unknown = parseJson(text);
    return isRecord(value) ? value : undefined;
  } catch {
    return undefined;
  }
}
