import { open, readdir } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { rm } from '#base/files/rename-and-remove.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { EMBEDDING_DIMENSION } from '../embeddings/embedding-model.js';
import type { FileState } from '../shards/growing-file.js';
import { usedValues, type VectorRows } from './vector-rows.js';
import type { VectorShard } from './vector-shard-reader.js';

export type VectorSnapshots = ReturnType<typeof createVectorSnapshots>;

const FLOAT_BYTES = Float32Array.BYTES_PER_ELEMENT;

type Header = { state: FileState; ids: string[] };

/**
 * Copies of the vector files as plain numbers, which load ten times as fast. They lie in the profile's cache folder
 * and can be deleted at any time.
 */
export function createVectorSnapshots({ basePath }: { basePath: string }) {
  const folder = join(dirname(basePath), 'cache', 'vectors');
  const snapshotPath = (path: string) => join(folder, `${basename(path, '.jsonl')}.bin`);

  /** Layout: the length of the header, the header as JSON, then the values of all rows. */
  function save(path: string, { state, rows }: { state: FileState; rows: VectorRows }): Promise<void> {
    const header: Header = { state, ids: rows.ids };
    const headerBytes = Buffer.from(JSON.stringify(header));
    const headerLength = Buffer.alloc(4);
    headerLength.writeUInt32LE(headerBytes.length);
    const { buffer, byteOffset, byteLength } = usedValues(rows);
    // Copied at once, since the rows may grow while the file is written.
    const content = Buffer.concat([headerLength, headerBytes, Buffer.from(buffer, byteOffset, byteLength)]);
    const target = snapshotPath(path);
    return fileQueue.run(target, () => writeFileAtomic(target, content));
  }

  /** Nothing when there is no copy or a damaged one; the vector file itself is then read. */
  async function load(path: string): Promise<VectorShard | undefined> {
    const file = await open(snapshotPath(path), 'r').catch(() => undefined);
    if (!file) return undefined;
    try {
      const { buffer: length } = await file.read(Buffer.alloc(4), 0, 4, 0);
      const headerLength = length.readUInt32LE();
      const { buffer: headerBytes } = await file.read(Buffer.alloc(headerLength), 0, headerLength, 4);
      const { state, ids }: Header = JSON.parse(headerBytes.toString());
      // Without zeros, which would take as long as the reading. All of it is filled, or nobody gets it.
      const { buffer } = Buffer.allocUnsafeSlow(ids.length * EMBEDDING_DIMENSION * FLOAT_BYTES);
      const values = new Float32Array(buffer);
      const { bytesRead } = await file.read(values, 0, values.byteLength, 4 + headerLength);
      if (bytesRead !== values.byteLength) return undefined;
      return { state, rows: { ids, values }, unsavedBytes: 0 };
    } catch {
      return undefined;
    } finally {
      await file.close();
    }
  }

  /** Called when rows may have been deleted: nothing of a deleted memory may live on in a copy. */
  function remove(path: string): Promise<void> {
    const target = snapshotPath(path);
    return fileQueue.run(target, () => rm(target, { force: true }));
  }

  /** Removes what earlier runs left: copies of files that are gone, and copies that were cut short. */
  async function removeOthers(paths: string[]): Promise<void> {
    const known = new Set(paths.map(snapshotPath));
    const names = await readdir(folder).catch(() => []);
    const others = names.map((name) => join(folder, name)).filter((path) => !known.has(path));
    await Promise.all(others.map((path) => rm(path, { force: true })));
  }

  return { save, load, remove, removeOthers };
}
