import { tagValue } from '#shared/memory/tag-value.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { ConversationTitle, ImportedMessageMemory, ImporterOptions } from './importer-contract.js';

type StoredTitle = ConversationTitle & { path: string };
type UpdateOptions = Pick<ImporterOptions, 'store' | 'shouldCancel'> & {
  /** Whether the export was made before the last one that was imported, as far as it is read. */
  isOutdated: () => boolean;
};
type Told = { tags?: unknown; data?: unknown } | JsonRecord;

const FILES_AT_ONCE = 16;
const CONVERSATIONS_AT_ONCE = 500;

/**
 * Brings stored conversations the titles of the export: they were renamed since, or come from a version that kept titles in
 * small letters alone.
 */
export function createTitleUpdates({ store, shouldCancel = () => false, isOutdated }: UpdateOptions) {
  /** By conversation; mostly one. */
  const stored = new Map<string, StoredTitle[]>();
  let given = new Map<string, ConversationTitle>();
  let lastUpdate = Promise.resolve();

  function noteStored(record: Told, path: string): void {
    const id = readConversationId(record);
    if (!id) return;
    const title = { ...readTitle(record), path };
    const others = stored.get(id) ?? [];
    const isKnown = others.some((other) => other.path === path && isSame(other, title));
    if (!isKnown) stored.set(id, [...others, title]);
  }

  /** The files are written while the importer reads on. */
  async function noteGiven(message: ImportedMessageMemory): Promise<void> {
    if (!message.isTitleGiven) return;
    given.set(readConversationId(message), readTitle(message));
    if (given.size < CONVERSATIONS_AT_ONCE || isOutdated()) return;
    await lastUpdate;
    lastUpdate = update();
  }

  async function finish(): Promise<void> {
    await lastUpdate;
    await update();
  }

  async function update(): Promise<void> {
    const remaining = takeChanges().entries();
    await Promise.all(Array.from({ length: FILES_AT_ONCE }, updateEach));

    async function updateEach(): Promise<void> {
      for (const [path, titles] of remaining) {
        if (shouldCancel()) return;
        // The messages are there, and the next import tries again.
        await store.retitle(path, titles).catch(() => {});
      }
    }
  }

  /** By file: those of older versions hold all chats of a title. */
  function takeChanges(): Map<string, Map<string, ConversationTitle>> {
    const files = new Map<string, Map<string, ConversationTitle>>();
    for (const [id, title] of given) {
      const changed = stored.get(id)?.filter((old) => !isSame(old, title)) ?? [];
      // An older export has the older title, and may know how a title was written.
      const replaced = isOutdated() ? changed.filter((old) => !old.title && old.tag === title.tag) : changed;
      for (const { path } of replaced) files.set(path, (files.get(path) ?? new Map()).set(id, title));
    }
    given = new Map();
    return files;
  }

  return { noteStored, noteGiven, finish };
}

/** The stored line with the title that its conversation has now, if that is among these. */
export function retitleLine(line: JsonRecord, titles: ReadonlyMap<string, ConversationTitle>): JsonRecord {
  const found = titles.get(readConversationId(line));
  if (!found || isSame(readTitle(line), found)) return line;
  const { tag, title } = found;
  const tags = listOf(line.tags);
  const old = readTitle(line).tag;
  return {
    ...line,
    tags: old ? tags.map((each) => (each === old ? tag : each)) : [...tags, tag],
    ...(title && { data: { ...recordOf(line.data), title } }),
  };
}

function readConversationId({ tags }: Told): string {
  return tagValue(listOf(tags), 'conversation:') ?? '';
}

function readTitle({ tags, data }: Told): ConversationTitle {
  const name = tagValue(listOf(tags), 'title:');
  const title = textOf(recordOf(data).title);
  return { tag: name === undefined ? '' : `title:${name}`, ...(title && { title }) };
}

function isSame(one: ConversationTitle, other: ConversationTitle): boolean {
  return one.tag === other.tag && one.title === other.title;
}
