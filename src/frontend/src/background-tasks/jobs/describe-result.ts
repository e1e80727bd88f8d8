/*
 * Words the outcome of an ended job in a sentence or two, and names the view where its product can
 * be seen. A cancelled status is settled first; after that the type decides which figures are
 * read. The figures are untyped, so they go through helpers before they are put into words, and a
 * type without a wording gives an empty text. JobHistory comes here only for entries without an
 * error.
 */
import { explainReason } from '#lib/server/explain-failure.js';
import type { JobHistoryEntry } from '#shared/jobs/jobs.js';
import { type JsonRecord, ownValue, recordOf, textOf } from '#shared/values/unknown-values.js';
import { countSetAside, numberOf, pluralOf } from '../runs/counts.js';

/**
 * Imports are missing here because findResultPlace knows them by their prefix.
 */
const PLACES: Record<string, { view: string; label: string }> = {
  'dream-cycle': { view: 'archivedMemories', label: 'See what was set aside' },
  'consolidation-write': { view: 'memos', label: 'Read the memos' },
  'timeline-scan': { view: 'timeline', label: 'Open the timeline' },
};

/** What came of a job, as far as its figures tell. */
export function describeResult({
  type,
  status,
  result,
}: Pick<JobHistoryEntry, 'type' | 'status' | 'result'>) {
  // This comes before any figures are read, so a stopped job needs none.
  if (status === 'cancelled') return 'You have stopped it';
  const figures = recordOf(result);
  if (type === 'dream-cycle') {
    // A run can have an outcome and a problem with the model at once. The outcome is told first,
    // then the reason.
    const problem = textOf(figures.llmProblem);
    const outcome = `${countSetAside(figures)} ${figures.dryRun ? 'would be set aside' : 'set aside'}`;
    return problem ? `${outcome}. ${explainReason(problem)}` : outcome;
  }
  if (type === 'consolidation-write') return describeDigest(figures);
  if (type === 'embed-index') return 'Memories can be found by what they mean';
  // An import that has no `imported` figure falls through to the empty text at the end.
  if (type.startsWith('import-') && 'imported' in figures) {
    return describeImport(figures);
  }
  return type === 'timeline-scan' ? describeScan(figures) : '';
}

function describeImport({ imported, errors, errorCount, cancelled }: JsonRecord): string {
  const brought = pluralOf(imported, 'new memory', 'new memories');
  // This is for an import whose figures say that it was stopped although its status does not.
  if (cancelled) return `You have stopped it after ${brought}`;
  return numberOf(errors) + numberOf(errorCount) > 0 ? `${brought}. Not all could be read` : brought;
}

/** A model may have given no answer on some of the memories. */
function describeScan({ processed, unreadCount, total, proposalCount }: JsonRecord): string {
  // Without this figure it cannot be told how many memories were really read, so no numbers are
  // given.
  if (unreadCount === undefined) return 'Looked for events in your memories';
  // Processed includes the unread ones: with 40 processed, 3 unread and a total of 50, the
  // sentence says 37 of 50.
  const read = numberOf(processed) - numberOf(unreadCount);
  return `${pluralOf(proposalCount, 'event')} found in ${read.toLocaleString()} of ${pluralOf(total, 'memory', 'memories')}`;
}

/** Earlier versions kept no figures of it. */
function describeDigest({ memosCreated, itemsCovered, failedCount }: JsonRecord): string {
  if (memosCreated === undefined) return 'Looked for old memories to sum up';
  const done =
    numberOf(memosCreated) > 0
      ? `${pluralOf(itemsCovered, 'memory', 'memories')} summed up in ${pluralOf(memosCreated, 'new memo')}`
      : 'There was nothing to sum up';
  return numberOf(failedCount) > 0 ? `${done}. A part failed, and the next run tries it again` : done;
}

/** Where the user finds what a job has made. */
export function findResultPlace(type: string): { view: string; label: string } | null {
  if (type.startsWith('import-')) return { view: 'context', label: 'Look at them' };
  // For null, EndedJob shows no button and has the steps open instead.
  return ownValue(PLACES, type) ?? null;
}
