import { readdir } from 'node:fs/promises';
import { isMissing } from './json-file.js';
import { isMacNote } from './read-folder.js';

/** What lies in a folder; nothing where there is none. */
export async function listNames(folder: string): Promise<string[]> {
  try {
    return (await readdir(folder)).filter((name) => !isMacNote(name));
  } catch (error) {
    if (isMissing(error)) return [];
    throw error;
  }
}
