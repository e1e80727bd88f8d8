import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type FolderEntry, readFolder } from '#base/files/read-folder.js';
import { decodeAs } from '#base/text/decode-text.js';
import { findEncoding } from '#base/text/find-encoding.js';
import { PICTURE_NAME } from '#shared/values/picture-type.js';

/** The settings of note programs lie in the folder as well. */
export const ATTACHED =
  /\.(?:csv|docx?|epub|m4a|mov|mp[34]|od[pst]|ogg|pdf|pptx?|rtf|txt|wav|webm|xlsx?|zip)$/i;

const LABELS: Record<string, string> = {
  'utf-8': 'utf8',
  'utf-16le': 'utf16-le',
  'utf-16be': 'utf16-be',
};

/** Hidden are the notes that were deleted, the manuals of a program's extensions, and what macOS writes beside each file. */
async function readShownFolder(path: string): Promise<FolderEntry[]> {
  return (await readFolder(path)).filter(({ name }) => !name.startsWith('.'));
}

/** All Markdown files below a folder. Links are passed over. */
export async function walkMarkdownFiles(root: string, isAborted = () => false): Promise<string[]> {
  const files: string[] = [];
  for (const entry of await readShownFolder(root)) {
    if (isAborted()) break;
    const path = join(root, entry.name);
    if (entry.isDirectory()) files.push(...(await walkMarkdownFiles(path, isAborted)));
    else if (entry.isFile() && /\.md$/i.test(entry.name)) files.push(path);
  }
  return files;
}

/**
 * The paths of all pictures below a folder by their names in small letters, since the notes of a vault name no more, and the
 * names of what else is attached to notes.
 */
export async function findAttached(
  root: string,
): Promise<{ pictures: Map<string, string>; others: string[] }> {
  const pictures = new Map<string, string>();
  const others: string[] = [];
  await list(root);
  return { pictures, others };

  async function list(folder: string): Promise<void> {
    for (const entry of await readShownFolder(folder)) {
      const path = join(folder, entry.name);
      if (entry.isDirectory()) await list(path);
      else if (entry.isFile() && PICTURE_NAME.test(entry.name)) {
        pictures.set(entry.name.normalize('NFC').toLowerCase(), path);
      } else if (entry.isFile() && ATTACHED.test(entry.name)) others.push(entry.name);
    }
  }
}

/** The text of a file with line feeds only, and the encoding that it was saved in. */
export async function readMarkdownSafe(path: string): Promise<{ text: string; encoding: string }> {
  const bytes = await readFile(path);
  const encoding = findEncoding(bytes) ?? 'utf-8';
  const decoded = decodeAs(bytes, encoding);
  const text = decoded.replace(/^\uFEFF/, '');
  const hasMark = encoding === 'utf-8' && text !== decoded;
  return {
    text: text.replace(/\r\n?/g, '\n'),
    encoding: hasMark ? 'utf8-bom' : (LABELS[encoding] ?? encoding),
  };
}
