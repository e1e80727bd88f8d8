import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { readFolderSync } from '#base/files/read-folder.js';

/** Where imports put pictures aside: beside the memories, with a folder for each service. */
export const PICTURES_FOLDER = 'imported-media';
/** All such places of a profile: those of posts lie with what else describes the user. */
export const PICTURES_FOLDERS = [PICTURES_FOLDER, `profile/${PICTURES_FOLDER}`];

const TEXT = /\.(?:html?|jsonl?|md|txt)$/i;
/** Programs that a project has installed. */
const PACKAGES = 'node_modules';
const ADDRESS = '/picture?';
/** An address has one question mark: a search that passed the next would go through a text of nothing but addresses each time. */
const NAME = /(?:converter|imports\/twitter)\/picture\?(?:[^"'\s()<>\\?]*?[&;])?name=([^"'&;\s()<>\\?]+)/g;
/** Up to the ending of the file's name: brackets may stand within it. */
const FILE_ADDRESS = /\/api\/fs\/raw\?(?:[^"'\s<>\\?]*?[&;])?filePath=([^"'&;\s<>\\?]+\.\w+)/g;
const OWN_BEGINNINGS = ['notebook_', 'imported_', 'writing-'];
const OWN_NAME = /(?:notebook_|imported_|writing-)[\w-]{1,250}\.\w+/g;

/**
 * The imported pictures that texts of the profile show by their address: who copies a passage of an imported chat into a page
 * takes its pictures along like this. Reads every text, so it is for workers.
 */
export function listShownPictures(folder: string): string[] {
  const names: string[] = [];
  // What cannot be read shows no pictures, either.
  for (const content of readTexts(folder, () => {})) names.push(...findNames(content));
  return names;
}

/**
 * The pictures among the profile's own files that any of its texts names, in whatever form. Throws where one cannot be read,
 * since that may name each of them.
 */
export function listNamedPictures(folder: string): string[] {
  const names = new Set<string>();
  const refuse = (error: unknown) => {
    if (!isMissing(error)) throw error;
  };
  for (const content of readTexts(folder, refuse)) {
    for (const name of findOwnPictures(content)) names.add(name);
  }
  return [...names];
}

/**
 * Which of these files of a project any text of the profile shows, by its address or as a node of a canvas. What lies in
 * their `source`, or aside of deleted projects, does not count. A text that cannot be read may show each of them.
 */
export function listShownFiles(
  folder: string,
  { projectId, source, paths }: { projectId: string; source: string; paths: readonly string[] },
): string[] {
  const shown = new Set<string>();
  const forms = paths.map((path) => [
    `filePath=${encodeURIComponent(path)}`,
    `${new URLSearchParams({ filePath: path })}`,
    JSON.stringify(path),
  ]);
  let isUnsure = false;
  const noteUnreadable = (error: unknown) => {
    isUnsure ||= !isMissing(error);
  };
  const aside = [source, join(folder, 'projects', '.recovery'), join(folder, 'memories', '.graph-recovery')];
  for (const content of readTexts(folder, noteUnreadable, aside)) {
    if (!content.includes(projectId)) continue;
    for (const [index, path] of paths.entries()) {
      if (forms[index]!.some((form) => content.includes(form))) shown.add(path);
    }
  }
  return isUnsure ? [...paths] : [...shown];
}

/** All pictures of the profile that a text shows: its own, those of its projects, and those of imports. */
export function findPictures(text: string): string[] {
  const content = Buffer.from(text);
  const files = Array.from(
    text.matchAll(FILE_ADDRESS),
    ([, path]) => new URLSearchParams(`path=${path}`).get('path')!.split('/').at(-1)!,
  );
  return [...findOwnPictures(content), ...files, ...findNames(content)];
}

/** By the names that pages and pieces of writing give to their pictures. */
export function findOwnPictures(content: Buffer): string[] {
  if (!OWN_BEGINNINGS.some((beginning) => content.includes(beginning))) return [];
  return content.toString().match(OWN_NAME) ?? [];
}

function* readTexts(
  folder: string,
  onUnreadable: (error: unknown) => void,
  leftOut: readonly string[] = [],
): Generator<Buffer> {
  const read = <Content>(task: () => Content) => {
    try {
      return task();
    } catch (error) {
      onUnreadable(error);
    }
  };
  for (const entry of read(() => readFolderSync(folder)) ?? []) {
    const path = join(folder, entry.name);
    if (entry.isDirectory() && entry.name !== PACKAGES && !leftOut.includes(path)) {
      yield* readTexts(path, onUnreadable, leftOut);
    }
    const content = entry.isFile() && TEXT.test(entry.name) && read(() => readFileSync(path));
    if (content) yield content;
  }
}

function findNames(content: Buffer): string[] {
  if (!content.includes(ADDRESS)) return [];
  return Array.from(content.toString().matchAll(NAME), ([, name]) =>
    new URLSearchParams(`name=${name}`).get('name')!.normalize(),
  );
}
