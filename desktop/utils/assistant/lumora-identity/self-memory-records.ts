import { LUMORA } from '#shared/lumora/lumora-identity.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { notesOf, openAsides, openSelfNotes, textOfAside } from './identity-notes.js';

/** Something that Lumora once noted. Its id stays the same, so that a later turn can fetch it again. */
export type SelfMemoryRecord = {
  id: string;
  type: 'self-note' | 'convergence' | 'aside' | 'archived-self-note';
  genus: string | null;
  content: string;
  timestamp: string | null;
  authorModel: string | null;
  source: 'working-memory' | 'aside' | 'archive';
  reflectionFed?: true;
  /** How close an archived note comes to the query, by its meaning. */
  score?: number | null;
  /** How well the others match its words. */
  matchScore?: number;
  matchedWords?: string[];
};

export async function readWorkingNotes(profileRoot: string): Promise<SelfMemoryRecord[]> {
  const selfNotes = await openSelfNotes(profileRoot).read();
  // The one list of older profiles does not tell who wrote what.
  const genera = Object.keys(selfNotes).filter((genus) => genus !== '_legacy');
  return genera.flatMap((genus) =>
    notesOf(selfNotes, genus).map((note, place) => ({
      id: `wm:${genus}:${note.timestamp ?? place}`,
      type: genus === LUMORA ? 'convergence' : 'self-note',
      genus,
      content: note.content,
      timestamp: note.timestamp ?? null,
      authorModel: textOf(note.authorModel) || null,
      source: 'working-memory',
      ...(note.reflectionFed === true && { reflectionFed: true }),
    })),
  );
}

export async function readAsideRecords(profileRoot: string): Promise<SelfMemoryRecord[]> {
  const asides = await openAsides(profileRoot).read();
  return asides.filter(isRecord).map((aside, place) => ({
    id: `aside:${textOf(aside.timestamp) || place}`,
    type: 'aside',
    genus: textOf(aside.genus) || null,
    content: textOfAside(aside),
    timestamp: textOf(aside.timestamp) || null,
    authorModel: textOf(aside.authorModel) || null,
    source: 'aside',
  }));
}

/** Of a note that has left the working files and lives on as a memory. */
export function toArchivedRecord(memory: StoredEntry & { __score?: number }): SelfMemoryRecord {
  const { id, content, timestamp, tags, __score } = memory;
  return {
    id: `arc:${id}`,
    type: 'archived-self-note',
    genus: firstPart(tagValue(tags, 'genus:')),
    content: stripArchivePrefix(content),
    timestamp: timestamp ?? null,
    authorModel: firstPart(tagValue(tags, 'author:')),
    source: 'archive',
    score: __score === undefined ? null : round(__score),
  };
}

/** Of a local model, its family: the name of its file says nothing to others. */
function firstPart(value: string | undefined): string | null {
  return value?.split(':')[0] || null;
}

/** The nightly run puts whose note it was, and of when, in front of what it archives. */
function stripArchivePrefix(text: string): string {
  return text.replace(/^\[Self-note for [^\]]*\]:\s*/, '');
}

export function round(score: number): number {
  return Math.round(score * 1000) / 1000;
}
