import { createJsonFile } from '#base/files/json-file.js';
import { isRecord } from '#shared/values/unknown-values.js';

/** A list of a notebook. The server's notebook finds more of a damaged one than is left in it, so only that one mends it. */
export function openIndexFile<Item>(path: string) {
  const file = createJsonFile<Item[]>({
    path,
    parse(value, isRescued) {
      if (isRescued || !Array.isArray(value)) throw new Error('Not a whole list');
      // Written by this library and by the notebook of the server.
      return value.filter(isRecord) as Item[];
    },
    empty: () => [],
    staysWhenLost: true,
  });

  /** Throws for a damaged one. */
  async function readWhole(): Promise<Item[]> {
    const { value, state } = await file.inspect();
    if (state === 'lost') throw new Error('It holds no list');
    return value;
  }

  return { readWhole, update: file.update };
}
