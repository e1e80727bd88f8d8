import { basename } from 'node:path';
import type { DebugLog } from '../../../../src/backend/base/debug-log.js';
import { createWorkSlices } from '../../../../src/backend/base/processes/work-slices.js';
import type { DescribedFiles, Description } from '../../../../src/backend/common/describe-files.js';
import { runStoreJob } from '../../../../src/backend/common/workers/store-workers.js';
import { findSourceFolder, findWithin } from './source-folder.js';

type ListOptions = { memoryPath: string; source: string; subfolder: string; debugLog: DebugLog };

const BATCH_SIZE = 1000;
const BATCHES_AT_ONCE = 6;
const COMMA = Buffer.from(',');

/** The files of a source's subfolder as JSON, newest first, without the brackets of the list. */
export async function listSourceFiles(options: ListOptions): Promise<AsyncIterable<Buffer>> {
  const { memoryPath, source, subfolder, debugLog } = options;
  const folder = await findSourceFolder(memoryPath, source, subfolder);
  const root = findWithin(memoryPath, folder.path);
  if (!root) return joinNewestFirst([]);
  const found = await runStoreJob('listFiles', [root, String(folder.depth)]);
  if (found.unreadableFolders > 0) debugLog('[Memory] source folder not readable');
  const names = found.names.filter((name) => folder.isShown(basename(name)));

  const notes: Description = source === 'Notes' ? 'as-notebook' : 'as-note';
  const description = folder.depth > 0 ? notes : 'by-content';
  const batches: DescribedFiles[] = [];
  let next = 0;
  async function describeNext(): Promise<void> {
    // An import may leave a hundred thousand conversations, each in a file of its own.
    while (next * BATCH_SIZE < names.length) {
      const number = next++;
      const batch = names.slice(number * BATCH_SIZE, (number + 1) * BATCH_SIZE);
      batches[number] = await runStoreJob('describeFiles', [root!, description, ...batch]);
    }
  }
  await Promise.all(Array.from({ length: BATCHES_AT_ONCE }, describeNext));
  if (batches.some(({ modifiedMs }) => modifiedMs.some(Number.isNaN))) {
    debugLog('[Memory] source file not readable');
  }
  return joinNewestFirst(batches);
}

/** In pieces, since as one text the list would hold up everybody and fill the memory. */
async function* joinNewestFirst(batches: readonly DescribedFiles[]): AsyncGenerator<Buffer> {
  const times = batches.flatMap(({ modifiedMs }) => [...modifiedMs]);
  const newestFirst = [...times.keys()]
    .filter((number) => !Number.isNaN(times[number]))
    .sort((a, b) => times[b]! - times[a]!);
  const slices = createWorkSlices();
  let texts: Uint8Array[] = [];
  for (const [place, number] of newestFirst.entries()) {
    if (place > 0) texts.push(COMMA);
    const batch = batches[Math.floor(number / BATCH_SIZE)]!;
    const within = number % BATCH_SIZE;
    texts.push(batch.texts.subarray(within > 0 ? batch.ends[within - 1] : 0, batch.ends[within]));
    if (!slices.isOver()) continue;
    yield Buffer.concat(texts);
    texts = [];
    await slices.next();
  }
  yield Buffer.concat(texts);
}
