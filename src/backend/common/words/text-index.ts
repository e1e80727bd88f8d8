import { createWorkSlices } from '#base/processes/work-slices.js';
import type { StoredEntry } from '../records/memory-entry.js';
import type { RecordIndex } from '../records/record-index.js';
import { createFactsReader, type RecordFacts, type TextPart } from './text-part.js';

/** A part of the index ends at so many letters: putting the words of more text in order would hold up other requests. */
const PART_LENGTH = 1_000_000;
/** Small parts are joined when there are too many: each saved turn makes one, and a search goes through all of them. */
const SMALL_PART = 500;
const MAX_SMALL_PARTS = 32;

/** Knows which records hold which words, so that a search need not read their texts. */
export function createTextIndex() {
  const parts = new Set<TextPart>();
  let added: StoredEntry[] = [];
  let removed = new Set<StoredEntry>();
  let lastRun = Promise.resolve();
  /** What workers are still finding out. */
  const awaited = new Set<Promise<void>>();

  const recordIndex: RecordIndex = {
    add(entries) {
      for (const entry of entries) added.push(entry);
    },
    remove(entries) {
      for (const entry of entries) removed.add(entry);
    },
  };

  /** Takes in the records that `addRecords` adds, of which a worker finds out all that a search asks. */
  function addWithFacts(facts: RecordFacts | Promise<RecordFacts>, addRecords: () => void) {
    const others = added;
    added = [];
    addRecords();
    const entries = added;
    added = others;
    const taking = takeInFacts(entries, facts).finally(() => awaited.delete(taking));
    awaited.add(taking);
  }

  async function takeInFacts(entries: StoredEntry[], facts: RecordFacts | Promise<RecordFacts>) {
    try {
      parts.add({ ...(await facts), entries, gaps: 0 });
    } catch {
      recordIndex.add(entries);
    }
  }

  /** The parts with all records, once those that came last have been read. */
  async function readParts(): Promise<readonly TextPart[]> {
    lastRun = lastRun.then(takeInChanges);
    await lastRun;
    return [...parts];
  }

  async function takeInChanges(): Promise<void> {
    // Before those that were removed are dropped, since some of them may be among these.
    while (awaited.size > 0) await Promise.all(awaited);
    if (removed.size > 0) dropRemoved();
    const small = [...parts].filter(({ entries }) => entries.length < SMALL_PART);
    if (small.length > MAX_SMALL_PARTS) small.forEach(dissolve);
    // Most searches come to this, and a new part takes memory before it holds anything.
    if (added.length === 0) return;
    const waiting = added;
    added = [];
    const slices = createWorkSlices();
    let part = startPart();
    for (const entry of waiting) {
      part.add(entry);
      if (slices.isOver()) await slices.next();
      if (part.length() < PART_LENGTH) continue;
      parts.add(part.finish());
      part = startPart();
    }
    if (part.length() > 0) parts.add(part.finish());
  }

  function dropRemoved() {
    added = added.filter((entry) => !removed.has(entry));
    for (const part of parts) {
      for (let place = 0; place < part.entries.length; place++) {
        const entry = part.entries[place];
        if (!entry || !removed.has(entry)) continue;
        part.entries[place] = undefined;
        part.gaps += 1;
      }
      if (part.gaps > part.entries.length / 2) dissolve(part);
    }
    removed = new Set();
  }

  /** Gives up a part: its records go into a new one, together with others. */
  function dissolve(part: TextPart) {
    parts.delete(part);
    for (const entry of part.entries) if (entry) added.push(entry);
  }

  return { ...recordIndex, addWithFacts, readParts };
}

function startPart() {
  const entries: StoredEntry[] = [];
  const facts = createFactsReader();
  let length = 0;
  return {
    length: () => length,
    add(entry: StoredEntry) {
      entries.push(entry);
      facts.add(entry);
      // Plus one, since a part with nothing but empty texts must not pass for one without records.
      length += entry.content.length + 1;
    },
    finish: (): TextPart => ({ ...facts.finish(), entries, gaps: 0 }),
  };
}
