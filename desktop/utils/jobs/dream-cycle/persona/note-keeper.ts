import { LUMORA } from '#shared/lumora/lumora-identity.js';
import { toPastTime } from '#shared/values/recorded-times.js';
import { listOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { archiveOverflowNotes } from '../../../assistant/lumora-identity/archive-notes.js';
import { refuseForgotten } from '../../../assistant/lumora-identity/forget-noted-in.js';
import {
  notesOf,
  openSelfNotes,
  type SelfNote,
  type SelfNotes,
  withNotes,
} from '../../../assistant/lumora-identity/identity-notes.js';
import { askUserToKeepNote, readLastAskedMs } from '../../../assistant/lumora-identity/waiting-notes.js';
import type { DreamRun } from '../dream-run.js';
import { pickShared } from './pick-shared.js';

export type NoteKeeper = ReturnType<typeof createNoteKeeper>;

/** The notes of the model families and of Lumora, to which others may add while a model thinks. */
export function createNoteKeeper(
  { memories, log }: DreamRun,
  profileRoot: string,
  memoryManager: Pick<MemoryManager, 'addMemory' | 'wasEnded'>,
) {
  const file = openSelfNotes(profileRoot);
  const archived = memories.filter(({ type }) => type === 'self_note').map(({ content }) => content);
  const archive = { memoryManager, knownContents: new Set(archived), log };

  /** What other texts about her may be made of. */
  const readNotes = async (genus: string) => pickShared(profileRoot, await readAllNotes(genus));

  async function readAllNotes(genus: string): Promise<SelfNote[]> {
    return notesOf(migrateSelfNotes(await file.read()), genus);
  }

  /** At once: the note has cost a call to a model, and the run may end at any moment. */
  async function addNote(genus: string, note: SelfNote): Promise<void> {
    await refuseForgotten(memoryManager, { madeFrom: note.madeFrom });
    await file.update(async (stored) => {
      const selfNotes = migrateSelfNotes(stored);
      const notes = [note, ...notesOf(selfNotes, genus)];
      return withNotes(selfNotes, genus, await archiveOverflowNotes(notes, genus, archive));
    });
  }

  /** When it last wrote one, also if the user has yet to approve it; 0 when it never did. */
  async function readLastTime(genus: string): Promise<number> {
    // A note of a time to come, left by a clock that was wrong, would hold back all others until then.
    const times = (await readAllNotes(genus)).map(({ timestamp }) => toPastTime(timestamp) ?? 0);
    return Math.max(await readLastAskedMs(profileRoot, genus), ...times);
  }

  /** For a note out of texts that others wrote. */
  const askForNote = (note: SelfNote, sources: string[]) => askUserToKeepNote(profileRoot, note, sources);

  /** Gives each of these genera a list, if only an empty one. */
  async function completeFile(genera: readonly string[]): Promise<void> {
    await file.update((stored) => {
      const empty = Object.fromEntries(genera.map((genus) => [genus, []]));
      return { ...empty, ...migrateSelfNotes(stored) };
    });
  }

  /** Nothing of the file can be read, so that it takes no new note. */
  async function isLost(): Promise<boolean> {
    return (await file.inspect()).state === 'lost';
  }

  return { readNotes, readLastTime, addNote, askForNote, completeFile, isLost };
}

/** Before notes were kept apart by genus, all were Lumora's. */
export function migrateSelfNotes({ _legacy, ...selfNotes }: SelfNotes): SelfNotes {
  if (_legacy === undefined) return selfNotes;
  return { ...selfNotes, [LUMORA]: [...listOf(selfNotes[LUMORA]), ...listOf(_legacy)] };
}
