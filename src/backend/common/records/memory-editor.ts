import { addToGroup } from '#shared/values/group-by.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { completeExchanges } from '../exchanges/exchange-finder.js';
import { createDeletedImports } from '../imports/deleted-imports.js';
import { keepLearnedMarks } from '../privacy/keep-learned-marks.js';
import type { RewriteOptions } from '../shards/shard-rewrite.js';
import type { StoreCore } from '../store-core.js';
import { createBackfillLedger } from '../upgrades/backfill-ledger.js';
import { isChatShard, listChats, settleChatFiles } from './deleted-chats.js';
import { DELETED_TAG } from './memory-entry.js';
import type { StoredRecords } from './stored-records.js';

export type MemoryEditor = ReturnType<typeof createMemoryEditor>;

export type TagChange = { id: string; tag: string };

/** Without `data` or `newTags`, the record's own stay. */
export type MemoryChange = { content: string; timestamp: string; data?: JsonRecord; newTags?: string[] };

type EditorOptions = {
  core: StoreCore;
  removeEmbeddings: (ids: string[]) => Promise<unknown>;
};

/**
 * Tags and deletes stored memories. A line that cannot be read as a memory is reached as well, by its id. An exchange is one
 * memory, however many records tell of it: what happens to one of them happens to all, and counts once.
 */
export function createMemoryEditor({ core, removeEmbeddings }: EditorOptions) {
  const ledger = createBackfillLedger(core);
  const deletedImports = createDeletedImports(core.basePath);

  const addTag = async (id: string, tag: string) => (await addTagsBatch([{ id, tag }])) > 0;

  async function removeTag(id: string, tag: string): Promise<boolean> {
    const changed = await editExchanges([id], (line) => withoutTags(line, [tag]));
    return changed > 0;
  }

  /** Gives a record another text and time. Its vector would lead searches to the old text, so it goes. */
  async function replaceMemory(id: string, change: MemoryChange): Promise<boolean> {
    const { content, timestamp, data, newTags } = change;
    const isCopy = createCopyCheck();
    let isReplaced = false;
    for (const path of (await core.read()).shardsWithIds(new Set([id]))) {
      await core.rewrite(path, (line) => {
        if (line.id !== id || !isCopy(id, line)) return line;
        isReplaced = true;
        return { ...line, content, timestamp, ...(data && { data }), ...(newTags && { tags: newTags }) };
      });
    }
    if (isReplaced) await removeEmbeddings([id]).catch(() => {});
    return isReplaced;
  }

  /** Answers how many memories were found, also those that had the tags already. */
  async function addTagsBatch(changes: TagChange[]): Promise<number> {
    const tags = tagsById(changes);
    // Every further export holds it again, and an import would bring it back.
    const deleted = changes.flatMap(({ id, tag }) => (tag === DELETED_TAG ? id : []));
    if (deleted.length > 0) await rememberDeleted(await core.current(), deleted);
    return settlingChats(deleted, () =>
      editExchanges(tags.keys(), (line, id) => withTags(line, tags.get(id)!)),
    );
  }

  /** Answers how many memories lost a tag. */
  async function removeTagsBatch(changes: TagChange[]): Promise<number> {
    const tags = tagsById(changes);
    const restored = changes.flatMap(({ id, tag }) => (tag === DELETED_TAG ? id : []));
    const count = await settlingChats(restored, () =>
      editExchanges(tags.keys(), (line, id) => {
        const unwanted = tags.get(id)!;
        const hasAny = Array.isArray(line.tags) && line.tags.some((tag) => unwanted.includes(tag));
        return hasAny ? withoutTags(line, unwanted) : line;
      }),
    );
    if (restored.length > 0) await deletedImports.forgetDeleted(new Set(restored));
    return count;
  }

  /** For changes by which these memories are deleted, or come back. */
  async function settlingChats<Result>(
    ids: readonly string[],
    change: () => Promise<Result>,
  ): Promise<Result> {
    const records = await core.current();
    const all = completeExchanges(records, ids).keys();
    const entries = [...all].flatMap((id) => records.get(id) ?? []);
    const chats = listChats(entries);
    const result = await change();
    await settleChatFiles(core, chats);
    return result;
  }

  /** Keeps them from coming back, and private what others tell of them; answers all that goes with them. */
  async function rememberDeleted(records: StoredRecords, ids: readonly string[]) {
    const all = completeExchanges(records, ids);
    const entries = [...all.keys()].flatMap((id) => records.get(id) ?? []);
    await ledger.rememberDeleted(entries);
    await deletedImports.rememberDeleted(entries);
    await keepLearnedMarks(core, records, entries);
    return all;
  }

  /** Answers how many memories were deleted. */
  function forgetEntries(ids: string[], options?: RewriteOptions): Promise<number> {
    return settlingChats(ids, () => deleteLines(ids, options));
  }

  async function deleteLines(ids: string[], options?: RewriteOptions): Promise<number> {
    const all = await rememberDeleted(await core.read(), ids);
    all.delete('');
    const isCopy = createCopyCheck();
    const deleted = new Set<string>();
    for (const path of (await core.read()).shardsWithIds(new Set(all.keys()))) {
      await core.rewrite(
        path,
        (line) => {
          const found = typeof line.id === 'string' ? all.get(line.id) : undefined;
          if (!found || !isCopy(line.id as string, line)) return line;
          deleted.add(found.exchangeId);
          return null;
        },
        { goesWhenEmpty: options?.goesWhenEmpty || isChatShard(path) },
      );
    }
    // The records are gone already; vectors left behind are found by the next reconciliation.
    if (deleted.size > 0) await removeEmbeddings([...all.keys()]).catch(() => {});
    return deleted.size;
  }

  /**
   * Edits the first line of each id and of all that belongs to its exchange, and each shard at most once; answers how many
   * exchanges changed. `edit` learns which of the ids has led to the line.
   */
  async function editExchanges(
    ids: Iterable<string>,
    edit: (line: JsonRecord, id: string) => JsonRecord,
  ): Promise<number> {
    const records = await core.read();
    const pending = completeExchanges(records, ids);
    pending.delete('');
    const changed = new Set<string>();
    for (const path of records.shardsWithIds(new Set(pending.keys()))) {
      await core.rewrite(path, (line) => {
        const found = typeof line.id === 'string' ? pending.get(line.id) : undefined;
        if (!found) return line;
        pending.delete(line.id as string);
        const edited = edit(line, found.foundBy);
        if (edited !== line) changed.add(found.exchangeId);
        return edited;
      });
      if (pending.size === 0) break;
    }
    return changed.size;
  }

  return {
    addTag,
    removeTag,
    replaceMemory,
    addTagsBatch,
    removeTagsBatch,
    deleteEntriesBatch: (ids: string[]) => forgetEntries(ids),
    /** For what the user wants gone for good: what was made of it follows. */
    forgetEntries,
  };
}

/**
 * Sync services put copies of shards beside them: a line that stayed in one would take the place of a deleted or corrected one.
 * Ids were given twice as well, so another text under the same one is another memory.
 */
function createCopyCheck() {
  const texts = new Map<string, unknown>();
  /** Whether a line is the first of its id, or says the same as that one. */
  return (id: string, { content }: JsonRecord): boolean => {
    if (!texts.has(id)) texts.set(id, content);
    return texts.get(id) === content;
  };
}

function tagsById(changes: TagChange[]): Map<string, string[]> {
  const tags = new Map<string, string[]>();
  for (const { id, tag } of changes) addToGroup(tags, id, tag);
  return tags;
}

function withTags(line: JsonRecord, added: string[]): JsonRecord {
  const tags: unknown[] = Array.isArray(line.tags) ? line.tags : [];
  return { ...line, tags: [...new Set([...tags, ...added])] };
}

function withoutTags(line: JsonRecord, removed: string[]): JsonRecord {
  if (!Array.isArray(line.tags)) return { ...line };
  return { ...line, tags: line.tags.filter((tag) => !removed.includes(tag)) };
}
