import { createHash } from 'node:crypto';
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { type MemoryEntry, tagValue } from '../records/memory-entry.js';

/** Tells an imported message from others, also in a later export of the same chats. */
export type MessageMark = { digest: string; second: number | null };
/** `id` was that of the memory; earlier versions did not keep it. */
type DeletedMark = MessageMark & { id?: string };

const IMPORTED_TYPES = new Set([
  'imported_chatgpt_memory',
  'claude_conversation',
  'claude_project_document',
  'gemini_conversation',
  'grok_conversation',
]);

/** Remembers which imported messages the user has deleted: each new export holds them again. */
export function createDeletedImports(basePath: string) {
  const file = createJsonFile<DeletedMark[]>({
    path: join(basePath, 'deleted-imports.json'),
    parse: (value) =>
      listOf(value).map((mark) => {
        const { digest, second, id } = recordOf(mark);
        return {
          digest: textOf(digest),
          second: typeof second === 'number' ? second : null,
          ...(textOf(id) && { id: textOf(id) }),
        };
      }),
    empty: () => [],
  });

  async function rememberDeleted(entries: MemoryEntry[]): Promise<void> {
    const marks = entries
      .filter(({ type }) => IMPORTED_TYPES.has(type))
      .map((entry) => ({ ...markMessage(entry), id: entry.id }));
    if (marks.length > 0) await file.update((known) => [...known, ...marks]);
  }

  return { read: file.read, rememberDeleted };
}

/**
 * A digest, so that no second copy of a private text is kept. Not by smaller parts of the time than seconds: the same
 * chats come with them in one kind of export, and without in another. Project documents belong to no conversation.
 */
export function markMessage({
  tags,
  content,
  timestamp = '',
}: Pick<MemoryEntry, 'content' | 'timestamp'> & { tags?: readonly string[] }): MessageMark {
  const text = content.trim().toLowerCase().replace(/\s+/g, ' ');
  const digest = createHash('sha1')
    .update(`${tagValue(tags, 'conversation:') ?? ''}\n${text}`)
    .digest('base64');
  return { digest, second: Math.floor(Date.parse(timestamp) / 1000) };
}
