import { randomUUID } from 'node:crypto';
import { tagValue } from '#shared/memory/tag-value.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { getMemoryFilePath } from '#store/shards/shard-path.js';
import { findConversationFile } from './conversation-files.js';
import { createTitleUpdates } from './conversation-titles.js';
import type {
  ImportedImageRef,
  ImportedMessageMemory,
  ImporterOptions,
  ImportSource,
  MessageChange,
} from './importer-contract.js';
import { type KnownMessage, type Message, readKnownMessages } from './known-messages.js';

export type ImportedMemories = Awaited<ReturnType<typeof openImportedMemories>>;

type FoundMessage = { message: ImportedMessageMemory; known?: KnownMessage };

type Parts = {
  /** Is told of all that earlier runs have brought. */
  noteStored?: (record: StoredEntry) => void;
  /** Copies a picture into the profile, by its id or file name. Answers whether it is there. */
  bringPicture?: (name: string) => Promise<boolean>;
};

/**
 * Takes the messages of one import run to the store. It leaves out those that an earlier run of the same service has
 * brought, and gives each conversation a file of its own. Its pictures come right behind it, so that an import may end
 * anywhere.
 */
export async function openImportedMemories(
  source: ImportSource,
  options: ImporterOptions,
  { noteStored, bringPicture }: Parts = {},
) {
  const { baseMemoryPath, store, projectId, extraTags = [] } = options;
  let isOutdated = true;
  const titles = createTitleUpdates({ ...options, isOutdated: () => isOutdated });
  const known = await readKnownMessages(pathOf({ id: 'any' }), options, (record, file) => {
    titles.noteStored(record, file);
    noteStored?.(record);
  });
  const counts = { imported: 0, skippedDuplicates: 0 };
  /** Those that messages of the export show, and whether they are in the profile. */
  const pictures = new Map<string, boolean>();

  /**
   * Stores what is new of one conversation; rejects, and counts nothing as imported, when it could not be written. `listLeft`
   * answers the versions of messages that the export holds and the user has left for those.
   */
  async function addConversation(
    messages: readonly ImportedMessageMemory[],
    listLeft?: () => Iterable<Message>,
  ): Promise<void> {
    const first = messages[0];
    if (!first) return;
    isOutdated &&= !known.isCurrent(messages);
    await titles.noteGiven(first);
    const { conversationId: id, conversationTitle: title } = first;
    const isKnown = known.files.byConversation.has(id);
    const told = messages.map((message) => ({ message, known: known.take(message) }));
    const left = isKnown ? [...(listLeft?.() ?? [])] : [];
    const hasGoneOn = isKnown && known.isOutdated(id, [...messages, ...left]);
    const found = hasGoneOn && listLeft ? withoutReplaced(id, told) : told;
    const added = found.filter((each) => !each.known).map(({ message }) => message);
    counts.skippedDuplicates += found.length - added.length;
    if (added.length > 0) {
      const path = findConversationFile({ id, title }, known.files, pathOf);
      await store.append(path, added.map(toEntry));
      counts.imported += added.length;
    }
    if (isKnown) await completeStored(id, found, { left, hasGoneOn });
    const shown = found.filter((each) => !each.known?.isDeleted).map(({ message }) => message);
    await bringPictures(shown);
  }

  /**
   * An older export ends with what the user has changed or asked again since. What it tells besides, such as the texts of a side
   * window, is in no newer one.
   */
  function withoutReplaced(conversationId: string, told: readonly FoundMessage[]): readonly FoundMessage[] {
    const last = told.findLastIndex((each) => each.known && !each.known.isLeft);
    const second = told[last]?.known?.second ?? null;
    if (second === null) return told;
    const next = known.findNextSpeaker(conversationId, second);
    if (!next) return told;
    const end = told.findIndex(
      ({ message }, place) => place > last && tagValue(message.tags, 'speaker:') === next,
    );
    return end < 0 ? told : told.slice(0, end);
  }

  /** Only those of stored messages: any other would stay in the profile when all that was said is deleted. */
  async function bringPictures(messages: readonly ImportedMessageMemory[]): Promise<void> {
    for (const name of messages.flatMap(({ data }) => data?.imageRefs ?? []).map(nameOf)) {
      if (!bringPicture || pictures.has(name)) continue;
      // One picture less must not end the import.
      pictures.set(name, await bringPicture(name).catch(() => false));
    }
  }

  function countPictures() {
    const copied = [...pictures.values()].filter(Boolean).length;
    return { copied, missing: pictures.size - copied };
  }

  /** Notes which messages the user has left since the last import or gone back to, and which have pictures or more words now. */
  async function completeStored(
    conversationId: string,
    found: readonly FoundMessage[],
    { left, hasGoneOn }: { left: readonly Message[]; hasGoneOn: boolean },
  ): Promise<void> {
    const changes = new Map<string, Map<string, MessageChange>>();
    const change = ({ stored }: KnownMessage, made: MessageChange) => {
      if (!stored) return;
      const ofFile = changes.get(stored.file) ?? new Map<string, MessageChange>();
      changes.set(stored.file, ofFile.set(stored.id, { ...ofFile.get(stored.id), ...made }));
    };
    for (const { message, known: earlier } of found) {
      // An older export has shown them elsewhere in the conversation.
      const imageRefs = message.data?.imageRefs?.filter(
        (ref) => !known.hasPicture(conversationId, nameOf(ref)),
      );
      if (earlier && imageRefs?.length && !earlier.hasPictures) change(earlier, { imageRefs });
      if (earlier?.isShortened) change(earlier, { content: message.content });
      if (earlier?.isLeft && !hasGoneOn) change(earlier, { isLeft: false });
    }
    for (const message of hasGoneOn ? [] : left) {
      const earlier = known.take(message);
      if (earlier && !earlier.isLeft) change(earlier, { isLeft: true });
    }
    for (const [file, ofFile] of changes) await store.complete(file, ofFile);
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

  return { counts, countPictures, addConversation, flush };
}

function nameOf(ref: ImportedImageRef): string {
  return 'id' in ref ? ref.id : ref.filename;
}
