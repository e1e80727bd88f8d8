/*
 * Picks a limited set of memories for a conversation: at most one identity profile, then the best
 * scored others. Everything is scored first, then weak entries and repeated beginnings drop out,
 * and one pass from the highest score down fills the places left. That pass counts what it takes
 * per source and per week, so that neither crowds out the rest unless its scores are very high.
 */
import { toLine } from '#shared/texts/to-line.js';
import { newestFirst, type StoredEntry } from '../records/memory-entry.js';
import { ageInDays, sourceOf } from './entry-facts.js';
import { BULK_SOURCE_SIZE, scoreMemory } from './memory-relevance.js';
import type { SurfaceContextOptions } from './surface-context.js';
import { countOccurrences, extractContextHints } from './word-counts.js';

type SelectionOptions = SurfaceContextOptions & { limit: number; nowMs: number; currentProject?: string };

/** Above it, a memory is taken whatever else comes from its source or its week. */
const ALWAYS_TAKEN_ABOVE = 25;
const NEVER_TAKEN_BELOW = -10;

/** The memories that help most in a conversation, of several sources and times. */
export function selectWorkingMemory(
  memories: readonly StoredEntry[],
  options: SelectionOptions,
): StoredEntry[] {
  const { limit, nowMs } = options;
  const bySource = new Map(countOccurrences(memories.map((entry) => sourceOf(entry))));
  const identity = newestFirst(memories.filter(({ type }) => type === 'identity_profile')).slice(0, 1);
  const scored = scoreAll(memories, bySource, options).filter(
    ({ entry, score }) => entry.type !== 'identity_profile' && score > NEVER_TAKEN_BELOW,
  );
  const candidates = firstOfEachText(scored);
  const bulkSources = [...bySource].filter(([, count]) => count > BULK_SOURCE_SIZE).map(([source]) => source);
  console.error(
    [
      '[SurfaceContextManager] Memory selection analysis:',
      `- memories: ${memories.length}`,
      `- identity profiles: ${identity.length}`,
      `- candidates: ${scored.length}`,
      `- without repetitions: ${candidates.length}`,
      `- bulk sources: ${bulkSources.join(', ') || 'none'}`,
    ].join('\n'),
  );

  const selected: StoredEntry[] = [];
  const taken = new Map<string, number>();
  // Weeks count back from now, not by the calendar: an age of 6.9 days falls in week-0, one of 7
  // days in week-1.
  const weekOf = (entry: StoredEntry) => `week-${Math.floor(ageInDays(entry, nowMs) / 7)}`;
  const take = (entry: StoredEntry, source: string) => {
    selected.push(entry);
    for (const group of [source, weekOf(entry)]) taken.set(group, (taken.get(group) ?? 0) + 1);
  };
  // With a limit of 10, a source is full at 4 memories and a week at 3.
  const isFull = (group: string, share: number) => (taken.get(group) ?? 0) >= Math.ceil(share * limit);

  // The identity profile goes in whatever its score, and uses up a place of the limit, of its
  // source and of its week.
  for (const entry of identity) take(entry, sourceOf(entry, 'identity'));
  for (const { entry, score } of candidates.sort((a, b) => b.score - a.score)) {
    if (selected.length >= limit) break;
    const source = sourceOf(entry);
    // A score above 25 passes the caps but still counts towards them. What is passed over here is
    // not looked at again, so the result can be shorter than the limit.
    if (score <= ALWAYS_TAKEN_ABOVE && (isFull(source, 0.4) || isFull(weekOf(entry), 0.3))) continue;
    take(entry, source);
  }
  console.error(
    `[SurfaceContextManager] Selected ${identity.length} identity + ${selected.length - identity.length} others`,
  );
  return selected;
}

type ScoredEntry = { entry: StoredEntry; score: number };

function scoreAll(
  memories: readonly StoredEntry[],
  bySource: ReadonlyMap<string, number>,
  options: SelectionOptions,
): ScoredEntry[] {
  const { nowMs, currentProject, excludeCurrentGraph, currentConversationKeywords = [] } = options;
  const keywords = currentConversationKeywords.map((keyword) => keyword.toLowerCase());
  // A hint that lies within a keyword is dropped, so that the scorer does not get it in both
  // lists: the keyword "typescript" removes the hint "script".
  const hints = extractContextHints(memories)
    .map((hint) => hint.toLowerCase())
    .filter((hint) => !keywords.some((keyword) => keyword.includes(hint)));
  const countOfSource = (entry: StoredEntry) => bySource.get(sourceOf(entry)) ?? 0;
  const context = {
    nowMs,
    currentProject,
    excludedGraph: excludeCurrentGraph,
    keywords,
    hints,
    countOfSource,
  };
  return memories.map((entry) => ({ entry, score: scoreMemory(entry, context) }));
}

/** Of memories that begin alike only the first stays. */
function firstOfEachText(scored: readonly ScoredEntry[]): ScoredEntry[] {
  // The first in input order stays, not the best scored, as sorting comes later. The type is part
  // of the key, so the same text under two types stays twice.
  const byText = new Map<string, ScoredEntry>();
  for (const candidate of scored) {
    const { type, content } = candidate.entry;
    const key = `${type}-${toLine(content).slice(0, 50)}`;
    if (!byText.has(key)) byText.set(key, candidate);
  }
  return [...byText.values()];
}
