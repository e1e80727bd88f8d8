import type { TakenMessages } from '#shared/imports/converter.js';
import { isLeftVersion } from '#shared/imports/left-version.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { DELETED_TAG } from '#store/records/memory-entry.js';
import { parseRecord } from '#store/records/parse-record.js';
import { conversationOf } from '#store/records/search-indexes.js';
import { readShownLines, withoutDeletedLines } from '#store/shards/deleted-lines.js';
import { LINE_END, splitLines } from '#store/shards/growing-file.js';

const BLANK = 0x20;

/** The lines of a file of memories that hold something. */
export function listWrittenLines(content: Buffer): Buffer[] {
  return [...splitLines(content)].filter((line) => line.some((byte) => byte > BLANK));
}

/** The last message of a conversation's file, seen or not: what later imports bring follows it there. */
export function findLastMessageId(file: Buffer): string | undefined {
  const last = listWrittenLines(file).at(-1);
  return textOf(last && parseRecord(last.toString())?.id) || undefined;
}

/** The messages of a chat that lie in the archive, the last first. Where the chat was brought to a canvas before, they are still there. */
export function listArchivedIds(file: Buffer, chatId: string | undefined): string[] {
  if (!file.includes(DELETED_TAG)) return [];
  const ids = listWrittenLines(file).flatMap((line) => {
    const { id, tags: given } = recordOf(parseRecord(line.toString()));
    const tags = listOf(given).map(String);
    const isArchived = tags.includes(DELETED_TAG) && !isLeftVersion({ tags });
    return isArchived && conversationOf({ tags }) === chatId ? textOf(id) : [];
  });
  return ids.reverse();
}

/** What later imports have brought of a conversation since its project took so much of it. */
export function listLaterLines(file: Buffer, { lastMessageId, messageCount = 0 }: TakenMessages): Buffer[] {
  const last = lastMessageId ? file.lastIndexOf(`"id":${JSON.stringify(lastMessageId)}`) : -1;
  if (last >= 0) {
    const end = file.indexOf(LINE_END, last);
    return end < 0 ? [] : listWrittenLines(readShownLines(file.subarray(end)));
  }
  // Projects of earlier versions tell only how many there were, and the last one may have been deleted for good.
  const later = listWrittenLines(withoutDeletedLines(file)).slice(messageCount);
  return later.filter((line) => listWrittenLines(readShownLines(line)).length > 0);
}
