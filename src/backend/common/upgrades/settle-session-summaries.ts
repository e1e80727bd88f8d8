/*
 * Brings session summaries into line with deletions that were noted by time. It reads the noted
 * seconds, picks the summaries whose time span holds one of them, and rewrites those from what is
 * still stored of the session. Such a summary is told anew, archived, or dropped. Embeddings are
 * removed after the shards have been rewritten.
 */
import { filterInSlices } from '#base/processes/work-slices.js';
import { isSessionSummary } from '#shared/imports/session-records.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import { createExchangeIndex } from '../exchanges/exchange-index.js';
import { createDeletedImports } from '../imports/deleted-imports.js';
import { SOURCE_DELETED_TAG } from '../records/derived-memories.js';
import { ARCHIVED_TAG, DELETED_TAG, isArchived, type StoredEntry, timeOf } from '../records/memory-entry.js';
import { retellSession } from '../records/session-summaries.js';
import type { StoreCore } from '../store-core.js';

type SettleOptions = {
  core: StoreCore;
  removeEmbeddings: (ids: string[]) => Promise<unknown>;
};

const MINUTE_S = 60;

/** The summaries of sessions with a coding assistant, which earlier versions left as they were when the user deleted a session. */
export async function settleSessionSummaries({ core, removeEmbeddings }: SettleOptions): Promise<void> {
  const marks = await createDeletedImports(core.basePath).read();
  const deletedAt = marks.flatMap(({ tags, second }) =>
    tags?.includes('source:claude-code') ? (second ?? []) : [],
  );
  if (deletedAt.length === 0) return;
  const records = await core.read();
  // The index leads from a session id to its entries, so that no summary needs a search of its own
  // through all memories.
  const { get } = records.indexBy(createExchangeIndex);
  const quoting = await filterInSlices(records.memories(), (entry) => {
    if (!isSessionSummary(entry) || isArchived(entry)) return false;
    const { start, end } = readSpan(entry);
    return deletedAt.some((second) => second >= start && second <= end);
  });
  const summaries = new Map(quoting.map((summary) => [summary.id, summary]));
  for (const path of records.shardsWithIds(new Set(summaries.keys()))) {
    await core.rewrite(path, (line) => {
      const summary = summaries.get(textOf(line.id));
      if (!summary) return line;
      const said = get(textOf(summary.data?.sessionId)).filter((entry) => !isSessionSummary(entry));
      const change = retellSession(summary, said);
      if (change) return { ...line, ...change };
      // It comes back with the session.
      const tags = [...listOf(line.tags), ARCHIVED_TAG, DELETED_TAG, SOURCE_DELETED_TAG];
      // An example: with messages left but nothing to retell, the summary is archived; with none
      // left, null takes its line out.
      return said.length > 0 ? { ...line, tags } : null;
    });
  }
  await removeEmbeddings([...summaries.keys()]).catch(() => {});
}

/** In seconds, as deletions are noted. */
function readSpan(summary: StoredEntry) {
  const start = Math.floor(timeOf(summary) / 1000);
  // The extra minute keeps a span from being empty: without a duration, a summary that starts at
  // second 6000 reaches to 6060.
  return { start, end: start + (Number(summary.data?.duration ?? 0) + 1) * MINUTE_S };
}
