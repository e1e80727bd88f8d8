import { isRecord } from '../../../src/shared/records.js';
import { parseModelJson } from './parse-model-json.js';

/** The list in a model's answer. Asked for a list, models often wrap it in an object. Undefined when there is none. */
export function parseModelList(text: string): unknown[] | undefined {
  const value = parseModelJson(text);
  return [value, ...(isRecord(value) ? Object.values(value) : [])].find(Array.isArray);
}
