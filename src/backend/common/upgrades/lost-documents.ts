import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { rm } from '#base/files/rename-and-remove.js';
import { wasSetAside } from '#base/files/set-aside.js';
import { toPortableFileName } from '#shared/texts/portable-file-name.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { parseRecord } from '../records/parse-record.js';

const INDEX_FILE = 'documents_index.json';

/**
 * Of a document that was added twice, earlier versions left the first text in the library, where the user could neither find nor
 * delete it. Where the list of documents was ever damaged, it may lack others, and all of them stay.
 */
export async function removeLostDocuments(basePath: string): Promise<void> {
  const folder = join(basePath, 'ingested-documents');
  const indexPath = join(folder, INDEX_FILE);
  const { documents, lastUpdated } = parseRecord((await readIfPresent(indexPath)) ?? '') ?? {};
  if (!Array.isArray(documents) || (await wasSetAside(indexPath))) return;
  // One that came with a backup lies under the name that every system allows.
  const listed = new Set(
    documents.map((document) => toPortableFileName(`${recordOf(document).safeFilename}.json`)),
  );
  for (const name of await readdir(folder)) {
    if (!name.endsWith('.json') || name === INDEX_FILE || listed.has(toPortableFileName(name))) continue;
    const path = join(folder, name);
    const file = parseRecord((await readIfPresent(path)) ?? '');
    const ingestedAt = textOf(recordOf(file?.metadata).ingestedAt);
    // One that is being added is listed in a moment.
    if (ingestedAt && ingestedAt < textOf(lastUpdated)) await rm(path);
  }
}
