import { posix } from 'node:path';
import { readSourceFile, type SourceFile } from '#base/archives/file-source.js';
import { addToGroup } from '#shared/values/group-by.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

/** They list the uploads of years, in short lines. */
const MAX_LIST_BYTES = 256 * 2 ** 20;

/** What each stored file was called. Newer exports name pictures and sounds "….dat". */
export async function readRealNames(files: readonly SourceFile[]): Promise<Map<string, string>> {
  const names = recordOf(await readList(files, 'conversation_asset_file_names.json'));
  return new Map(Object.entries(names).map(([name, realName]) => [name, textOf(realName)]));
}

/** The ids of the pictures that the service drew, by the answer that showed them. Newer exports name them only here. */
export async function readDrawnImages(files: readonly SourceFile[]): Promise<Map<string, string[]>> {
  const images = new Map<string, string[]>();
  for (const entry of listOf(await readList(files, 'library_files.json')).map(recordOf)) {
    const [id, messageId] = [textOf(entry.file_id), textOf(entry.origination_message_id)];
    if (entry.library_file_category === 'generated' && id && messageId) addToGroup(images, messageId, id);
  }
  return images;
}

async function readList(files: readonly SourceFile[], name: string): Promise<unknown> {
  const file = files.find(({ path }) => posix.basename(path) === name);
  if (!file) return undefined;
  try {
    return JSON.parse((await readSourceFile(file, MAX_LIST_BYTES)).toString());
  } catch {
    // Without it pictures lack their endings; the conversations are complete.
    return undefined;
  }
}
