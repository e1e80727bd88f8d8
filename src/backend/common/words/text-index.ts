import { createWorkSlices } from '#base/processes/work-slices.js';
import type { StoredEntry } from '../records/memory-entry.js';
import type { RecordIndex } from '../records/record-index.js';
import { createFactsReader, type RecordFacts, type TextPart } from './text-part.js';

/** A part of the index ends at so many letters: putting the words of more text in order would hold up other requests. */
const PART_LENGTH = 1_000_000;
/** Small parts are joined when there are too many: each saved turn makes one, and a search goes through all of them. */
const SMALL_PART = 500;
const MAX_SMALL_PARTS = 32;

/** Some records and how long their texts are, with as much as is known of them. */
export type KnownRecords = Pick<TextPart, 'entries' | 'gaps' | 'lengths'> &
  Partial<Pick<TextPart, 'times' | 'latest'>>;

/** Knows which records hold which words, so that a search need not read their texts. */
export function createTextIndex() {
  const parts = new Set<TextPart>();
  let added: StoredEntry[] = [];
  let removed = new Set<StoredEntry>();
  let lastRun = Promise.resolve();
  /** The records of which workers are still finding out the words. */
  const awaited = new Map<KnownRecords, Promise<void>>();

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
    const lengths = new Uint32Array(entries.length);
    // Ten times as fast as `Uint32Array.from`, and every start waits for it.
    for (let place = 0; place < entries.length; place++) lengths[place] = entries[place]!.content.length;
    const records = { entries, gaps: 0, lengths };
    awaited.set(records, takeInFacts(records, facts));
  }

  async function takeInFacts(records: KnownRecords, facts: RecordFacts | Promise<RecordFacts>) {
    try {
      parts.add({ ...(await facts), ...records });
    } catch {
      addAgain(records);
    }
    awaited.delete(records);
  }

  /** The parts with all records, once those that came last have been read. */
  async function readParts(): Promise<readonly TextPart[]> {
    while (awaited.size > 0) await Promise.all(awaited.values());
    await takeInLast();
    return [...parts];
  }

  /**
   * All records, without waiting for workers: a large store keeps them busy after a start, and what is said then is to be
   * saved at once.
   */
  async function readKnown(): Promise<readonly KnownRecords[]> {
    await takeInLast();
    return [...parts, ...awaited.keys()];
  }

  function takeInLast(): Promise<void> {
    lastRun = lastRun.then(takeInChanges);
    return lastRun;
  }

  async function takeInChanges(): Promise<void> {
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
    for (const part of [...parts, ...awaited.keys()]) {
      for (let place = 0; place < part.entries.length; place++) {
        const entry = part.entries[place];
        if (!entry || !removed.has(entry)) continue;
        part.entries[place] = undefined;
        part.gaps += 1;
      }
    }
    for (const part of parts) if (part.gaps > part.entries.length / 2) dissolve(part);
    removed = new Set();
  }

  /** Gives up a part: its records go into a new one, together with others. */
  function dissolve(part: TextPart) {
    parts.delete(part);
    addAgain(part);
  }

  function addAgain({ entries }: KnownRecords) {
    for (const entry of entries) if (entry) added.push(entry);
  }

  return { ...recordIndex, addWithFacts, readParts, readKnown };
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
