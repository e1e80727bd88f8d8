import type { FileSource, SourceFile } from '#base/archives/file-source.js';
import { readJsonItems } from '#base/files/read-json-items.js';

/** The files of an export that an importer reads. A single one may have any name: uploads have names of their own. */
export function pickFiles({ kind, files }: FileSource, wanted: RegExp): SourceFile[] {
  return kind === 'file' ? files : files.filter(({ path }) => wanted.test(path));
}

/** Enough of a file to see what it holds. */
export async function readStart(file: SourceFile): Promise<string> {
  for await (const chunk of await file.open()) return String(chunk).trimStart();
  return '';
}

/** The entries of each file's list, one after the other. A file may also hold a single object. */
export async function* readEntries(files: readonly SourceFile[]): AsyncGenerator<unknown> {
  for (const file of files) {
    const members: [string, unknown][] = [];
    for await (const { key, value } of readJsonItems(await file.open())) {
      if (key === undefined) yield value;
      else members.push([key, value]);
    }
    if (members.length > 0) yield Object.fromEntries(members);
  }
}

export async function countEntries(files: readonly SourceFile[]): Promise<number> {
  let count = 0;
  for await (const _ of readEntries(files)) count += 1;
  return count;
}
