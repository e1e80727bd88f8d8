import { textIn } from '../../../graph/node-fields.js';

/** The profile holds labels such as "warm_conversational". */
export function toWords(label: unknown): string {
  return textIn(label).replaceAll('_', ' ');
}
