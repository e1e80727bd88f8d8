import { readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { readFolderSync } from '#base/files/read-folder.js';
import { decodeAddress } from '#shared/texts/decode-address.js';
import { addToGroup } from '#shared/values/group-by.js';

export type StoredPicture = {
  path: string;
  /** Where only texts that name this project can show it. */
  projectId?: string;
  /** Of an import, which its memories may know by other names than that of the file. */
  isImported?: boolean;
};

/** They name what is gone; the last one is of earlier versions. */
const LISTS_OF_GONE = ['deleted-imports.json', 'unused-pictures.json', 'left-pictures.json'];

/** Also of a damaged one that lies aside: somebody may mend it. */
const TEXT = /\.(?:html?|jsonl?|md|txt)(?!\w)/i;
/** Programs that a project has installed. */
const PACKAGES = 'node_modules';
/** Of a longer text, one piece after the other: the end of each stands in the next one as well. */
const PIECE_BYTES = 2 ** 24;
const OVERLAP_BYTES = 1000;
/** The 255 bytes that a disk takes, in an address: "%E6%BD%AE" is one letter. */
const LONGEST_NAME = 3 * 255;
const SEPARATORS = '\\s"\'`<>()[\\]{}\\\\/|,;:&=?+*#';
/**
 * Addresses, paths and lists write the name of a file in many ways, and each has its last word right before the ending. The
 * ending is looked for first, as there are few of them.
 */
const FILE_NAME = new RegExp(
  `\\.(?:avif|bmp|gif|hei[cf]|jpe?g|png|svg|tiff?|webp)(?!\\w)(?<=([^${SEPARATORS}]{0,${LONGEST_NAME}}))`,
  'gi',
);
const LAST_WORD = new RegExp(`[^${SEPARATORS}]*$`);
/** ChatGPT's pictures go by ids without an ending, and the files of a post begin with the post's. */
const ID = /(?:"id": ?"(?:[a-z][\w+.-]*:\/\/)?|[?&;]name=|"tweet_id:)([^"'&;\s<>\\]+)/gi;

/**
 * Those of the pictures that a text in the folder names, in whatever form. Reads every text, so it is for workers. Throws where
 * one cannot be read, since that may name each of them.
 */
export function findNamedPictures<Picture extends StoredPicture>(
  folder: string,
  pictures: readonly Picture[],
  leftOut: readonly string[] = [],
): Set<Picture> {
  const named = new Set<Picture>();
  const byMark = new Map<string, Picture[]>();
  for (const picture of pictures) {
    for (const mark of listMarks(picture)) addToGroup(byMark, mark, picture);
  }
  for (const path of listFilesWithin(folder, leftOut)) {
    if (named.size === pictures.length) break;
    if (!TEXT.test(path) || LISTS_OF_GONE.includes(basename(path))) continue;
    const content = unlessMissing(() => readFileSync(path));
    if (!content) continue;
    for (const mark of findMarks(content, byMark)) {
      for (const picture of byMark.get(mark)!) {
        const { projectId } = picture;
        if (!named.has(picture) && (!projectId || content.includes(projectId))) named.add(picture);
      }
    }
  }
  return named;
}

/** Links are not followed. */
export function* listFilesWithin(folder: string, leftOut: readonly string[] = []): Generator<string> {
  for (const entry of unlessMissing(() => readFolderSync(folder)) ?? []) {
    const path = join(folder, entry.name);
    if (entry.isFile()) yield path;
    if (entry.isDirectory() && entry.name !== PACKAGES && !leftOut.includes(path)) {
      yield* listFilesWithin(path, leftOut);
    }
  }
}

function listMarks({ path, isImported }: StoredPicture): string[] {
  const name = basename(path);
  if (!isImported) return [toMark(name)];
  const stem = name.replace(/\.[^.]*$/, '');
  const [postId = stem] = /^\d+(?=-)/.exec(name) ?? [];
  return [...new Set([toMark(name), unify(stem), unify(postId)])];
}

/** Those of the marks that stand in a text. */
function findMarks(content: Buffer, marks: Pick<ReadonlyMap<string, unknown>, 'has'>): Set<string> {
  const found = new Set<string>();
  for (let start = 0; start < content.length; start += PIECE_BYTES) {
    const text = content.toString('utf8', start, start + PIECE_BYTES + OVERLAP_BYTES);
    for (const [, name] of text.matchAll(FILE_NAME)) if (marks.has(toMark(name!))) found.add(toMark(name!));
    for (const [, id] of text.matchAll(ID)) if (marks.has(unify(id!))) found.add(unify(id!));
  }
  return found;
}

const toMark = (name: string) => LAST_WORD.exec(unify(name))![0];

/** A file may itself be called "my%20boat.png", so that an address has "my%2520boat.png". */
function unify(name: string): string {
  const plain = decodeAddress(name);
  return plain === name ? name.normalize().toLowerCase() : unify(plain);
}

/** What has gone since its folder was listed names nothing. */
function unlessMissing<Content>(read: () => Content): Content | undefined {
  try {
    return read();
  } catch (error) {
    if (isMissing(error)) return undefined;
    throw error;
  }
}
