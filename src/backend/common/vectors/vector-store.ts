import { appendJsonLines } from '#base/files/json-lines.js';
import { BACKGROUND_PAUSE_MS, createWorkSlices } from '#base/processes/work-slices.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { meanVector } from '../embeddings/embedding-vector.js';
import type { Embedder } from '../embeddings/profile-embedder.js';
import { isArchived, type MemoryEntry } from '../records/memory-entry.js';
import type { StoredRecords } from '../records/stored-records.js';
import type { StoreCore } from '../store-core.js';
import { storeLog } from '../store-log.js';
import {
  listVectorShardFiles,
  streamJsonl,
  streamRewriteVectorFile,
  vectorShardPath,
} from './vector-files.js';
import type { VectorIndex } from './vector-index.js';
import { readRowId } from './vector-rows.js';
import { chunkText, isWorthEmbedding } from './vector-windows.js';

export type ReconcileOptions = {
  /** Only counts. */
  dryRun?: boolean;
  /** Nothing is removed when more than this part of all rows would go. */
  maxRemovalFraction?: number;
};

type ReconcileResult = {
  total: number;
  kept: number;
  removedArchived: number;
  removedOrphan: number;
  removedFraction: number;
  aborted: boolean;
  dryRun: boolean;
};

type Verdict = 'keep' | 'archived' | 'orphan';

const NOTEBOOK_PREFIX = 'nb_';
const DEFAULT_REMOVAL_FRACTION = 0.6;

type VectorStoreOptions = {
  core: StoreCore;
  index: VectorIndex;
  getEmbedder: () => Promise<Embedder>;
};

/** Writes and cleans the vectors that lie beside the memories. */
export function createVectorStore({ core, index, getEmbedder }: VectorStoreOptions) {
  /** Ids of memories whose vectors are in the making. One that is deleted meanwhile gets none. */
  const awaited = new Set<string>();

  /** Makes a memory searchable by meaning at once; answers whether it is. Never fails. */
  async function indexMemoryNow(entry: MemoryEntry): Promise<boolean> {
    try {
      return (await embedMemory(entry, getEmbedder)).length > 0;
    } catch (error) {
      storeLog.warn(`indexMemoryNow failed (non-fatal): ${errorMessage(error)}`);
      return false;
    }
  }

  /** Stores the vectors of a memory and answers them: none when it says too little, or was deleted meanwhile. */
  async function embedMemory(entry: MemoryEntry, openEmbedder: () => Promise<Embedder>): Promise<number[][]> {
    if (!entry?.id || !entry.content || !isWorthEmbedding(entry.content)) return [];
    awaited.add(entry.id);
    try {
      const embed = await openEmbedder();
      const rows = [];
      for (const [chunk, text] of chunkText(entry.content).entries()) {
        const vector = isWorthEmbedding(text) ? meanVector(await embed(text)) : [];
        if (vector.length > 0) rows.push({ id: entry.id, chunk, vector });
      }
      if (rows.length === 0 || !awaited.has(entry.id)) return [];
      await appendJsonLines(vectorShardPath(core.basePath, entry), rows);
      return rows.map(({ vector }) => vector);
    } finally {
      awaited.delete(entry.id);
    }
  }

  /** Removes every vector of these memories; answers how many rows those were. */
  async function removeEmbeddings(ids: readonly string[]): Promise<number> {
    const removed = new Set(ids);
    for (const id of removed) awaited.delete(id);
    const paths = await index.read().then(
      (vectors) => vectors.filesWith(removed),
      // One unreadable file must not keep the others from being cleaned.
      () => listVectorShardFiles(core.basePath),
    );
    return rewriteAll(paths, (id) => removed.has(id), 'removeEmbeddings');
  }

  /** Removes the vectors of archived and of deleted memories, unless that would be suspiciously many. */
  async function reconcileEmbeddings(options: ReconcileOptions = {}): Promise<ReconcileResult> {
    const { dryRun = false, maxRemovalFraction } = options;
    const maxFraction = Number.isFinite(maxRemovalFraction) ? maxRemovalFraction! : DEFAULT_REMOVAL_FRACTION;
    const paths = listVectorShardFiles(core.basePath);
    const rowCounts = new Map<string | undefined, number>();
    const countRow = (id: string | undefined) => rowCounts.set(id, (rowCounts.get(id) ?? 0) + 1);
    for (const path of paths) await streamJsonl(path, (line) => countRow(readRowId(line)));
    // After the rows, since a memory is stored before its vectors: one that comes meanwhile must not count as deleted.
    const records = await core.read();
    const counts = { keep: 0, archived: 0, orphan: 0 };
    const removed = new Set<string | undefined>();
    const slices = createWorkSlices({ pauseMs: BACKGROUND_PAUSE_MS });
    for (const [id, count] of rowCounts) {
      if (slices.isOver()) await slices.next();
      const found = judge(id, records);
      // A memory that is not there may lie in a file that cannot be read just now.
      const verdict = found === 'orphan' && core.hasUnreadable() ? 'keep' : found;
      counts[verdict] += count;
      if (verdict !== 'keep') removed.add(id);
    }

    const removable = counts.archived + counts.orphan;
    const total = counts.keep + removable;
    const removedFraction = total > 0 ? removable / total : 0;
    const isTooMuch = removedFraction > maxFraction;
    if (removable > 0 && !dryRun && !isTooMuch) {
      await rewriteAll(paths, (id) => removed.has(id), 'reconcileEmbeddings');
    }
    return {
      total,
      kept: counts.keep,
      removedArchived: counts.archived,
      removedOrphan: counts.orphan,
      removedFraction,
      aborted: isTooMuch && !dryRun,
      dryRun,
    };
  }

  async function rewriteAll(paths: string[], isDropped: (id: string) => boolean, operation: string) {
    let removedCount = 0;
    for (const path of paths) {
      try {
        const count = await streamRewriteVectorFile(path, isDropped);
        removedCount += count;
        // At once, since the cached copy still holds what was removed; and file by file, since reading all of them
        // together would hold up everybody. The next search tells of an unreadable one.
        if (count > 0) await index.read().catch(() => {});
      } catch (error) {
        storeLog.warn(`${operation}: shard rewrite failed for ${path}`, error);
      }
    }
    return removedCount;
  }

  return { indexMemoryNow, embedMemory, removeEmbeddings, reconcileEmbeddings };
}

function judge(id: string | undefined, records: StoredRecords): Verdict {
  if (!id || id.startsWith(NOTEBOOK_PREFIX)) return 'keep';
  const entry = records.get(id);
  if (!entry) return 'orphan';
  return isArchived(entry) ? 'archived' : 'keep';
}
