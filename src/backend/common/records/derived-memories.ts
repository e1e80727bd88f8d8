import { filterInSlices } from '#base/processes/work-slices.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import { createExchangeFinder } from '../exchanges/exchange-finder.js';
import { createExchangeIndex } from '../exchanges/exchange-index.js';
import { isTalk } from '../exchanges/group-exchanges.js';
import type { StoreCore } from '../store-core.js';
import { findMemoLinks } from './memo-links.js';
import type { MemoryEditor } from './memory-editor.js';
import { ARCHIVED_TAG, DELETED_TAG, isArchived, isDeleted, type StoredEntry } from './memory-entry.js';
import { listConversations } from './search-indexes.js';
import type { StoredRecords } from './stored-records.js';

/** What the user has deleted. */
export type Deletion = {
  /** In which it was said. */
  conversations: ReadonlySet<string>;
  /** Those of them of which nothing is to stay. */
  ended?: ReadonlySet<string>;
  /** The memories that cannot come back from the archive. */
  lost?: readonly StoredEntry[];
};

type DerivedOptions = {
  core: StoreCore;
  /** The deletion waits for it. */
  onDeleted: (deletion: Deletion) => Promise<unknown>;
};

/** Where summaries and insights name the memories that they were made from. */
const SOURCE_FIELDS: Readonly<Record<string, string>> = {
  conversation_summary: 'coveredIds',
  memo: 'coveredIds',
  daily_insight: 'sourceMemoryIds',
};
/** Of what lies in the archive only because a memory does that it tells of: it comes back with that one. */
const SOURCE_DELETED_TAG = 'dream:reason:source-deleted';

/**
 * Has summaries and insights go where the user sends what they tell of: to the archive and back, or for good. Else a deleted
 * memory would go on in them.
 */
export function createDerivedEditor(editor: MemoryEditor, { core, onDeleted }: DerivedOptions): MemoryEditor {
  async function addTagsBatch(changes: Parameters<MemoryEditor['addTagsBatch']>[0]): Promise<number> {
    const ids = changes.flatMap(({ id, tag }) => (tag === DELETED_TAG ? id : []));
    const { count, leaving } = await deleting(ids, () => editor.addTagsBatch(changes), archiveDerived);
    if (ids.length > 0) await onDeleted({ conversations: listConversations(leaving) });
    return count;
  }

  function archiveDerived(derived: StoredEntry[]): Promise<unknown> {
    const tags = [ARCHIVED_TAG, DELETED_TAG, SOURCE_DELETED_TAG];
    const shown = derived.filter((entry) => !isArchived(entry));
    return editor.addTagsBatch(shown.flatMap(({ id }) => tags.map((tag) => ({ id, tag }))));
  }

  async function removeTagsBatch(changes: Parameters<MemoryEditor['removeTagsBatch']>[0]): Promise<number> {
    const count = await editor.removeTagsBatch(changes);
    const restored = changes.flatMap(({ id, tag }) => (tag === DELETED_TAG ? id : []));
    if (restored.length === 0) return count;
    const records = await core.current();
    const { findDerived, listSources } = await openSources(records);
    const waiting = (await findDerived(complete(records, restored))).filter(({ tags }) =>
      tags?.includes(SOURCE_DELETED_TAG),
    );
    const returning = new Map<string, StoredEntry>();
    // What was made from a summary comes back after it.
    for (let found = waiting; found.length > 0; ) {
      found = waiting.filter(
        (entry) =>
          !returning.has(entry.id) &&
          !listSources(entry).some((id) => !returning.has(id) && isDeletedId(records, id)),
      );
      for (const entry of found) returning.set(entry.id, entry);
    }
    const isOfArchive = (tag: string) =>
      tag.startsWith(ARCHIVED_TAG) || tag === DELETED_TAG || tag === SOURCE_DELETED_TAG;
    const tags = [...returning.values()].flatMap(({ id, tags = [] }) =>
      tags.filter(isOfArchive).map((tag) => ({ id, tag })),
    );
    if (tags.length > 0) await editor.removeTagsBatch(tags);
    return count;
  }

  async function deleteEntriesBatch(ids: string[]): Promise<number> {
    const records = await core.current();
    // By this, the program also replaces its own records, and empties the archive of what a kept copy says as well.
    const deleted = ids.filter((id) => {
      const entry = records.get(id);
      return entry && (isDeleted(entry) || (isTalk(entry) && !isArchived(entry)));
    });
    return deletingForGood(deleted, () => editor.deleteEntriesBatch(ids));
  }

  const forgetEntries: MemoryEditor['forgetEntries'] = (ids, options) =>
    deletingForGood(ids, () => editor.forgetEntries(ids, options));

  async function deletingForGood(ids: readonly string[], change: () => Promise<number>): Promise<number> {
    const deleteDerived = (derived: StoredEntry[], links: string[]) =>
      editor.deleteEntriesBatch([...derived.map(({ id }) => id), ...links]);
    const { count, leaving, derived } = await deleting(ids, change, deleteDerived);
    if (ids.length > 0) {
      await onDeleted({ conversations: listConversations(leaving), lost: [...leaving, ...derived] });
    }
    return count;
  }

  /** The count is that of the memories themselves: nobody has asked for the others. */
  async function deleting(
    ids: readonly string[],
    change: () => Promise<number>,
    /** Also gets the links of the memos among them all. */
    follow: (derived: StoredEntry[], links: string[]) => Promise<unknown>,
  ): Promise<{ count: number; leaving: readonly StoredEntry[]; derived: readonly StoredEntry[] }> {
    if (ids.length === 0) return { count: await change(), leaving: [], derived: [] };
    const records = await core.current();
    const all = complete(records, ids);
    const leaving = [...all].flatMap((id) => records.get(id) ?? []);
    const { findDerived, listLinks } = await openSources(records);
    const derived = await findDerived(all);
    const links = listLinks([...leaving, ...derived]);
    const count = await change();
    if (derived.length + links.length > 0) await follow(derived, links);
    return { count, leaving, derived };
  }

  return { ...editor, addTagsBatch, removeTagsBatch, deleteEntriesBatch, forgetEntries };
}

const complete = (records: StoredRecords, ids: readonly string[]): ReadonlySet<string> =>
  new Set(createExchangeFinder(records).complete(ids).keys());

/** Tells what summaries and insights were made from. */
async function openSources(records: StoredRecords) {
  const links = await findMemoLinks(records.memories());

  function listSources({ id, type, data }: StoredEntry): string[] {
    const named = data?.[SOURCE_FIELDS[type]!];
    const sources = listOf(named).map(String);
    // Of memos, those of earlier versions have links only, and one that was written twice has more of them.
    if (type === 'memo') return [...sources, ...(links.get(id)?.map(({ coveredId }) => coveredId) ?? [])];
    if (named !== undefined || type !== 'conversation_summary') return sources;
    // Those of earlier versions name their canvas only.
    const said = records.indexBy(createExchangeIndex).get(textOf(data?.sourceGraphId));
    return said.map((entry) => entry.id);
  }

  /** Also what was made from a summary or a memo of them. */
  async function findDerived(sources: ReadonlySet<string>): Promise<StoredEntry[]> {
    const derived = new Map<string, StoredEntry>();
    for (let newest = sources; newest.size > 0; ) {
      const found = await filterInSlices(
        records.memories(),
        (entry) =>
          entry.type in SOURCE_FIELDS &&
          !derived.has(entry.id) &&
          listSources(entry).some((id) => newest.has(id)),
        { pauseMs: 0 },
      );
      for (const entry of found) derived.set(entry.id, entry);
      newest = new Set(found.map(({ id }) => id));
    }
    return [...derived.values()];
  }

  const listLinks = (entries: readonly StoredEntry[]): string[] =>
    entries.flatMap((entry) => links.get(entry.id)?.map(({ id }) => id) ?? []);

  return { listSources, findDerived, listLinks };
}

function isDeletedId(records: StoredRecords, id: string): boolean {
  const entry = records.get(id);
  return entry !== undefined && isDeleted(entry);
}
