/*
 * Picks memories without vectors, embeds them one after another, and links each new memo with the
 * memories most like it. `embedded` tells what the store has vectors for and `handled` what this
 * run has already tried; a memory found in either is not picked again. The loop ends when nothing
 * is left to pick, or after one batch if the run is not continuous. An error from embedding is not
 * caught here and ends the whole run.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { Embedder } from '#store/embeddings/profile-embedder.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { isArchived, type StoredEntry } from '#store/records/memory-entry.js';
import type { JobRun } from '../registry/internal-jobs.js';
import type { EmbedOptions } from './embed-options.js';
import { type EmbeddedMemory, linkNeighbors } from './link-neighbors.js';

/**
 * Narrowed to what this job calls; `addMemory` is only passed on to `linkNeighbors`.
 */
export type EmbeddingStore = Pick<
  MemoryManager,
  'addMemory' | 'embedMemory' | 'getMemories' | 'readEmbedded'
>;

/**
 * Must be in lower case, as `isEmbeddable` lowers a type before it looks here.
 */
const UNFIT_TYPES = new Set(['identity_profile', 'project_metadata']);
const BATCH_PAUSE_MS = 2000;

/** Embeds what has no vectors yet, batch by batch. Memories that come meanwhile are in one of the next. */
export async function embedMemories(settings: {
  run: JobRun;
  options: EmbedOptions;
  embed: Embedder;
  memoryManager: EmbeddingStore;
  /** For the log. */
  folder: string;
}): Promise<void> {
  const { run, options, embed, memoryManager, folder } = settings;
  const { isContinuous, batchSize, maxNeighbors } = options;
  /** The memories of this run: those that got no vectors would else come up in each batch. */
  const handled = new Set<string>();
  // Memories that gave no vectors. They are added to the count of the index in the log, as they
  // are dealt with too.
  let unfitCount = 0;
  let embeddedCount = 0;
  let shownPercent = 0;
  const embedded = await memoryManager.readEmbedded(warnOfFile);
  /** From the first memo on, a vector of each embedded memory. */
  let comparable: EmbeddedMemory[] | undefined;

  // With 450 fit memories and a batch size of 200, the batches take 200, 200 and 50, and a fourth
  // finds none and ends the run.
  for (let batch = 1; ; batch++) {
    await run.checkpoint();
    // Turns that were saved meanwhile have their vectors already.
    if (batch > 1) await memoryManager.readEmbedded(() => {});
    const memories = await memoryManager.getMemories();
    const candidates = await pickCandidates(memories);
    const indexedCount = embedded.count() + unfitCount;
    if (candidates.length === 0) {
      run.log(`Embedding complete. ${embeddedCount} items embedded total (${indexedCount} in index).`);
      return;
    }
    run.log(
      `Batch ${batch}: embedding ${candidates.length} items (${indexedCount} already indexed) → ${folder}\\<month>.jsonl`,
    );
    for (const [place, entry] of candidates.entries()) {
      await run.checkpoint();
      await embedEntry(entry, memories, batch);
      showProgress((place + 1) / candidates.length);
    }
    if (!isContinuous) return;
    // An abort ends this pause at once with a rejection, instead of after the two seconds.
    await wait(BATCH_PAUSE_MS, undefined, { signal: run.signal });
  }

  async function pickCandidates(memories: readonly StoredEntry[]): Promise<StoredEntry[]> {
    const picked: StoredEntry[] = [];
    const slices = createWorkSlices();
    for (const entry of memories) {
      if (picked.length >= batchSize) break;
      const isDone = embedded.has(entry.id) || handled.has(entry.id);
      if (!isDone && isEmbeddable(entry, options)) picked.push(entry);
      if (slices.isOver()) await slices.next();
    }
    return picked;
  }

  async function embedEntry(
    entry: StoredEntry,
    memories: readonly StoredEntry[],
    batch: number,
  ): Promise<void> {
    const { id, type } = entry;
    // Noted before the embedding, so that an entry without vectors is not picked again in the next
    // batch.
    handled.add(id);
    const vectors = await memoryManager.embedMemory(entry, embed);
    if (vectors.length === 0) {
      unfitCount += 1;
      return;
    }
    embeddedCount += 1;
    if (embeddedCount % 50 === 0) {
      const details = `batch ${batch} • id=${id} • ${vectors.length} chunk(s)`;
      run.log(`Embedded ${embeddedCount} total • ${details}`);
    }
    if (embeddedCount % 10 === 0) await wait(5);
    // The first chunk alone stands for the memory when it is compared, as in `firstVectors()`.
    const memory = { id, vector: Float32Array.from(vectors[0]!) };
    if (comparable) comparable.push(memory);
    if (type === 'memo' && maxNeighbors > 0) {
      // Loaded once, at the first memo; later memories are pushed above, so the store is not read
      // again for each memo.
      comparable ??= (await memoryManager.readEmbedded(() => {})).firstVectors();
      await linkNeighbors({ memo: memory, comparable, memories, maxNeighbors, memoryManager });
    }
  }

  function showProgress(share: number) {
    // Of 300 candidates in the first batch, the first rounds to 0 and the next three to 1, which
    // makes a single call.
    const percent = Math.round(100 * share);
    if (percent !== shownPercent) run.setProgress(percent);
    shownPercent = percent;
  }

  function warnOfFile(error: unknown) {
    const path = (error as NodeJS.ErrnoException)?.path ?? folder;
    run.log(
      `Warning: could not read existing embeddings file ${path} (${errorMessage(error)}); ` +
        'proceeding without its ids in the dedup set',
    );
  }
}

function isEmbeddable(entry: StoredEntry, { types }: EmbedOptions): boolean {
  // The `related_` prefix also keeps out the `related_edge` entries that linking itself adds,
  // which a later batch would else pick up.
  const type = entry.type.toLowerCase();
  // The vectors of archived memories are removed every night.
  if (UNFIT_TYPES.has(type) || type.startsWith('related_') || isArchived(entry)) return false;
  return types?.has(type) ?? true;
}
