import { isSessionSummary } from '#shared/imports/session-records.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { createExchangeIndex } from '../exchanges/exchange-index.js';
import { learnedBy } from '../records/learned.js';
import type { StoredEntry } from '../records/memory-entry.js';
import { listConversations } from '../records/search-indexes.js';
import type { StoredRecords } from '../records/stored-records.js';
import type { StoreCore } from '../store-core.js';
import { listMarks } from './marked-record.js';

/**
 * A memo is as private as what it sums up, an answer that was sent on as where it was given, and an imported chat as the project
 * that one of its records names. Before those are deleted, their marks are written down with the others: afterwards nobody could
 * tell.
 */
export async function keepLearnedMarks(
  core: StoreCore,
  records: StoredRecords,
  leaving: readonly StoredEntry[],
): Promise<void> {
  const lost = new Set(listMarks(leaving));
  const tags = new Set(leaving.flatMap((entry) => entry.tags ?? []));
  const gone = new Set(leaving);
  const { get } = records.indexBy(createExchangeIndex);
  const kept = new Map<string, readonly string[]>();
  for (const entries of [...listConversations(leaving)].map(get)) {
    const staying = entries.filter((entry) => !gone.has(entry));
    // The place of a session is told by its summary for as long as that one stays.
    const taught = new Set(listMarks(staying.filter(isSessionSummary)));
    for (const entry of staying) {
      const marks = (learnedBy(entry).marks ?? []).filter((mark) => lost.has(mark) && !taught.has(mark));
      if (marks.length > 0) kept.set(entry.id, marks);
    }
  }
  for (const path of records.shardsWithIds(new Set(kept.keys()))) {
    await core.rewrite(path, (line) => {
      const marks = kept.get(textOf(line.id));
      if (!marks) return line;
      const data = recordOf(line.data);
      // What a later import adds learns it from the tags.
      const shownOn = marks.filter((mark) => tags.has(mark));
      return {
        ...line,
        tags: [...new Set([...listOf(line.tags), ...shownOn])],
        data: { ...data, madeFrom: [...new Set([...listOf(data.madeFrom), ...marks])] },
      };
    });
  }
}
