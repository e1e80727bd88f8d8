/*
 * Knows where the notebook's two lists and the texts of its pages lie below the active data
 * folder. The two ways to a list differ on failure: `loadIndex` logs it and answers an empty list,
 * while `changeIndex` lets it reach the caller. An empty answer is therefore no proof that a list
 * is empty.
 */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { validateLegacyPathId } from '#base/paths/path-policy.js';
import type { NotebookDomain, NotebookPageMeta } from '#shared/notebook/notebook.js';
import { activeDataFolder } from '../projects-index.js';
import { openIndexFile } from './index-file.js';

const INDEXES = {
  pages: 'pages.json',
  domains: 'domains.json',
};

type Records = { pages: NotebookPageMeta; domains: NotebookDomain };

/** Of a damaged list nothing is shown; the file stays as it is. */
export async function loadIndex<Name extends keyof Records>(name: Name): Promise<Records[Name][]> {
  try {
    return await openIndex(name).readWhole();
  } catch (error) {
    console.error(`[NotebookManager] Error loading ${name} index:`, error);
    return [];
  }
}

export async function changeIndex<Name extends keyof Records>(
  name: Name,
  change: (records: Records[Name][]) => Records[Name][],
): Promise<void> {
  // Being recursive, this makes `notebooks` and `content` on the way and accepts folders that
  // exist.
  await mkdir(join(notebooksFolder(), 'content', 'images'), { recursive: true });
  await openIndex(name).update(change);
}

/**
 * Opened anew for each call, so the path follows the data folder that is active then.
 */
function openIndex<Name extends keyof Records>(name: Name) {
  return openIndexFile<Records[Name]>(join(notebooksFolder(), INDEXES[name]));
}

/** Where the text of a page lies; throws for an id that could lead elsewhere. */
export function findBody(pageId: string): string {
  return locateBody(notebooksFolder(), pageId);
}

function locateBody(notebooksPath: string, pageId: string): string {
  // Checked before it is joined: '../secret' would otherwise climb out of `content`.
  const id = validateLegacyPathId(pageId);
  if (!id.ok) throw new Error(`Invalid notebook page id "${pageId}": ${id.error.message}`);
  return join(notebooksPath, 'content', `${id.value}.html`);
}

function notebooksFolder(): string {
  return join(activeDataFolder(), 'notebooks');
}
