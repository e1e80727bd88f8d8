import { posix } from 'node:path';
import type { FileSource, SourceFile } from '#base/archives/file-source.js';
import { readCards } from './read-cards.js';

/**
 * The record of activities in an export, or in a folder of it. Its name depends on the user's language, and so do those
 * of the folders around it; files that were attached to prompts lie beside it.
 */
export async function findActivityPage({ kind, files }: FileSource): Promise<SourceFile | undefined> {
  if (kind === 'file') return files[0];
  const pages = files.filter(({ path }) => /\.(html?|json)$/i.test(path));
  const inGeminiFolder = pages.filter(({ path }) => /gemini/i.test(posix.basename(posix.dirname(path))));
  const atTop = pages.filter(({ path }) => !path.includes('/'));
  const candidates = [...inGeminiFolder, ...atTop];
  for (const page of candidates) if (await hasCards(page)) return page;
  // A record without any activity.
  return candidates.find(({ path }) => /(^|\/)MyActivity\.(html?|json)$/i.test(path));
}

async function hasCards(file: SourceFile): Promise<boolean> {
  try {
    for await (const _ of readCards(file)) return true;
  } catch {
    // Not even JSON, although its name says so.
  }
  return false;
}
