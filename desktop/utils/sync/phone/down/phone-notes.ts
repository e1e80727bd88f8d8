import { createWorkSlices } from '#base/processes/work-slices.js';
import type { NotebookManager } from '../../../knowledge/notebook/notebook-types.js';
import { toNoteBody } from '../note-text.js';
import { createPayloads, shortHash } from './payloads.js';

const MAX_MOBILENOTES_BYTES = 2 * 1024 * 1024;

type Options = {
  activeProfileId: string;
  notebookManager: Pick<NotebookManager, 'listPages' | 'getPage'>;
};

/** A note that goes to the phone in full, by the phone's own id. */
export type SentNote = {
  mobileNoteId: string;
  pageId: string;
  title: string;
  body: string;
  /** There are two where a note was edited here and on the phone at the same time. */
  isOnlyPage: boolean;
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
  const notes: SentNote[] = [];
  const pages: { id: string; title: string; updatedAt: string; hash: string }[] = [];
  const slices = createWorkSlices();
  for (const { id, title, createdAt, updatedAt, mobileNoteId } of fromPhones) {
    if (slices.isOver()) await slices.next();
    const content = (await notebookManager.getPage(activeProfileId, id))?.content ?? '';
    // The journal is the assistant's, and is stored as it came.
    const body = mobileNoteId ? toNoteBody(content) : content;
    pages.push({ id, title, updatedAt: updatedAt || createdAt, hash: shortHash(`${title}\n${body}`) });
    if (!wanted.includes(id)) continue;
    payloads.add(id, { id, title, body, createdAt, updatedAt, mobileNoteId });
    if (!mobileNoteId || !(id in payloads.bootstrap)) continue;
    const isOnlyPage = fromPhones.filter((page) => page.mobileNoteId === mobileNoteId).length === 1;
    notes.push({ mobileNoteId, pageId: id, title, body, isOnlyPage });
  }
  const data = { pages, bootstrap: payloads.bootstrap };
  return pages.length > 0 ? { data, count: pages.length, notes } : null;
}
