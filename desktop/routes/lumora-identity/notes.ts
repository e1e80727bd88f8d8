/*
 * Lets a user take a note out of a profile, put it back or reword it, and drops notes from the
 * files when their copies in memory are deleted. Forget and correct find a note by its words and
 * time through readNamedNote; they and bring-back write through changeNotes, which picks the
 * asides or one genus of the self notes. Each route changes the file first and the copies in
 * memory afterwards, so a refusal over the file leaves the copies untouched. Forget answers with
 * the genus, note, place and memory ids that bring-back takes to undo it.
 */
import { dirname } from 'node:path';
import { Router } from 'express';
import { filterInSlices } from '#base/processes/work-slices.js';
import type { ForgottenNote } from '#shared/lumora/lumora-identity.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { changeArchive } from '../../memory/archived-purge.js';
import { restoreArchived } from '../../memory/restore-archived.js';
import type { ConversationStore } from '../../utils/assistant/lumora-conversations/conversation-store.js';
import { forgetNotedIn } from '../../utils/assistant/lumora-identity/forget-noted-in.js';
import {
  filterNotes,
  notesOf,
  openAsides,
  openSelfNotes,
  type SelfNote,
  textOfAside,
  withNotes,
} from '../../utils/assistant/lumora-identity/identity-notes.js';
import { archiveTags } from '../../utils/jobs/dream-cycle/quality/archive-memories.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { ProfileFinder } from './identity-requests.js';

type NoteServices = {
  findProfile: ProfileFinder;
  memoryManager: MemoryManager;
  lumoraConversations: ConversationStore;
};

/** The memory types under which searches find notes and margin notes. */
const COPY_TYPES = new Set(['self_note', 'reflection']);

/** The user has the last word on what models have noted: a note goes out of the active profile, and can come back. */
export function createNoteRoutes({ findProfile, memoryManager, lumoraConversations }: NoteServices) {
  const router = Router();

  // Models are told of notes from these files, whatever searches find.
  memoryManager.onDeleted(async ({ ended, lost = [] }) => {
    if (ended) await forgetNotedIn(ended, { memoryManager, lumoraConversations });
    // Edges are trimmed here and again in dropNotes, so stray whitespace does not keep a note in
    // the files. A lost memory of another type is passed over even if its words equal those of a
    // note.
    const texts = new Set(
      lost.filter(({ type }) => COPY_TYPES.has(type)).map(({ content }) => content.trim()),
    );
    // No request names a profile here, so its root is taken as the folder above the base memory
    // path. Without texts neither notes file is opened.
    if (texts.size > 0) await dropNotes(dirname(memoryManager.baseMemoryPath), texts);
  });

  router.post('/identity/notes/forget', async (req, res) => {
    const { profileRoot } = findProfile(req);
    const { genus, content, isWanted } = readNamedNote(req.body);
    const forgotten = await takeOut(profileRoot, genus, isWanted);
    const memoryIds = await findCopies(content);
    // The copies are tagged rather than removed, which is why restoreArchived can later work on
    // the same ids.
    await changeArchive(() =>
      memoryManager.addTagsBatch(memoryIds.flatMap((id) => archiveTags(id, 'deleted'))),
    );
    res.json({ genus, ...forgotten, memoryIds } satisfies ForgottenNote);
  });

  router.post('/identity/notes/bring-back', async (req, res) => {
    const { profileRoot } = findProfile(req);
    const { genus, note, place, memoryIds } = recordOf(req.body);
    if (!isRecord(note)) throw new Refusal(400, 'note is required');
    // A missing or non-numeric place becomes 0 and puts the note first, while toSpliced clamps one
    // beyond the end: place 9 in a list of 4 appends. An empty genus becomes null and means the
    // asides, as in the answer of forget.
    await changeNotes(profileRoot, textOf(genus) || null, (notes) =>
      notes.toSpliced(Number(place) || 0, 0, note),
    );
    await changeArchive(() => restoreArchived(memoryManager, listOf(memoryIds)));
    res.json({ success: true });
  });

  /** What is true of the note stays; searches find the new words. */
  router.post('/identity/notes/correct', async (req, res) => {
    const { profileRoot } = findProfile(req);
    const { genus, content, isWanted } = readNamedNote(req.body);
    const corrected = textOf(recordOf(req.body).newContent).trim();
    if (!corrected) throw new Refusal(400, 'newContent is required');
    await changeNotes(profileRoot, genus, (notes) => {
      const place = notes.findIndex(isWanted);
      if (place < 0) throw new Refusal(404, 'This note is gone already');
      const note = notes[place]!;
      // The spread keeps the note's time and other fields. An aside has its words under another
      // key, and writing to the wrong one would leave the old words standing.
      return notes.with(place, { ...note, [note.aside ? 'aside' : 'content']: corrected });
    });
    // The search goes by the old words: the file already has the new ones, but the copies do not
    // yet.
    for (const id of await findCopies(content)) {
      // The copy keeps its own time, so a correction does not make an old note look new.
      const timestamp = (await memoryManager.getMemory(id))?.timestamp ?? new Date().toISOString();
      await memoryManager.replaceMemory(id, { content: corrected, timestamp });
    }
    res.json({ success: true });
  });

  async function findCopies(content: string): Promise<string[]> {
    // Several memories with the same words all count as copies. Only the given text is trimmed,
    // not the stored one.
    const copies = await filterInSlices(
      await memoryManager.getMemories(),
      (entry) => COPY_TYPES.has(entry.type) && entry.content === content.trim(),
      { pauseMs: 0 },
    );
    return copies.map(({ id }) => id);
  }

  return router;
}

/** Notes have no id: their words and their time name them. */
function readNamedNote(body: unknown) {
  const { type, genus, content, timestamp } = recordOf(body);
  return {
    genus: type === 'aside' ? null : textOf(genus),
    content: textOf(content),
    // A note without a time matches only an explicit null, so the caller has to send null rather
    // than leave the timestamp out.
    isWanted: (note: JsonRecord) =>
      textOfAside(note) === content && (textOf(note.timestamp) || null) === timestamp,
  };
}

/**
 * The change can only return the remaining list, so the removed note gets out through `taken`. A
 * miss throws, hence `taken` has its entry once changeNotes resolves. Of [a, b, c], taking b
 * leaves [a, c] and place 1, where bring-back can insert it again.
 */
async function takeOut(profileRoot: string, genus: string | null, isWanted: (note: JsonRecord) => boolean) {
  const taken: Pick<ForgottenNote, 'note' | 'place'>[] = [];
  await changeNotes(profileRoot, genus, (notes) => {
    const place = notes.findIndex(isWanted);
    if (place < 0) throw new Refusal(404, 'This note is gone already');
    taken.push({ note: notes[place]!, place });
    return notes.toSpliced(place, 1);
  });
  return taken[0]!;
}

/**
 * Goes by words alone, without the time, and removes each match rather than the first. Finding
 * none is no error, unlike in takeOut.
 */
async function dropNotes(profileRoot: string, texts: ReadonlySet<string>): Promise<void> {
  const isKept = (note: unknown) => !texts.has(textOfAside(recordOf(note)).trim());
  await openAsides(profileRoot).update((asides) => asides.filter(isKept));
  await openSelfNotes(profileRoot).update((selfNotes) => filterNotes(selfNotes, isKept));
}

/** Those of one genus, or without one those that stand in margins. */
async function changeNotes(
  profileRoot: string,
  genus: string | null,
  change: (notes: JsonRecord[]) => JsonRecord[],
): Promise<void> {
  if (genus === null) {
    await openAsides(profileRoot).update((asides) => change(asides.filter(isRecord)));
    return;
  }
  await openSelfNotes(profileRoot).update((selfNotes) =>
    // Whatever came out of this file, or is put back into it, has a text.
    withNotes(selfNotes, genus, change(notesOf(selfNotes, genus)) as SelfNote[]),
  );
}
