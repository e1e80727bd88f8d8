import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { parseJson } from '#base/files/parse-json.js';
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { listNotedIn } from '../privacy/marked-record.js';
import type { StoredEntry } from '../records/memory-entry.js';
import type { NewMemory } from '../records/memory-writer.js';
import type { StoreCore } from '../store-core.js';
import { storeLog } from '../store-log.js';
import { createBackfillLedger, fingerprintOf } from './backfill-ledger.js';

type BackfillOptions = {
  core: StoreCore;
  addMemory: (memory: NewMemory) => Promise<unknown>;
};

/** Copies the persona's working notes, plain JSON files beside the store, into records that a search finds. */
export function createNoteBackfills({ core, addMemory }: BackfillOptions) {
  const ledger = createBackfillLedger(core);
  const profileDir = dirname(core.basePath);

  async function backfillSelfNotesToShards(): Promise<void> {
    const file = await readJson(join(profileDir, 'self-notes.json'));
    if (!isRecord(file)) return;
    const notes = Object.entries(file).flatMap(([genus, list]) =>
      Array.isArray(list) ? list.filter(isRecord).map((note) => selfNoteMemory(genus, note)) : [],
    );
    if (notes.length > 0) await backfill('self-notes', 'self_note', notes);
  }

  async function backfillReflectionsToShards(): Promise<void> {
    const asides = await readJson(join(profileDir, 'side-quest-asides.json'));
    if (!Array.isArray(asides) || asides.length === 0) return;
    await backfill('reflections', 'reflection', asides.filter(isRecord).map(reflectionMemory));
  }

  async function backfill(label: string, type: string, notes: NewMemory[]): Promise<void> {
    // When the store cannot be read this fails, and the next start tries again: guessing would store notes twice.
    const stored = (await core.read()).all().filter((entry) => entry.type === type);
    const seen = new Set([...stored.flatMap(fingerprintsOf), ...(await ledger.read())]);
    const present = new Set<string>();
    let added = 0;
    let skipped = 0;
    for (const note of notes) {
      if (note.content === '') continue;
      const fingerprint = fingerprintOf(note);
      if (seen.has(fingerprint)) skipped += 1;
      else if (await isAdded(note)) added += 1;
      else continue;
      seen.add(fingerprint);
      present.add(fingerprint);
    }
    await core.flush();
    await ledger.remember(present);
    storeLog.info(
      `Backfill ${label}: scanned ${notes.length}, added ${added}, skipped ${skipped} already present`,
    );
  }

  async function isAdded(note: NewMemory): Promise<boolean> {
    // The store has logged the failure; the next start tries this note again.
    return addMemory({ ...note, bulkImport: true }).then(
      () => true,
      () => false,
    );
  }

  return { backfillSelfNotesToShards, backfillReflectionsToShards };
}

/** The record of what a model family, or Lumora, noted about itself. */
export function selfNoteMemory(genus: string, note: JsonRecord): NewMemory {
  const sourceGenera = Array.isArray(note.sourceGenera) ? note.sourceGenera : [];
  return {
    type: 'self_note',
    content: textOf(note.content).trim(),
    tags: [
      'type:self_note',
      'source:lumora-self-note',
      `genus:${genus}`,
      ...tagOf('model', note.authorModel),
      ...sourceGenera.flatMap((source) => tagOf('source-genus', source)),
      ...listNotedIn(note),
    ],
    timestamp: textOf(note.timestamp) || undefined,
  };
}

/** The record of a margin note that a model wrote on a conversation. */
export function reflectionMemory(aside: JsonRecord): NewMemory {
  return {
    type: 'reflection',
    content: (textOf(aside.aside) || textOf(aside.content)).trim(),
    tags: [
      'type:reflection',
      'source:lumora-reflection',
      ...tagOf('genus', aside.genus),
      ...tagOf('model', aside.authorModel),
      ...tagOf('node', aside.nodeId),
      ...(aside.includeLayer1 ? ['layer1:included'] : []),
    ],
    timestamp: textOf(aside.timestamp) || undefined,
  };
}

/** A note without a time got one when it was stored; the end of the application may have come before the ledger. */
function fingerprintsOf({ content, timestamp }: StoredEntry): string[] {
  return [fingerprintOf({ content, timestamp }), fingerprintOf({ content })];
}

const tagOf = (name: string, value: unknown) => (textOf(value) ? [`${name}:${value}`] : []);

/** A working file that is missing or damaged is the concern of its writers. */
async function readJson(path: string): Promise<unknown> {
  try {
    return parseJson(await readFile(path, 'utf8'));
  } catch {
    return undefined;
  }
}
