import { createWorkSlices } from '../../../../../src/backend/base/processes/work-slices.js';
import type { NotebookManager } from '../../../knowledge/notebook/notebook-types.js';
import { createPayloads, shortHash } from './payloads.js';

const MAX_MOBILENOTES_BYTES = 2 * 1024 * 1024;

type Options = {
  activeProfileId: string;
  notebookManager: Pick<NotebookManager, 'listPages' | 'getPage'>;
};

/** The pages that came from a phone. The desktop's own notebook never leaves it. */
export async function collectPhoneNotes(
  { activeProfileId, notebookManager }: Options,
  wanted: readonly string[],
) {
  const stored = await notebookManager.listPages(activeProfileId);
  const fromPhones = stored
    .filter(({ source }) => source?.startsWith('mobile-sync:'))
    .sort((a, b) => (a.createdAt === b.createdAt ? 0 : a.createdAt < b.createdAt ? -1 : 1));
  const payloads = createPayloads(MAX_MOBILENOTES_BYTES);
  const pages: { id: string; title: string; updatedAt: string; hash: string }[] = [];
  const slices = createWorkSlices();
  for (const { id, title, createdAt, updatedAt, mobileNoteId } of fromPhones) {
    if (slices.isOver()) await slices.next();
    const body = (await notebookManager.getPage(activeProfileId, id))?.content ?? '';
    pages.push({ id, title, updatedAt: updatedAt || createdAt, hash: shortHash(`${title}\n${body}`) });
    if (wanted.includes(id)) payloads.add(id, { id, title, body, createdAt, updatedAt, mobileNoteId });
  }
  return pages.length > 0 ? { data: { pages, bootstrap: payloads.bootstrap }, count: pages.length } : null;
}
