/*
 * Clears up after memories have been archived. Edges that point to an archived memory are archived
 * themselves and lose their embeddings, and then the store reconciles its embeddings as a whole.
 * The edges go first, so that the reconciliation can pick up a vector whose removal has failed. A
 * dry run leaves the edges alone and asks the store only what it would remove. If tagging the
 * edges in one batch fails, the tags are tried one by one and the store is read again to learn
 * which were kept.
 */
import { filterInSlices } from '#base/processes/work-slices.js';
import { errorMessage, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { isArchived, type StoredEntry } from '#store/records/memory-entry.js';
import type { DreamRun } from '../dream-run.js';
import { archiveTags, findTagged } from './archive-memories.js';

type VectorKeeper = Pick<
  MemoryManager,
  'addTag' | 'addTagsBatch' | 'getMemories' | 'removeEmbeddings' | 'reconcileEmbeddings'
>;

/** Archived memories are found no more, so neither their links nor their vectors serve anybody. */
export async function cleanVectors(run: DreamRun, archivedIds: string[], memoryManager: VectorKeeper) {
  const { log, options } = run;
  log('Phase 3: Vector cleanup');
  if (options.isDryRun) log('Phase 3: Would archive orphan edges + reconcile embeddings [dry run]');
  else if (archivedIds.length === 0) {
    log('Phase 3: No newly-archived memories this run (still reconciling embeddings)');
  }
  const edgeIds = options.isDryRun ? [] : await findOrphanEdges(run.memories, archivedIds);
  const orphanEdgesArchived = edgeIds.length > 0 ? await archiveEdges(edgeIds) : 0;
  return { orphanEdgesArchived, embeddingsRemoved: await reconcile() };

  async function archiveEdges(ids: string[]): Promise<number> {
    log(`Archiving ${ids.length} orphaned related_edge memories`);
    const changes = ids.flatMap((id) => archiveTags(id, 'orphan_edge'));
    // Holds for a batch that went through. After a failure `findTagged` replaces it, so an edge is
    // counted, and loses its embedding, only if both its tags were stored.
    let archived: ReadonlySet<string> = new Set(ids);
    try {
      await memoryManager.addTagsBatch(changes);
    } catch (error) {
      run.noteFailure(error);
      log(`addTagsBatch failed (${errorMessage(error)}) — falling back to per-edge`);
      for (const { id, tag } of changes) {
        // A full disk takes none of them, and each try writes a whole file.
        if (run.describeLoss()) break;
        // One that fails here is found again the next night.
        await memoryManager.addTag(id, tag).catch(run.noteFailure);
      }
      archived = await findTagged(memoryManager, changes);
    }
    // Whatever is left is taken by the reconciliation.
    await memoryManager.removeEmbeddings([...archived]).catch(() => {});
    return archived.size;
  }

  async function reconcile(): Promise<number> {
    try {
      const result = await memoryManager.reconcileEmbeddings({ dryRun: options.isDryRun });
      const { total, kept, removedArchived, removedOrphan, removedFraction, aborted } = result;
      // With 3 archived and 2 orphan vectors the log tells of 5, as "(3 archived + 2 orphan)". A
      // dry run and an aborted one answer 0 all the same, as the result counts what has been
      // removed.
      const count = removedArchived + removedOrphan;
      const details = `(${removedArchived} archived + ${removedOrphan} orphan)`;
      if (options.isDryRun) {
        log(`Embeddings reconcile [dry run]: would remove ${count} of ${total} ${details}`);
        return 0;
      }
      if (aborted) {
        const percent = (removedFraction * 100).toFixed(0);
        log(
          `Embeddings reconcile ABORTED by safety guard — would remove ${percent}% of ${total} vectors; left file untouched`,
        );
        return 0;
      }
      log(`Embeddings reconcile: removed ${count} ${details}, kept ${kept}`);
      return count;
    } catch (error) {
      log(`Embeddings reconcile failed: ${errorMessage(error)}`);
      return 0;
    }
  }
}

/** Also of memories that an earlier night has archived: it may have ended before it came to their links. */
async function findOrphanEdges(memories: readonly StoredEntry[], archivedIds: string[]): Promise<string[]> {
  const archivedBefore = await filterInSlices(memories, isArchived);
  const gone = new Set([...archivedIds, ...archivedBefore.map(({ id }) => id)]);
  // One lost end is enough: an edge from `good` to an archived `noise` goes, though `good` stays.
  // Edges already archived are passed over, so that no later night counts them again.
  const orphans = await filterInSlices(memories, (entry) => {
    if (entry.type !== 'related_edge' || isArchived(entry)) return false;
    const { fromId, toId } = readEdge(entry);
    return gone.has(textOf(fromId)) || gone.has(textOf(toId));
  });
  return orphans.map(({ id }) => id);
}

/**
 * Content that is no JSON gives an empty record instead of an error, so that one broken edge does
 * not end the search through the others.
 */
function readEdge({ content }: StoredEntry) {
  try {
    return recordOf(JSON.parse(content));
  } catch {
    return {};
  }
}
