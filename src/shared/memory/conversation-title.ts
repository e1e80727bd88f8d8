import { type JsonRecord, listOf, recordOf, textOf } from '../values/unknown-values.js';

const TAG = 'title:';

/**
 * What the conversation of a record is called; empty where it has no name. The tag may hold it in small letters with "_" between
 * the words: then the title as it was given stands beside it.
 */
export function readConversationTitle({
  tags,
  data,
}: { tags?: unknown; data?: unknown } | JsonRecord): string {
  const given = textOf(recordOf(data).title);
  if (given) return given;
  const tag = listOf(tags).find((each) => textOf(each).startsWith(TAG));
  return textOf(tag).slice(TAG.length).replaceAll('_', ' ');
}
