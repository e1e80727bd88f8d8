import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { rm } from '#base/files/rename-and-remove.js';
import { toPortableFileName } from '#shared/texts/portable-file-name.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { parseRecord } from '../records/parse-record.js';

const INDEX_FILE = 'documents_index.json';

/**
 * When a document is added again, its earlier file stays in the library, where the user can neither find nor delete it. Any
 * other text that the list lacks may be the only one: a sync service puts the list of one computer in the place of another's.
 */
export async function removeLostCopies(basePath: string): Promise<void> {
  const folder = join(basePath, 'ingested-documents');
  const { documents } = parseRecord((await readIfPresent(join(folder, INDEX_FILE))) ?? '') ?? {};
  if (!Array.isArray(documents)) return;
  const names = (await readdir(folder)).filter((name) => name.endsWith('.json') && name !== INDEX_FILE);
  // One that came with a backup lies under the name that every system allows.
  const files = new Map(names.map((name) => [toPortableFileName(name), join(folder, name)]));
  const listed = documents.map(recordOf).map(({ safeFilename, sourceName }) => {
    const fileName = toPortableFileName(`${safeFilename}.json`);
    return { fileName, sourceName, path: files.get(fileName) };
  });
  for (const { fileName } of listed) files.delete(fileName);
  for (const path of files.values()) {
    const copy = await readDocument(path);
    for (const namesake of listed.filter(({ sourceName }) => sourceName === copy.sourceName)) {
      const document = namesake.path && (await readDocument(namesake.path));
      // One that is just being added is the newer one, and listed in a moment.
      if (!document || document.text !== copy.text || document.ingestedAt <= copy.ingestedAt) continue;
      await rm(path);
      break;
    }
  }
}

async function readDocument(path: string) {
  const { metadata, content } = parseRecord((await readIfPresent(path)) ?? '') ?? {};
  const { sourceName, ingestedAt } = recordOf(metadata);
  return { sourceName, ingestedAt: textOf(ingestedAt), text: recordOf(content).fullText };
}
