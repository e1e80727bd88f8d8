import { isArchived, type StoredEntry } from './memory-entry.js';
import { createIdIndex, type RecordIndex } from './record-index.js';

/** The records of one shard file, in the order of its lines. */
type Shard = {
  path: string;
  /** Tells where it stands among the others. */
  order: string;
  records: StoredEntry[];
  /** Ids of lines that are no valid records; tag edits and deletions reach these lines too. */
  unreadIds: readonly string[];
  /** Every type and tag in the shard, so that a search passes over shards that cannot match. */
  types?: Set<string>;
  tags?: Set<string>;
};

/** An id may repeat, and only the first of its records is told. */
export type IsFirstOfId = (entry: StoredEntry) => boolean;
export type CreateIndex<Index extends RecordIndex = RecordIndex> = (isFirstOfId: IsFirstOfId) => Index;

/** What the store knows of its shards, in memory. Lists are shared with every reader: never change them. */
export type StoredRecords = ReturnType<typeof createStoredRecords>;

export function createStoredRecords(loadOrderOf: (path: string) => string) {
  const shards = new Map<string, Shard>();
  const ids = createIdIndex();
  const indexes = new Map<CreateIndex, RecordIndex>([[() => ids, ids]]);
  /** The shards, in load order once `orderedShards` has sorted them. */
  const shardList: Shard[] = [];
  let isInOrder = true;
  // Derived on demand, forgotten at every change.
  let allRecords: StoredEntry[] | undefined;
  let memoryList: readonly StoredEntry[] | undefined;
  let memorySet: Set<StoredEntry> | undefined;
  /** The shards that hold a type: every search asks for one that hardly any has. */
  const shardsByType = new Map<string, readonly Shard[]>();

  function forgetLists() {
    allRecords = undefined;
    memoryList = undefined;
    memorySet = undefined;
    shardsByType.clear();
  }

  function setShard(path: string, records: StoredEntry[], unreadIds: readonly string[]) {
    const known = shards.get(path);
    const shard: Shard = { path, order: known?.order ?? loadOrderOf(path), records, unreadIds };
    shards.set(path, shard);
    if (known) {
      shardList[shardList.indexOf(known)] = shard;
      forgetRecords(known);
    } else {
      const last = shardList.at(-1);
      isInOrder &&= !last || last.order < shard.order;
      shardList.push(shard);
    }
    forgetLists();
    for (const index of indexes.values()) index.add(records);
  }

  function extendShard(path: string, records: readonly StoredEntry[], unreadIds: readonly string[]) {
    const shard = shards.get(path)!;
    for (const entry of records) {
      shard.records.push(entry);
      shard.types?.add(entry.type);
      for (const tag of entry.tags ?? []) shard.tags?.add(tag);
    }
    if (unreadIds.length > 0) shard.unreadIds = [...shard.unreadIds, ...unreadIds];
    forgetLists();
    for (const index of indexes.values()) index.add(records);
  }

  function removeShard(path: string) {
    const shard = shards.get(path);
    if (!shard) return;
    shards.delete(path);
    shardList.splice(shardList.indexOf(shard), 1);
    forgetLists();
    forgetRecords(shard);
  }

  function forgetRecords({ records }: Shard) {
    const removed = new Set(records);
    for (const index of indexes.values()) index.remove(removed);
  }

  function orderedShards(): Shard[] {
    if (!isInOrder) shardList.sort((a, b) => (a.order < b.order ? -1 : 1));
    isInOrder = true;
    return shardList;
  }

  /** Every record in load order; an id may repeat. */
  function all(): readonly StoredEntry[] {
    if (!allRecords) {
      allRecords = [];
      // Twice as fast as `flatMap`, and every search after a write waits for it.
      for (const { records } of orderedShards()) for (const entry of records) allRecords.push(entry);
    }
    return allRecords;
  }

  /** Every record in load order, only the first of each id. */
  function memories(): readonly StoredEntry[] {
    if (!memoryList) {
      const records = all();
      const hasRepeatedIds = ids.countIds() < records.length;
      memoryList = hasRepeatedIds ? firstOfEachId(records) : records;
    }
    return memoryList;
  }

  /** The record of that id, the first in load order when there are several. */
  function get(id: string): StoredEntry | undefined {
    return ids.get(id).find(isFirstOfId);
  }

  function isFirstOfId(entry: StoredEntry): boolean {
    if (ids.get(entry.id).length === 1) return true;
    memorySet ??= new Set(memories());
    return memorySet.has(entry);
  }

  /** The memories of that type that bear at least one of the tags, in load order. None of them lies in the archive. */
  function find({ type, tags = [] }: { type?: string; tags?: readonly string[] }): StoredEntry[] {
    const found: StoredEntry[] = [];
    for (const shard of type === undefined ? orderedShards() : shardsWith(type)) {
      if (tags.length > 0 && !tags.some((tag) => tagsOf(shard).has(tag))) continue;
      for (const entry of shard.records) {
        if (type !== undefined && entry.type !== type) continue;
        if (tags.length > 0 && !entry.tags?.some((tag) => tags.includes(tag))) continue;
        if (isFirstOfId(entry) && !isArchived(entry)) found.push(entry);
      }
    }
    return found;
  }

  function shardsWith(type: string): readonly Shard[] {
    const known = shardsByType.get(type) ?? orderedShards().filter((shard) => typesOf(shard).has(type));
    shardsByType.set(type, known);
    return known;
  }

  /** Quick for types that few shards hold, as every chat asks for some. */
  function countByType(type: string): number {
    return find({ type }).length;
  }

  /** The shards, in load order, that hold a line with one of the ids. */
  function shardsWithIds(wanted: ReadonlySet<string>): string[] {
    // Every start asks for none, and a look at all records of a large store holds up everybody.
    if (wanted.size === 0) return [];
    return orderedShards()
      .filter(
        ({ records, unreadIds }) =>
          records.some((entry) => wanted.has(entry.id)) || unreadIds.some((id) => wanted.has(id)),
      )
      .map((shard) => shard.path);
  }

  /**
   * The index that `create` makes, filled with every record and told of every change. Several memory managers may
   * share these records, so everybody who asks with the same function gets the same index.
   */
  function indexBy<Index extends RecordIndex>(create: CreateIndex<Index>): Index {
    const known = indexes.get(create);
    // What is kept under `create` was made by it.
    if (known) return known as Index;
    const index = create(isFirstOfId);
    index.add(all());
    indexes.set(create, index);
    return index;
  }

  /** Fills the indexes without holding up anybody. Call it before ids or conversations are looked up. */
  async function prepare(): Promise<void> {
    // The ids come last: they take longest, and whoever waits for another index meanwhile has it sooner.
    for (const index of [...indexes.values()].reverse()) await index.prepare?.();
  }

  return {
    all,
    memories,
    get,
    find,
    countByType,
    indexBy,
    prepare,
    shardsWithIds,
    setShard,
    extendShard,
    removeShard,
  };
}

function typesOf(shard: Shard): Set<string> {
  shard.types ??= new Set(shard.records.map((entry) => entry.type));
  return shard.types;
}

function tagsOf(shard: Shard): Set<string> {
  shard.tags ??= new Set(shard.records.flatMap((entry) => entry.tags ?? []));
  return shard.tags;
}

function firstOfEachId(records: readonly StoredEntry[]): StoredEntry[] {
  const seen = new Set<string>();
  return records.filter((entry) => {
    if (seen.has(entry.id)) return false;
    seen.add(entry.id);
    return true;
  });
}
