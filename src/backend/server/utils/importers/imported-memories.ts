import { randomUUID } from 'node:crypto';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { getMemoryFilePath } from '#store/shards/shard-path.js';
import { findConversationFile } from './conversation-files.js';
import { createTitleUpdates } from './conversation-titles.js';
import type { ImportedMessageMemory, ImporterOptions, ImportSource } from './importer-contract.js';
import { readKnownMessages } from './known-messages.js';

export type ImportedMemories = Awaited<ReturnType<typeof openImportedMemories>>;

/**
 * Takes the messages of one import run to the store. It leaves out those that an earlier run of the same service has
 * brought, and gives each conversation a file of its own. `noteStored` is told of all that those runs have brought.
 */
export async function openImportedMemories(
  source: ImportSource,
  options: ImporterOptions,
  noteStored?: (record: StoredEntry) => void,
) {
  const { baseMemoryPath, store, projectId, extraTags = [] } = options;
  const titles = createTitleUpdates(options);
  const known = await readKnownMessages(pathOf({ id: 'any' }), options, (record, file) => {
    titles.noteStored(record, file);
    noteStored?.(record);
  });
  const counts = { imported: 0, skippedDuplicates: 0 };

  /** Stores what is new of one conversation; rejects, and counts nothing as imported, when it could not be written. */
  async function addConversation(messages: readonly ImportedMessageMemory[]): Promise<void> {
    const first = messages[0];
    if (!first) return;
    await titles.noteGiven(first);
    const added = messages.filter((message) => !known.take(message));
    counts.skippedDuplicates += messages.length - added.length;
    if (added.length === 0) return;
    const { conversationId: id, conversationTitle: title } = first;
    const path = findConversationFile({ id, title }, known.files, pathOf);
    await store.append(path, added.map(toEntry));
    counts.imported += added.length;
  }

  /** To be called when all conversations were added. */
  async function flush(): Promise<void> {
    await titles.finish();
    await store.flush();
  }

  function toEntry({ timestamp, type, content, tags, data }: ImportedMessageMemory): StoredEntry {
    return {
      id: randomUUID(),
      timestamp: timestamp ?? new Date().toISOString(),
      type,
      content,
      tags: [...tags, ...extraTags, ...(projectId ? [`project:${projectId}`] : [])],
      schemaVersion: 1,
      ...(data && { data }),
    };
  }

  function pathOf({ id, title }: { id?: string; title?: string }): string {
    return getMemoryFilePath(projectId, new Date(), 'imported', [], undefined, baseMemoryPath, {
      source,
      id,
      title,
    });
  }

  return { counts, addConversation, flush };
}
