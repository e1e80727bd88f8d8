import type { JsonRecord } from '#shared/values/unknown-values.js';
import { createDeletedImports } from '../imports/deleted-imports.js';
import type { RewriteOptions } from '../shards/shard-rewrite.js';
import type { StoreCore } from '../store-core.js';
import { createBackfillLedger } from '../upgrades/backfill-ledger.js';

export type MemoryEditor = ReturnType<typeof createMemoryEditor>;

export type TagChange = { id: string; tag: string };

/** Without `data`, the record's own stays. */
export type MemoryChange = { content: string; timestamp: string; data?: JsonRecord };

type EditorOptions = {
  core: StoreCore;
  removeEmbeddings: (ids: string[]) => Promise<unknown>;
};

/** Tags and deletes stored memories. A line that cannot be read as a memory is reached as well, by its id. */
export function createMemoryEditor({ core, removeEmbeddings }: EditorOptions) {
  const ledger = createBackfillLedger(core);
  const deletedImports = createDeletedImports(core.basePath);

  const addTag = (id: string, tag: string) => editFirstShard(id, (line) => withTags(line, [tag]));
  const removeTag = (id: string, tag: string) => editFirstShard(id, (line) => withoutTags(line, [tag]));

  /** Gives a record another text and time. Its vector would lead searches to the old text, so it goes. */
  async function replaceMemory(id: string, change: MemoryChange): Promise<boolean> {
    const { content, timestamp, data } = change;
    const isReplaced = await editFirstShard(id, (line) => ({
      ...line,
      content,
      timestamp,
      ...(data && { data }),
    }));
    if (isReplaced) await removeEmbeddings([id]).catch(() => {});
    return isReplaced;
  }

  async function editFirstShard(id: string, edit: (line: JsonRecord) => JsonRecord): Promise<boolean> {
    for (const path of (await core.read()).shardsWithIds(new Set([id]))) {
      if (await core.rewrite(path, (line) => (line.id === id ? edit(line) : line))) return true;
    }
    return false;
  }

  /** Answers how many records were found, also those that had the tags already. */
  function addTagsBatch(changes: TagChange[]): Promise<number> {
    const tags = tagsById(changes);
    return editFirstLines(tags.keys(), (line, id) => withTags(line, tags.get(id)!));
  }

  /** Answers how many records lost a tag. */
  function removeTagsBatch(changes: TagChange[]): Promise<number> {
    const tags = tagsById(changes);
    return editFirstLines(tags.keys(), (line, id) => {
      const unwanted = tags.get(id)!;
      const hasAny = Array.isArray(line.tags) && line.tags.some((tag) => unwanted.includes(tag));
      return hasAny ? withoutTags(line, unwanted) : line;
    });
  }

  /** Answers how many lines were deleted. */
  async function deleteEntriesBatch(ids: string[]): Promise<number> {
    const records = await core.current();
    const entries = ids.flatMap((id) => records.get(id) ?? []);
    await ledger.rememberDeleted(entries);
    await deletedImports.rememberDeleted(entries);
    const deleted = await editFirstLines(ids, () => null);
    // The records are gone already; vectors left behind are found by the next reconciliation.
    if (deleted > 0) await removeEmbeddings(ids).catch(() => {});
    return deleted;
  }

  /** Deletes every line of these records, where other deletions let the next one of the same id take the place of the first. */
  async function forgetEntries(ids: string[], options?: RewriteOptions): Promise<number> {
    const records = await core.read();
    const entries = ids.flatMap((id) => records.get(id) ?? []);
    await ledger.rememberDeleted(entries);
    await deletedImports.rememberDeleted(entries);
    // Ids were given twice: another text under the same one is no copy.
    const texts = new Map(entries.map(({ id, content }) => [id, content]));
    let count = 0;
    for (const path of records.shardsWithIds(new Set(texts.keys()))) {
      await core.rewrite(
        path,
        (line) => {
          if (typeof line.id !== 'string' || texts.get(line.id) !== line.content) return line;
          count += 1;
          return null;
        },
        options,
      );
    }
    if (count > 0) await removeEmbeddings(ids).catch(() => {});
    return count;
  }

  /** Edits the first line of each id, and each shard at most once; answers how many lines changed. */
  async function editFirstLines(
    ids: Iterable<string>,
    edit: (line: JsonRecord, id: string) => JsonRecord | null,
  ): Promise<number> {
    const pending = new Set(ids);
    pending.delete('');
    let count = 0;
    for (const path of (await core.read()).shardsWithIds(pending)) {
      await core.rewrite(path, (line) => {
        if (typeof line.id !== 'string' || !pending.delete(line.id)) return line;
        const edited = edit(line, line.id);
        if (edited !== line) count += 1;
        return edited;
      });
      if (pending.size === 0) break;
    }
    return count;
  }

  return {
    addTag,
    removeTag,
    replaceMemory,
    addTagsBatch,
    removeTagsBatch,
    deleteEntriesBatch,
    forgetEntries,
  };
}

function tagsById(changes: TagChange[]): Map<string, string[]> {
  const tags = new Map<string, string[]>();
  for (const { id, tag } of changes) tags.set(id, [...(tags.get(id) ?? []), tag]);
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
