import { textOf } from '#shared/values/unknown-values.js';

/** The profile holds labels such as "warm_conversational". */
export function toWords(label: unknown): string {
  return textOf(label).replaceAll('_', ' ');
}
