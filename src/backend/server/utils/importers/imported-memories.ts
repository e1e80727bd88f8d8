import { randomUUID } from 'node:crypto';
import { listPictures } from '#store/imports/imported-pictures.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { getMemoryFilePath } from '#store/shards/shard-path.js';
import { findConversationFile } from './conversation-files.js';
import { createTitleUpdates } from './conversation-titles.js';
import type {
  ImportedMessageMemory,
  ImporterOptions,
  ImportSource,
  MessageChange,
} from './importer-contract.js';
import { type KnownMessage, type Message, readKnownMessages } from './known-messages.js';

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
  const pictures = new Set<string>();

  /**
   * Stores what is new of one conversation; rejects, and counts nothing as imported, when it could not be written. `listLeft`
   * answers the versions of messages that the export holds and the user has left for those.
   */
  async function addConversation(
    messages: readonly ImportedMessageMemory[],
    listLeft: () => Iterable<Message> = () => [],
  ): Promise<void> {
    const first = messages[0];
    if (!first) return;
    await titles.noteGiven(first);
    const { conversationId: id, conversationTitle: title } = first;
    const isKnown = known.files.byConversation.has(id);
    const found = messages.map((message) => ({ message, known: known.take(message) }));
    const added = found.filter((each) => !each.known).map(({ message }) => message);
    counts.skippedDuplicates += found.length - added.length;
    if (added.length > 0) {
      const path = findConversationFile({ id, title }, known.files, pathOf);
      await store.append(path, added.map(toEntry));
      counts.imported += added.length;
    }
    if (isKnown) await completeStored(id, found, [...listLeft()]);
    const shown = found.filter((each) => !each.known?.isDeleted).map(({ message }) => message);
    for (const name of listPictures(shown)) pictures.add(name);
  }

  /** Notes which messages the user has left since the last import or gone back to, and which have pictures now. */
  async function completeStored(
    conversationId: string,
    found: readonly { message: ImportedMessageMemory; known?: KnownMessage }[],
    left: readonly Message[],
  ): Promise<void> {
    const changes = new Map<string, Map<string, MessageChange>>();
    const change = ({ stored }: KnownMessage, made: MessageChange) => {
      if (!stored) return;
      const ofFile = changes.get(stored.file) ?? new Map<string, MessageChange>();
      changes.set(stored.file, ofFile.set(stored.id, { ...ofFile.get(stored.id), ...made }));
    };
    const isOutdated = known.isOutdated(conversationId, [...found.map(({ message }) => message), ...left]);
    for (const { message, known: earlier } of found) {
      const imageRefs = message.data?.imageRefs;
      if (earlier && imageRefs && !earlier.hasPictures) change(earlier, { imageRefs });
      if (earlier?.isLeft && !isOutdated) change(earlier, { isLeft: false });
    }
    for (const message of isOutdated ? [] : left) {
      const earlier = known.take(message);
      if (earlier && !earlier.isLeft) change(earlier, { isLeft: true });
    }
    for (const [file, ofFile] of changes) await store.complete(file, ofFile);
  }

  /** Whether a stored message shows this picture: any other would stay in the profile when all that was said is deleted. */
  const hasPicture = (name: string) => pictures.has(name.normalize());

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

  return { counts, hasPicture, addConversation, flush };
}
