import { mkdir } from 'node:fs/promises';
import { extname, posix } from 'node:path';
import type { SourceFile } from '#base/archives/file-source.js';
import { resolveWithinRoot } from '#base/paths/containment.js';
import { groupBy } from '#shared/values/group-by.js';
import { copyOnce } from '../copy-pictures.js';

type StagingOptions = {
  files: readonly SourceFile[];
  /** What the files of the export were called, by their names in it. */
  realNames: ReadonlyMap<string, string>;
  folder: string;
};

/** Copies a picture into the profile, where the canvas finds it by its id. Answers whether it is there. */
export function createImageCopier({ files, realNames, folder }: StagingOptions) {
  const filesByStem = groupByStem(files);
  return async function copyImage(id: string): Promise<boolean> {
    const file = filesByStem.get(stemOf(id))?.find((candidate) => isFileOf(id, candidate));
    if (!file) return false;
    // Within a missing folder, no path is proven.
    await mkdir(folder, { recursive: true });
    const name = posix.basename(file.path);
    const target = resolveWithinRoot(folder, id + extname(realNames.get(name) ?? name));
    return target.ok && copyOnce(file, target.path);
  };
}

/** The files lie in the export's root, or in a folder of it. */
function groupByStem(files: readonly SourceFile[]): Map<string, SourceFile[]> {
  const depth = ({ path }: SourceFile) => path.split('/').length;
  return groupBy(
    files.toSorted((a, b) => depth(a) - depth(b)),
    ({ path }) => stemOf(posix.basename(path)),
  );
}

/** "file-4huz-notes.png" and "file_4huz" → "4huz" */
function stemOf(name: string): string {
  return /^(?:file[-_])?([a-z0-9]*)/i.exec(name)![1]!;
}

/** Messages and files do not agree on "file-" and "file_". */
function isFileOf(id: string, { path }: SourceFile): boolean {
  const unify = (name: string) => name.replace(/^file_/, 'file-');
  return unify(posix.basename(path)).startsWith(unify(id));
}
