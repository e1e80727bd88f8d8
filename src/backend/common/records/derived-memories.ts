import { isDeepStrictEqual } from 'node:util';
import { createWorkSlices, filterInSlices } from '#base/processes/work-slices.js';
import { isSessionSummary } from '#shared/imports/session-records.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { groupBy } from '#shared/values/group-by.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import { completeExchanges } from '../exchanges/exchange-finder.js';
import { createExchangeIndex } from '../exchanges/exchange-index.js';
import { isTalk } from '../exchanges/group-exchanges.js';
import type { StoreCore } from '../store-core.js';
import { findMemoLinks } from './memo-links.js';
import type { MemoryChange, MemoryEditor } from './memory-editor.js';
import { ARCHIVED_TAG, DELETED_TAG, isArchived, isDeleted, type StoredEntry } from './memory-entry.js';
import { listEarlierPortraits, PORTRAIT_TYPE } from './portraits.js';
import { conversationOf, listConversations } from './search-indexes.js';
import { isQuoting, type LeavingRecords, retellSession } from './session-summaries.js';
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
export const SOURCE_DELETED_TAG = 'dream:reason:source-deleted';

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
    const derived = await findDerived(complete(records, restored));
    const waiting = derived.filter(({ tags }) => tags?.includes(SOURCE_DELETED_TAG));
    const returning = new Map<string, StoredEntry>();
    const isGone = (id: string) => !returning.has(id) && isDeletedId(records, id);
    // What was made from a summary comes back after it.
    for (let found = waiting; found.length > 0; ) {
      found = waiting.filter(
        (entry) =>
          !returning.has(entry.id) &&
          // A session is told of as soon as anything of it is back.
          (isSessionSummary(entry) || !listSources(entry).some(isGone)),
      );
      for (const entry of found) returning.set(entry.id, entry);
    }
    const isOfArchive = (tag: string) =>
      tag.startsWith(ARCHIVED_TAG) || tag === DELETED_TAG || tag === SOURCE_DELETED_TAG;
    const tags = [...returning.values()].flatMap(({ id, tags = [] }) =>
      tags.filter(isOfArchive).map((tag) => ({ id, tag })),
    );
    if (tags.length > 0) await editor.removeTagsBatch(tags);
    const { retold } = await retellSessions(derived, await core.current());
    for (const [id, told] of retold) await editor.replaceMemory(id, told);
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
    const { count, leaving, derived } = await deleting(ids, change, deleteDerived, true);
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
    isForGood = false,
  ): Promise<{ count: number; leaving: readonly StoredEntry[]; derived: readonly StoredEntry[] }> {
    if (ids.length === 0) return { count: await change(), leaving: [], derived: [] };
    const records = await core.current();
    const all = complete(records, ids);
    const leaving = [...all].flatMap((id) => records.get(id) ?? []);
    const { findDerived, listLinks } = await openSources(records);
    const derived = await findDerived(all);
    const { retold, ended } = await retellSessions(derived, records, {
      leaving: all,
      lost: isForGood ? all : undefined,
    });
    const links = listLinks([...leaving, ...ended]);
    const replaced = listReplacedPortraits(records, all);
    const count = await change();
    if (replaced.length > 0) await archiveDerived(replaced);
    for (const [id, told] of retold) await editor.replaceMemory(id, told);
    if (ended.length + links.length > 0) await follow(ended, links);
    return {
      count,
      leaving,
      derived: derived.filter((entry) => retold.has(entry.id) || ended.includes(entry)),
    };
  }

  return { ...editor, addTagsBatch, removeTagsBatch, deleteEntriesBatch, forgetEntries };
}

const complete = (records: StoredRecords, ids: readonly string[]): ReadonlySet<string> =>
  new Set(completeExchanges(records, ids).keys());

/** Tells what summaries and insights were made from. */
async function openSources(records: StoredRecords) {
  const links = await findMemoLinks(records.memories());

  const summaries = records.find({ type: 'conversation_summary' }).filter(isSessionSummary);
  const sessions = groupBy(summaries, readSessionStart);

  /** Whether the summary of a session holds words of this talk. One that was resumed quotes what the earlier one keeps. */
  function isQuotingTalk(summary: StoredEntry, talk: ReturnType<typeof groupTalk>): boolean {
    const related = [summary, ...(sessions.get(readSessionStart(summary)) ?? [])];
    return related.some((each) => isQuoting(summary, talk.get(readSessionId(each)) ?? []));
  }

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
      const talk = groupTalk([...newest].flatMap((id) => records.get(id) ?? []));
      const found = await filterInSlices(
        records.memories(),
        (entry) =>
          entry.type in SOURCE_FIELDS &&
          !derived.has(entry.id) &&
          (isSessionSummary(entry)
            ? talk.has(readSessionId(entry)) || isQuotingTalk(entry, talk)
            : listSources(entry).some((id) => newest.has(id))),
        { pauseMs: 0 },
      );
      for (const entry of found) derived.set(entry.id, entry);
      // Most of what is said in a session, its summary does not tell, nor what was made from that.
      const isTelling = (entry: StoredEntry) => !isSessionSummary(entry) || isQuotingTalk(entry, talk);
      newest = new Set(found.filter(isTelling).map(({ id }) => id));
    }
    return [...derived.values()];
  }

  const listLinks = (entries: readonly StoredEntry[]): string[] =>
    entries.flatMap((entry) => links.get(entry.id)?.map(({ id }) => id) ?? []);

  return { listSources, findDerived, listLinks };
}

/** What was said in each conversation. */
const groupTalk = (entries: readonly StoredEntry[]) => groupBy(entries.filter(isTalk), conversationOf);

/** With the newest portrait of the user, those that it has replaced leave as well: else the latest of them would hold again. */
function listReplacedPortraits(records: StoredRecords, leaving: ReadonlySet<string>): StoredEntry[] {
  const portraits = records.find({ type: PORTRAIT_TYPE });
  const earlier = listEarlierPortraits(portraits);
  const isNewestLeaving = portraits.some(({ id }) => leaving.has(id) && !earlier.has(id));
  return isNewestLeaving ? portraits.filter(({ id }) => earlier.has(id) && !leaving.has(id)) : [];
}

/** The changes of those that still have something to tell, by their ids, and all the others. */
async function retellSessions(
  derived: readonly StoredEntry[],
  records: StoredRecords,
  gone: LeavingRecords = {},
) {
  const { get } = records.indexBy(createExchangeIndex);
  const retold = new Map<string, MemoryChange>();
  const ended: StoredEntry[] = [];
  const slices = createWorkSlices();
  for (const { id } of derived) {
    if (slices.isOver()) await slices.next();
    const entry = records.get(id);
    if (!entry) continue;
    const isRetold = isSessionSummary(entry) && !gone.leaving?.has(id);
    const change = isRetold && retellSession(entry, get(readSessionId(entry)), gone);
    if (!change) ended.push(entry);
    else if (!isDeepStrictEqual([change.content, change.data], [entry.content, entry.data])) {
      retold.set(id, change);
    }
  }
  return { retold, ended };
}

const readSessionId = ({ data }: StoredEntry) => textOf(data?.sessionId);
const readSessionStart = ({ tags, timestamp }: StoredEntry) => `${timestamp} ${tagValue(tags, 'project:')}`;

function isDeletedId(records: StoredRecords, id: string): boolean {
  const entry = records.get(id);
  return entry !== undefined && isDeleted(entry);
}
