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
  const tag = listOf(tags)
    .map(textOf)
    .find((each) => each.startsWith(TAG));
  return textOf(recordOf(data).title) || (tag?.slice(TAG.length).replaceAll('_', ' ') ?? '');
}
