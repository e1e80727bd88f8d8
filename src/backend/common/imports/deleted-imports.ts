import { createHash } from 'node:crypto';
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { toComparableText } from '#shared/texts/comparable-text.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryEntry } from '../records/memory-entry.js';
import { isImported } from './imported.js';
import { readChatNumber } from './numbered-chats.js';

/** Tells an imported message from others, also in a later export of the same chats. */
export type MessageMark = { digest: string; second: number | null };
/** What is kept of a deleted memory. Earlier versions kept neither its id nor its tags. */
export type DeletedMark = MessageMark & {
  id?: string;
  /** Those that tell where the memory came from. */
  tags?: string[];
};

type Message = Pick<MemoryEntry, 'content' | 'timestamp'> & { tags?: readonly string[] };

const ORIGIN_TAG = /^(?:source|tweet_id):/;

/**
 * Remembers which imported messages the user has deleted: each new export holds them again. Whichever importer has written
 * a memory, its `source:` tag says that it was imported.
 */
export function createDeletedImports(basePath: string) {
  const file = createJsonFile<DeletedMark[]>({
    path: join(basePath, 'deleted-imports.json'),
    parse: (value) =>
      listOf(value).map((mark) => {
        const { digest, second, id, tags } = recordOf(mark);
        return {
          digest: textOf(digest),
          second: typeof second === 'number' ? second : null,
          ...(textOf(id) && { id: textOf(id) }),
          ...(Array.isArray(tags) && { tags: tags.map(textOf) }),
        };
      }),
    empty: () => [],
  });

  async function rememberDeleted(entries: MemoryEntry[]): Promise<void> {
    const marks = entries.filter(isImported).map((entry) => ({
      ...markMessage(entry),
      id: entry.id,
      tags: entry.tags?.filter((tag) => ORIGIN_TAG.test(tag)),
    }));
    if (marks.length === 0) return;
    await file.update((known) => {
      // What goes for good was noted when it went to the archive.
      const ids = new Set(known.map(({ id }) => id));
      return [...known, ...marks.filter(({ id }) => !ids.has(id))];
    });
  }

  /** Of what has come back from the archive, an import would else take the next message that says the same for deleted. */
  async function forgetDeleted(ids: ReadonlySet<string | undefined>): Promise<void> {
    const known = await file.read();
    if (!known.some(({ id }) => ids.has(id))) return;
    await file.update((marks) => marks.filter(({ id }) => !ids.has(id)));
  }

  return { read: file.read, rememberDeleted, forgetDeleted };
}

/** Tells an importer which messages to leave out. One without a time is known by its text alone. */
export function createDeletedFilter(marks: readonly DeletedMark[]): (message: Message) => boolean {
  const seconds = new Map<string, Set<number | null>>();
  for (const { digest, second } of marks) {
    seconds.set(digest, (seconds.get(digest) ?? new Set()).add(second));
  }
  return (message) => {
    const { digest, second } = markMessage(message);
    const known = seconds.get(digest);
    return known !== undefined && (message.timestamp === undefined || known.has(second));
  };
}

/**
 * A mark holds a digest, so that no second copy of a private text is kept, and the time in whole seconds: one kind of
 * export tells smaller parts of it, and another does not. Project documents belong to no conversation, and the number of a
 * chat without an id tells nothing of it.
 */
export function markMessage(message: Message): MessageMark {
  const id = tagValue(message.tags, 'conversation:') ?? '';
  return markMessageOf(readChatNumber(id) ? '' : id, message);
}

/** The mark that earlier versions gave a message of a chat without an id, by the number that the chat had then. */
export function markMessageOf(conversationId: string, { content, timestamp }: Message): MessageMark {
  const text = toComparableText(content);
  const digest = createHash('sha1').update(`${conversationId}\n${text}`).digest('base64');
  return { digest, second: secondOf(timestamp) };
}

export function secondOf(timestamp = ''): number {
  return Math.floor(Date.parse(timestamp) / 1000);
}
