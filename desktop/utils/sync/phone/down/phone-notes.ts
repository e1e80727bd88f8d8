import { createWorkSlices } from '#base/processes/work-slices.js';
import type { NotebookPageMeta } from '#shared/notebook/notebook.js';
import type { NotebookManager } from '../../../knowledge/notebook/notebook-types.js';
import { idOnDesktop } from '../applied-records.js';
import { toNoteBody } from '../note-text.js';
import { createPayloads, shortHash } from './payloads.js';

const MAX_MOBILENOTES_BYTES = 2 * 1024 * 1024;

const SOURCE_START = 'mobile-sync:';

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
  deviceId: string,
  wanted: readonly string[],
) {
  const stored = await notebookManager.listPages(activeProfileId);
  const fromPhones = stored
    .filter(({ source }) => source?.startsWith(SOURCE_START))
    .sort((a, b) => (a.createdAt === b.createdAt ? 0 : a.createdAt < b.createdAt ? -1 : 1));
  const noteIds = nameNotes(fromPhones, deviceId);
  const payloads = createPayloads(MAX_MOBILENOTES_BYTES);
  const notes: SentNote[] = [];
  const pages: { id: string; title: string; updatedAt: string; hash: string }[] = [];
  const slices = createWorkSlices();
  for (const { id, title, createdAt, updatedAt } of fromPhones) {
    if (slices.isOver()) await slices.next();
    const content = (await notebookManager.getPage(activeProfileId, id))?.content ?? '';
    const mobileNoteId = noteIds.get(id);
    // The journal is the assistant's, and is stored as it came.
    const body = mobileNoteId ? toNoteBody(content) : content;
    pages.push({ id, title, updatedAt: updatedAt || createdAt, hash: shortHash(`${title}\n${body}`) });
    if (!wanted.includes(id)) continue;
    payloads.add(id, { id, title, body, createdAt, updatedAt, mobileNoteId });
    if (!mobileNoteId || !(id in payloads.bootstrap)) continue;
    const isOnlyPage = [...noteIds.values()].filter((noteId) => noteId === mobileNoteId).length === 1;
    notes.push({ mobileNoteId, pageId: id, title, body, isOnlyPage });
  }
  const data = { pages, bootstrap: payloads.bootstrap };
  return pages.length > 0 ? { data, count: pages.length, notes } : null;
}

/**
 * By the ids of their pages. Where two phones call different notes the same, each one gets its own by that name, or it would
 * put the other's in its place.
 */
function nameNotes(pages: readonly NotebookPageMeta[], deviceId: string): Map<string, string> {
  const sources = new Map<string, string>();
  const notes = pages.flatMap(({ id, mobileNoteId, source }) =>
    mobileNoteId && source ? [{ id, mobileNoteId, source }] : [],
  );
  for (const { mobileNoteId, source } of notes) {
    const isOwn = source === `${SOURCE_START}${deviceId}`;
    if (isOwn || !sources.has(mobileNoteId)) sources.set(mobileNoteId, source);
  }
  return new Map(
    notes.map(({ id, mobileNoteId, source }) => {
      const isNamesake = sources.get(mobileNoteId) !== source;
      return [id, isNamesake ? idOnDesktop(mobileNoteId, source.slice(SOURCE_START.length)) : mobileNoteId];
    }),
  );
}
