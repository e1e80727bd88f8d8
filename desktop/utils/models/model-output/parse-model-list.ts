import { isRecord } from '#shared/values/unknown-values.js';
import { findJsonValues } from './parse-model-json.js';

export const NO_LIST = 'The model gave no usable answer. Try again, or choose another model.';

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

/** For whoever would otherwise take an answer in prose for "nothing found". What it throws is for the user to read. */
export function requireModelList(text: string): unknown[] {
  const list = parseModelList(text);
  if (!list) throw new Error(NO_LIST);
  return list;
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
