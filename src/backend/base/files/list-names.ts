import { readdir } from 'node:fs/promises';
import { isMissing } from './json-file.js';

/** What lies in a folder; nothing where there is none. */
export async function listNames(folder: string): Promise<string[]> {
  try {
    return await readdir(folder);
  } catch (error) {
    if (isMissing(error)) return [];
    throw error;
  }
}
