import type { JsonRecord } from '../../../../shared/records.js';

/** A memory as the search answers it. Notebook pages and documents come in the same form. */
export type MemoryRecord = {
  id?: string;
  type: string;
  content: string;
  /** ISO 8601. */
  timestamp?: string;
  tags?: string[];
  data?: JsonRecord;
};

/** The rest of the first tag that begins with `prefix`, such as "source:". */
export function tagValue(tags: readonly unknown[] | undefined, prefix: string): string | undefined {
  const tag = tags?.find((each): each is string => typeof each === 'string' && each.startsWith(prefix));
  return tag?.slice(prefix.length);
}

/** In the user's own short form; nothing for what is no time. */
export function formatDay(time: string | undefined): string {
  const date = new Date(time || Number.NaN);
  return Number.isNaN(date.getTime()) ? '' : date.toLocaleDateString();
}
