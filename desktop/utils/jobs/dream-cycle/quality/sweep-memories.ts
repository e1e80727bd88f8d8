import { createHash } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import { BACKGROUND_PAUSE_MS, createWorkSlices } from '#base/processes/work-slices.js';
import { toComparableText } from '#shared/texts/comparable-text.js';
import { newestFirst, type StoredEntry } from '#store/records/memory-entry.js';
import type { DreamRun } from '../dream-run.js';
import { archiveTags, type Tagger, tagOrWarn } from './archive-memories.js';
import { shouldArchiveHeuristic } from './worthless.js';

type Sweep = {
  /** In the order in which they were found. */
  archivedIds: string[];
  countByReason: Record<string, number>;
};

const PAUSE_EVERY = 500;
const MIN_DUPLICATE_LENGTH = 10;

/** Archives what is worthless at first sight, and all but the newest of memories that say the same. */
export async function sweepMemories(
  run: DreamRun,
  candidates: StoredEntry[],
  memoryManager: Tagger,
): Promise<Sweep> {
  const { log, setProgress, options } = run;
  const reasons = new Map<string, string>();
  const dryRunMark = options.isDryRun ? ' [dry run]' : '';

  await findWorthless();
  const worthlessCount = reasons.size;
  log('Phase 1b: Duplicate detection');
  const others = candidates.filter(({ id }) => !reasons.has(id));
  for (const { id } of await findOlderCopies(others)) reasons.set(id, 'duplicate');
  const copyCount = reasons.size - worthlessCount;
  log(
    copyCount > 0
      ? `Duplicate detection: ${copyCount} duplicates archived (keeping newest of each group)${dryRunMark}`
      : 'Duplicate detection: no duplicates found',
  );
  // All at once, since each change rewrites whole files.
  const archived = await tagOrWarn(
    run,
    memoryManager,
    [...reasons].flatMap(([id, reason]) => archiveTags(id, reason)),
  );

  const countByReason: Record<string, number> = {};
  for (const [id, reason] of reasons) {
    if (archived.has(id)) countByReason[reason] = (countByReason[reason] ?? 0) + 1;
  }
  log(`Phase 1 complete: ${archived.size} flagged (${JSON.stringify(countByReason)})${dryRunMark}`);
  setProgress(25);
  return { archivedIds: [...archived], countByReason };

  async function findWorthless(): Promise<void> {
    for (const [place, entry] of candidates.entries()) {
      run.signal.throwIfAborted();
      const reason = shouldArchiveHeuristic(entry);
      if (reason) reasons.set(entry.id, reason);
      const count = place + 1;
      if (count % PAUSE_EVERY > 0) continue;
      setProgress((count / candidates.length) * 25, `Heuristic scan: ${count}/${candidates.length}`);
      await wait(BACKGROUND_PAUSE_MS);
    }
  }
}

async function findOlderCopies(entries: StoredEntry[]): Promise<StoredEntry[]> {
  // Together, the texts of a large store would take as much memory again as the store itself.
  const alike = await groupBy(entries, (text) => createHash('sha1').update(text).digest('base64'));
  const copies = await groupBy(alike.flat(), (text) => text);
  return copies.flatMap((group) => newestFirst(group).slice(1));
}

/**
 * The groups of two and more, by what `readKey` makes of their comparable texts. A document that
 * was brought into two projects is needed in both.
 */
async function groupBy(entries: StoredEntry[], readKey: (text: string) => string): Promise<StoredEntry[][]> {
  const groups = new Map<string, StoredEntry[]>();
  const slices = createWorkSlices({ pauseMs: BACKGROUND_PAUSE_MS });
  for (const entry of entries) {
    if (slices.isOver()) await slices.next();
    const text = toComparableText(entry.content);
    if (text.length < MIN_DUPLICATE_LENGTH) continue;
    const projects = entry.tags?.filter((tag) => tag.startsWith('project:')).sort() ?? [];
    const key = [readKey(text), ...projects].join('\n');
    const group = groups.get(key);
    if (group) group.push(entry);
    else groups.set(key, [entry]);
  }
  return [...groups.values()].filter(({ length }) => length > 1);
}
