import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { type IdentityItem, LUMORA } from '#shared/lumora/lumora-identity.js';
import { isRecord, type JsonRecord, listOf, ownValue, textOf } from '#shared/values/unknown-values.js';

/** The file `self-notes.json`: what each genus has noted, newest first. Other keys may hold anything. */
export type SelfNotes = JsonRecord;

/** What a model noted about itself; the writers add where the note came from. */
export type SelfNote = JsonRecord & { content: string; timestamp?: string };

/** Of these three files only Lumora knows what stood there. */
export function openSelfNotes(profileRoot: string) {
  return createJsonFile<SelfNotes>({
    path: join(profileRoot, 'self-notes.json'),
    parse(value) {
      // Before notes were kept apart by genus, the file was one list.
      if (Array.isArray(value)) return { _legacy: value };
      if (!isRecord(value)) throw new Error('Not a file of notes');
      return value;
    },
    empty: () => ({}),
    staysWhenLost: true,
  });
}

/** Margin notes on conversations, newest first. */
export function openAsides(profileRoot: string) {
  return openList(profileRoot, 'side-quest-asides.json');
}

/** Keystones about the user, from before they moved into the memories' folder. */
export function openLegacyKeystones(profileRoot: string) {
  return openList(profileRoot, 'keystone_memories.json');
}

export function notesOf(selfNotes: SelfNotes, genus: string): SelfNote[] {
  return listOf(ownValue(selfNotes, genus))
    .filter(isRecord)
    .map((note) => ({
      ...note,
      content: textOf(note.content),
      timestamp: textOf(note.timestamp) || undefined,
    }));
}

/**
 * Also for a genus that bears the name of something that every object has. Whoever adds a note has `archiveOverflowNotes`
 * shorten the list, so that none is lost.
 */
export function withNotes(selfNotes: SelfNotes, genus: string, notes: SelfNote[]): SelfNotes {
  return Object.fromEntries([...Object.entries(selfNotes), [genus, notes]]);
}

/** Of every genus. */
export function filterNotes(selfNotes: SelfNotes, isKept: (note: unknown) => boolean): SelfNotes {
  return Object.fromEntries(
    Object.entries(selfNotes).map(([genus, notes]) => [
      genus,
      Array.isArray(notes) ? notes.filter(isKept) : notes,
    ]),
  );
}

/** Everything that Lumora's identity is drawn from, in the order of the files. */
export function listIdentityItems(selfNotes: SelfNotes, asides: unknown[]): IdentityItem[] {
  const notes = Object.keys(selfNotes).flatMap((genus) =>
    notesOf(selfNotes, genus).map(({ content, timestamp, authorModel, sourceGenera }) => ({
      type: genus === LUMORA ? ('convergence' as const) : ('self-note' as const),
      genus,
      content,
      timestamp: timestamp ?? null,
      authorModel: textOf(authorModel) || null,
      sourceGenera: Array.isArray(sourceGenera)
        ? sourceGenera.filter((name) => typeof name === 'string')
        : null,
    })),
  );
  return [...notes, ...asides.filter(isRecord).map(readAside)];
}

function readAside(aside: JsonRecord): IdentityItem {
  return {
    type: 'aside',
    genus: textOf(aside.genus) || null,
    content: textOfAside(aside),
    timestamp: textOf(aside.timestamp) || null,
    authorModel: textOf(aside.authorModel) || null,
    includeLayer1: aside.includeLayer1 === true,
  };
}

/** Imported ones carry it in `content`. */
export function textOfAside({ aside, content }: JsonRecord): string {
  return textOf(aside) || textOf(content);
}

function openList(profileRoot: string, name: string) {
  return createJsonFile<unknown[]>({
    path: join(profileRoot, name),
    parse(value) {
      if (!Array.isArray(value)) throw new Error('Not a list');
      return value;
    },
    empty: () => [],
    staysWhenLost: true,
  });
}
