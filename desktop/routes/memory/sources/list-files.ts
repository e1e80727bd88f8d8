import { basename } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { largestKey, orderByKeys } from '#base/order-by-keys.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { MINUTE_MS } from '#shared/values/durations.js';
import type { DescribedFiles, Description } from '#store/shards/describe-files.js';
import { runStoreJob } from '#store/workers/store-workers.js';
import { findSourceFolder, findWithin } from './source-folder.js';

type ListOptions = { memoryPath: string; source: string; subfolder: string; debugLog: DebugLog };

const BATCH_SIZE = 1000;
const BATCHES_AT_ONCE = 7;
const PIECE_LENGTH = 512 * 1024;
const COMMA = 0x2c;
const KEPT_MS = 5 * MINUTE_MS;

type Listed = {
  root: string;
  description: Description;
  names: readonly string[];
  batches: readonly DescribedFiles[];
};

export function createFileList() {
  /** An open list is asked for again after each change of the memories: then, only what has changed is read. */
  let last: Listed | undefined;
  let forgetting: NodeJS.Timeout | undefined;

  function keep(listed: Listed) {
    last = listed;
    clearTimeout(forgetting);
    // Of a hundred thousand files, it takes 30 MB.
    forgetting = setTimeout(() => {
      last = undefined;
    }, KEPT_MS).unref();
  }

  /** The files of a source's subfolder as JSON, newest first, without the brackets of the list. */
  return async function listSourceFiles(options: ListOptions): Promise<AsyncIterable<Buffer>> {
    const { memoryPath, source, subfolder, debugLog } = options;
    const folder = await findSourceFolder(memoryPath, source, subfolder);
    const root = findWithin(memoryPath, folder.path);
    if (!root) return joinNewestFirst([]);
    const found = await runStoreJob('listFiles', [root, String(folder.depth)]);
    if (found.unreadableFolders > 0) debugLog('[Memory] source folder not readable');
    const names = found.names.filter((name) => folder.isShown(basename(name)));

    const notes: Description = source === 'Notes' ? 'as-notebook' : 'as-note';
    const description: Description = folder.depth > 0 ? notes : 'by-content';
    const known = last?.root === root && last.description === description ? last : undefined;
    const batches: DescribedFiles[] = [];
    let next = 0;
    async function describeNext(): Promise<void> {
      // An import may leave a hundred thousand conversations, each in a file of its own.
      while (next * BATCH_SIZE < names.length) {
        const number = next++;
        const start = number * BATCH_SIZE;
        const batch = names.slice(start, start + BATCH_SIZE);
        const earlier = known?.batches[number];
        const isKnown =
          earlier?.ends.length === batch.length &&
          batch.every((name, place) => name === known!.names[start + place]);
        const kept = isKnown ? earlier : undefined;
        const files = { folder: root!, description, names: batch, known: kept?.stats };
        batches[number] = (await runStoreJob('describeFiles', files)) ?? kept!;
      }
    }
    await Promise.all(Array.from({ length: BATCHES_AT_ONCE }, describeNext));
    if (batches.some(({ stats }) => stats.modifiedMs.some(Number.isNaN))) {
      debugLog('[Memory] source file not readable');
    }
    keep({ root, description, names, batches });
    return joinNewestFirst(batches);
  };
}

/** In pieces, since as one text the list would hold up everybody and fill the memory. */
async function* joinNewestFirst(batches: readonly DescribedFiles[]): AsyncGenerator<Buffer> {
  const slices = createWorkSlices();
  let piece = Buffer.allocUnsafe(PIECE_LENGTH);
  let length = 0;
  let isFirst = true;
  for (const number of orderNewestFirst(batches)) {
    const { texts, ends } = batches[Math.floor(number / BATCH_SIZE)]!;
    const within = number % BATCH_SIZE;
    const text = texts.subarray(within > 0 ? ends[within - 1] : 0, ends[within]);
    // The file could not be read.
    if (text.length === 0) continue;
    if (length + text.length >= piece.length || slices.isOver()) {
      yield piece.subarray(0, length);
      if (slices.isOver()) await slices.next();
      piece = Buffer.allocUnsafe(Math.max(PIECE_LENGTH, text.length + 1));
      length = 0;
    }
    if (!isFirst) piece[length++] = COMMA;
    isFirst = false;
    piece.set(text, length);
    length += text.length;
  }
  yield piece.subarray(0, length);
}

function orderNewestFirst(batches: readonly DescribedFiles[]): Uint32Array {
  const count = batches.reduce((sum, { ends }) => sum + ends.length, 0);
  const times = new Float64Array(count);
  for (const [number, { stats }] of batches.entries()) {
    // Those that could not be read have no time, and are left out later.
    times.set(
      stats.modifiedMs.map((time) => time || 0),
      number * BATCH_SIZE,
    );
  }
  const newest = times.reduce((latest, time) => Math.max(latest, time), 0);
  const oldest = times.reduce((earliest, time) => Math.min(earliest, time), newest);
  const step = (newest - oldest) / largestKey(count) || 1;
  const ages = times.map((time) => Math.floor((newest - time) / step));
  return orderByKeys(ages, (a, b) => times[b]! - times[a]! || a - b);
}
