import { resolve } from 'node:path';
import { readIfPresent } from '../../../../../src/backend/base/files/json-file.js';
import { fileQueue } from '../../../../../src/backend/base/files/work-queue.js';
import { writeFileAtomic } from '../../../../../src/backend/base/files/write-atomic.js';
import { isRecord, type JsonRecord } from '../../../../../src/shared/unknown-values.js';

// The writing screens keep each text in a file of its own, with fields that only they know.

/** Null when there is none. Throws when it cannot be read. */
export async function readDocument(path: string): Promise<JsonRecord | null> {
  const text = await readIfPresent(path);
  if (text === null) return null;
  const document: unknown = JSON.parse(text);
  if (!isRecord(document)) throw new Error('The file holds no document');
  return document;
}

/** Writes what `change` answers in place of the document. When it throws, the file stays as it is. */
export function changeDocument(
  path: string,
  change: (document: JsonRecord | null) => JsonRecord,
): Promise<void> {
  return fileQueue.run(resolve(path), async () => {
    const changed = change(await readDocument(path));
    await writeFileAtomic(path, JSON.stringify(changed, null, 2));
  });
}
