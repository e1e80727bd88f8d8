/*
 * Turns what the phases of a run have brought about into one summary: counts, duration and a small
 * sample of the archived memories for each of the two archiving phases. `toSnippet` is exported so
 * that snippets made later from the stored memories are cut in the same way.
 */
import type { ArchivedSample, DreamSummary } from '#shared/memory/dream-cycle.js';
import { cutText } from '#shared/texts/cut-text.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { REASON_PREFIX } from '../../../memory/restore-archived.js';
import type { DreamRun } from './dream-run.js';
import type { Scoring } from './quality/score-memories.js';

/**
 * Counted for each phase, so a summary names up to 20 memories of the heuristic and 20 of the
 * model.
 */
const SAMPLE_LIMIT = 20;
const SNIPPET_LENGTH = 200;

export function summarizeRun(
  { options, memories, describeLoss }: DreamRun,
  startedMs: number,
  outcome: {
    sweep: { archivedIds: string[]; countByReason: Record<string, number> };
    scoring: Scoring;
    cleanup: Pick<DreamSummary, 'orphanEdgesArchived' | 'embeddingsRemoved'>;
  },
): DreamSummary {
  const { sweep, scoring, cleanup } = outcome;
  const heuristicArchived = sweep.archivedIds.length;
  const llmArchived = scoring.archivedIds.length;
  // A loss told by the run goes before a problem of the scoring. Without either, the summary has
  // no `llmProblem` field at all.
  const problem = describeLoss() ?? scoring.problem;
  // Read once, so that the timestamp minus the duration is exactly the start.
  const nowMs = Date.now();
  return {
    timestamp: new Date(nowMs).toISOString(),
    trigger: options.trigger,
    dryRun: options.isDryRun,
    heuristicArchived,
    heuristicByReason: sweep.countByReason,
    llmReviewed: scoring.reviewed,
    llmArchived,
    llmLowQuality: scoring.low,
    llmValidated: scoring.validated,
    ...(problem && { llmProblem: problem }),
    ...cleanup,
    // The links of these are none that the user would miss.
    totalArchived: heuristicArchived + llmArchived,
    totalMemories: memories.length,
    durationMs: nowMs - startedMs,
    archivedSamples: {
      heuristic: buildSample(memories, sweep.archivedIds, 'heuristic'),
      llm: buildSample(memories, scoring.archivedIds, 'llm'),
    },
  };
}

function buildSample(
  memories: readonly StoredEntry[],
  archivedIds: string[],
  phase: ArchivedSample['phase'],
): ArchivedSample[] {
  // The first ids archived are chosen, but the samples come in the order of `memories`. An id that
  // is not among these gives no sample.
  const ids = new Set(archivedIds.slice(0, SAMPLE_LIMIT));
  return memories
    .filter(({ id }) => ids.has(id))
    .map(({ id, type, timestamp = null, tags = [], content }) => ({
      id,
      type,
      timestamp,
      phase,
      reasonTags: tags.filter((tag) => tag.startsWith(REASON_PREFIX)),
      contentSnippet: toSnippet(content),
    }));
}

export function toSnippet(content: string): string {
  return cutText(content, SNIPPET_LENGTH);
}
