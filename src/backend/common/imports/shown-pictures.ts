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
const NAME = /(?:converter|imports\/twitter)\/picture\?[^"'\s()<>\\]*?\bname=([^"'&\s()<>\\]+)/g;
const OWN_BEGINNINGS = ['notebook_', 'imported_', 'writing-'];
const OWN_NAME = /(?:notebook_|imported_|writing-)[\w-]+\.\w+/g;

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

/** All pictures of the profile that a text shows: its own, and those of imports. */
export function findPictures(text: string): string[] {
  const content = Buffer.from(text);
  return [...findOwnPictures(content), ...findNames(content)];
}

/** By the names that pages and pieces of writing give to their pictures. */
export function findOwnPictures(content: Buffer): string[] {
  if (!OWN_BEGINNINGS.some((beginning) => content.includes(beginning))) return [];
  return content.toString().match(OWN_NAME) ?? [];
}

function* readTexts(folder: string, onUnreadable: (error: unknown) => void): Generator<Buffer> {
  const read = <Content>(task: () => Content) => {
    try {
      return task();
    } catch (error) {
      onUnreadable(error);
    }
  };
  for (const entry of read(() => readFolderSync(folder)) ?? []) {
    const path = join(folder, entry.name);
    if (entry.isDirectory() && entry.name !== PACKAGES) yield* readTexts(path, onUnreadable);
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
