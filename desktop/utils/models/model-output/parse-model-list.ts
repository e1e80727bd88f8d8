import { isRecord } from '#shared/values/unknown-values.js';
import { parseModelJson } from './parse-model-json.js';

/** The list in a model's answer. Asked for a list, models often wrap it in an object. Undefined when there is none. */
export function parseModelList(text: string): unknown[] | undefined {
  const value = parseModelJson(text);
  return [value, ...(isRecord(value) ? Object.values(value) : [])].find(Array.isArray);
}

/** The whole elements of a list whose end is missing, because the model reached its output limit. */
export function parseCutList(text: string): unknown[] | undefined {
  const start = text.indexOf('[');
  for (let end = text.lastIndexOf('}'); start >= 0 && end > start; end = text.lastIndexOf('}', end - 1)) {
    try {
      return JSON.parse(`${text.slice(start, end + 1)}]`);
    } catch {
      // That bracket stood within an element.
    }
  }
  return undefined;
}
