/*
 * Lists the stored texts, leaves out the ids that the caller still knows, and makes a page record
 * of each remaining text that holds any words. With no index entry to go by, the title comes from
 * the text itself and both dates from the file's modification time. The folder record is returned
 * only along with at least one page, so that no empty folder appears.
 */
import { stat } from 'node:fs/promises';
import { listNames } from '#base/files/list-names.js';
import { mapInGroups } from '#base/files/map-in-groups.js';
import type { NotebookDomain, NotebookPageMeta } from '#shared/notebook/notebook.js';
import { cutText } from '#shared/texts/cut-text.js';
import type { NotebookFiles } from './notebook-files.js';
import { breadcrumbOf } from './notebook-records.js';
import { toPlainLine } from './plain-line.js';

const FOLDER = 'Recovered pages';
const EXTENSION = '.html';
const MAX_TITLE_LENGTH = 60;
const GROUP_SIZE = 16;

/** Once the list of pages was damaged: the texts that it no longer names, as pages in a folder of their own. */
export async function findLostPages(
  files: NotebookFiles,
  profileId: string,
  known: ReadonlyMap<string, unknown>,
): Promise<{ pages: NotebookPageMeta[]; domains: NotebookDomain[] }> {
  const names = await listNames(files.locate('content'));
  // Other files give an empty array, which `flatMap` drops: "a1.html" becomes "a1", "a1.tmp"
  // nothing.
  const ids = names.flatMap((name) => (name.endsWith(EXTENSION) ? name.slice(0, -EXTENSION.length) : []));
  const pages: NotebookPageMeta[] = [];
  await mapInGroups(
    ids.filter((id) => !known.has(id)),
    GROUP_SIZE,
    async (id) => {
      const text = toPlainLine(await files.readText(id));
      // Without words there would be nothing to make a title of.
      if (!text) return;
      const time = (await stat(files.locateText(id))).mtime.toISOString();
      const title = cutText(text, MAX_TITLE_LENGTH);
      const breadcrumb = breadcrumbOf(profileId, { domain: FOLDER });
      pages.push({ id, title, breadcrumb, createdAt: time, updatedAt: time });
    },
  );
  if (pages.length === 0) return { pages, domains: [] };
  // Some of them may have lain in a private folder.
  const folder = { id: 'recovered-pages', name: FOLDER, profileId, subdomains: [], isPrivate: true };
  return { pages, domains: [folder] };
}
