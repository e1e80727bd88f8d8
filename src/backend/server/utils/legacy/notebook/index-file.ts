import { resolve } from 'node:path';
import { isRecord } from '../../../../../shared/unknown-values.js';
import { readIfPresent } from '../../../../base/files/json-file.js';
import { fileQueue } from '../../../../base/files/work-queue.js';
import { writeFileAtomic } from '../../../../base/files/write-atomic.js';

/** A list of a notebook. Where the file does not exist yet it is empty; a damaged one throws. */
export async function readIndexFile<Item>(path: string): Promise<Item[]> {
  const text = await readIfPresent(path);
  const items: unknown = text === null ? [] : JSON.parse(text);
  if (!Array.isArray(items)) throw new Error('It holds no list');
  // Written by this library and by the notebook of the server.
  return items.filter(isRecord) as Item[];
}

/** Writes what `change` answers. A damaged list fails the change: what is left of it would be replaced by less. */
export async function changeIndexFile<Item>(path: string, change: (items: Item[]) => Item[]): Promise<void> {
  await fileQueue.run(resolve(path), async () => {
    const items = await readIndexFile<Item>(path).catch((error) => {
      throw new Error(`${path} cannot be read and was left as it is`, { cause: error });
    });
    await writeFileAtomic(path, JSON.stringify(change(items), null, 2));
  });
}
