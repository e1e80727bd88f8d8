import { LUMORA, type PendingLumoraKeystone } from '#shared/lumora/lumora-identity.js';
import { toPastTime } from '#shared/values/recorded-times.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { selfNoteMemory } from '#store/upgrades/backfill-notes.js';
import { archiveOverflowNotes } from './archive-notes.js';
import { notesOf, openSelfNotes, type SelfNote, withNotes } from './identity-notes.js';
import { generateId, openKeystoneFile, updateLumoraKeystones } from './keystone-store.js';

// Every later conversation reads what Lumora notes about herself. Where the model had read a text from outside, it may have
// followed an order in it, so that the note waits until the user has seen both.

const NOTE = 'note';

type Proposal = Pick<PendingLumoraKeystone, 'content' | 'category' | 'source' | 'note' | 'madeFrom'> & {
  /** What was read, in words for the user. */
  readFrom: string[];
};

/** Has the user decide, among the other proposals of her identity. */
export async function askUserToKeep(profileRoot: string, proposal: Proposal): Promise<PendingLumoraKeystone> {
  const pending: PendingLumoraKeystone = {
    id: generateId(),
    ...proposal,
    proposalType: proposal.note ? NOTE : 'new',
    proposedAt: new Date().toISOString(),
    status: 'pending',
  };
  return updateLumoraKeystones(profileRoot, (keystones) => {
    const same = keystones.pending.find(
      ({ content, source }) => content === pending.content && source === pending.source,
    );
    if (!same) keystones.pending.push(pending);
    return same ?? pending;
  });
}

export function askUserToKeepNote(profileRoot: string, note: SelfNote, readFrom: string[]) {
  const source = sourceOf(textOf(note.genus));
  const { content, madeFrom } = note;
  return askUserToKeep(profileRoot, {
    ...{ content, category: null, source, note, readFrom },
    ...(Array.isArray(madeFrom) && { madeFrom }),
  });
}

/** When a model family last wrote a note that the user was asked about, whatever they said; 0 when it never did. */
export async function readLastAskedMs(profileRoot: string, genus: string): Promise<number> {
  const { pending, denied } = await openKeystoneFile(profileRoot).read();
  const times = [...pending, ...denied]
    .filter(({ source }) => source === sourceOf(genus))
    .map(({ proposedAt }) => toPastTime(proposedAt) ?? 0);
  return Math.max(0, ...times);
}

export function isNote({ proposalType }: PendingLumoraKeystone): boolean {
  return proposalType === NOTE;
}

/** A note counts from now on: conversations are told of it, and searches find it. */
export async function keepSelfNote(
  profileRoot: string,
  note: SelfNote,
  memoryManager: Pick<MemoryManager, 'addMemory'>,
): Promise<void> {
  const genus = textOf(note.genus) || LUMORA;
  const archive = { memoryManager, log: () => {} };
  await openSelfNotes(profileRoot).update(async (notes) =>
    withNotes(notes, genus, await archiveOverflowNotes([note, ...notesOf(notes, genus)], genus, archive)),
  );
  // The file keeps the latest notes only. The next start adds this one as well, if it is still there.
  await memoryManager.addMemory(selfNoteMemory(genus, note)).catch(() => {});
}

/** The note of a proposal, as it was written. */
export function noteOf({ note, content }: PendingLumoraKeystone): SelfNote {
  return { ...recordOf(note), content };
}

const sourceOf = (genus: string) => `self-note-${genus}`;
