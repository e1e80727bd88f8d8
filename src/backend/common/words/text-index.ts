import { createWorkSlices } from '../../base/processes/work-slices.js';
import type { StoredEntry } from '../memory-entry.js';
import type { RecordIndex } from '../record-index.js';
import { runStoreJob } from '../workers/store-workers.js';
import { findFacts, type RecordFacts, searchedText, type TextPart } from './text-part.js';
import { createWordPart } from './word-part.js';

export type TextIndex = ReturnType<typeof createTextIndex>;

/** Larger parts would take too long to put in order. */
const PART_LENGTH = 4_000_000;
/** So many letters are read at once without holding up other requests. */
const QUICK_LENGTH = 200_000;
/** Each saved turn makes a small part, and a search goes through all of them. */
const SMALL_PART = 1000;
const MAX_SMALL_PARTS = 32;

const NO_WORDS = createWordPart([]);

/** Knows which records hold which words, so that a search need not read their texts. */
export function createTextIndex() {
  const parts = new Set<TextPart>();
  let added: StoredEntry[] = [];
  let removed = new Set<StoredEntry>();
  let lastRun = Promise.resolve();

  const recordIndex: RecordIndex = {
    add(entries) {
      for (const entry of entries) added.push(entry);
    },
    remove(entries) {
      for (const entry of entries) removed.add(entry);
    },
  };

  /** Takes in the records that `addRecords` adds, of which a worker has found out all that a search asks. */
  function addWithFacts(facts: RecordFacts, addRecords: () => void) {
    const others = added;
    added = [];
    addRecords();
    parts.add({ ...facts, entries: added });
    added = others;
  }

  /** All records, once the words of the latest ones have been read. */
  async function readParts(): Promise<readonly TextPart[]> {
    // In turn, so that nobody goes on while another run still reads what was added.
    lastRun = lastRun.then(takeInChanges);
    await lastRun;
    return [...parts];
  }

  async function takeInChanges(): Promise<void> {
    if (removed.size > 0) dropRemoved();
    const small = [...parts].filter(({ entries }) => entries.length < SMALL_PART);
    if (small.length > MAX_SMALL_PARTS) small.forEach(dissolve);
    if (added.length === 0) return;
    const slices = createWorkSlices();
    const reading: Promise<void>[] = [];
    for (const entries of cutIntoParts(added.splice(0))) {
      reading.push(addPart(entries));
      if (slices.isOver()) await slices.next();
    }
    await Promise.all(reading);
  }

  async function addPart(entries: StoredEntry[]): Promise<void> {
    const part: TextPart = { ...findFacts(entries, NO_WORDS), entries };
    parts.add(part);
    const texts = entries.map(searchedText);
    const length = texts.reduce((sum, text) => sum + text.length, 0);
    part.words = length <= QUICK_LENGTH ? createWordPart(texts) : await runStoreJob('readWords', texts);
  }

  function dropRemoved() {
    for (const part of parts) {
      let gaps = 0;
      for (let place = 0; place < part.entries.length; place++) {
        const entry = part.entries[place];
        if (entry && removed.has(entry)) part.entries[place] = undefined;
        if (!part.entries[place]) gaps += 1;
      }
      if (gaps > part.entries.length / 2) dissolve(part);
    }
    added = added.filter((entry) => !removed.has(entry));
    removed = new Set();
  }

  /** Its records go into a new part with others. */
  function dissolve(part: TextPart) {
    parts.delete(part);
    for (const entry of part.entries) if (entry) added.push(entry);
  }

  return { ...recordIndex, addWithFacts, readParts };
}

function* cutIntoParts(entries: StoredEntry[]): Generator<StoredEntry[]> {
  let part: StoredEntry[] = [];
  let length = 0;
  for (const entry of entries) {
    part.push(entry);
    length += entry.content.length;
    if (length < PART_LENGTH) continue;
    yield part;
    part = [];
    length = 0;
  }
  if (part.length > 0) yield part;
}
