import { isRecord } from '#shared/values/unknown-values.js';
import { findJsonValues } from './parse-model-json.js';

/**
 * The list in a model's answer. Asked for a list, models often wrap it in an object. An empty one is an answer, too:
 * undefined stands for none at all, as when the model refuses, writes prose or breaks off.
 */
export function parseModelList(text: string): unknown[] | undefined {
  for (const value of findJsonValues(text)) {
    const list = [value, ...(isRecord(value) ? Object.values(value) : [])].find(Array.isArray);
    if (list) return list;
  }
  return undefined;
}

/** The whole elements of a list whose end is missing, because the model reached its output limit. */
export function parseCutList(text: string): unknown[] | undefined {
  const start = text.search(/\[\s*\{/);
  for (let end = text.lastIndexOf('}'); start >= 0 && end > start; end = text.lastIndexOf('}', end - 1)) {
    try {
      return JSON.parse(`${text.slice(start, end + 1)}]`);
    } catch {
      // That bracket stood within an element.
    }
  }
  return undefined;
}
