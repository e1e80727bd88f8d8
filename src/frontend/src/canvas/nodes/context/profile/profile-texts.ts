import { textIn } from '../../../graph/node-fields.js';

/** The day in the user's own form; what is no time stays as it is. */
export function formatLocalDate(time: string | null | undefined): string {
  const date = new Date(time ?? '');
  return Number.isNaN(date.getTime()) ? (time ?? '') : date.toLocaleDateString();
}

/** The profile holds labels such as "warm_conversational". */
export function toWords(label: unknown): string {
  return textIn(label).replaceAll('_', ' ');
}
