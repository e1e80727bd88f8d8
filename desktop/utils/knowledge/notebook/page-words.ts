import { stat } from 'node:fs/promises';
import { createSharedRun } from '#base/processes/shared-run.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { runAs } from '#store/privacy/audience.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type { TextPart } from '#store/words/text-part.js';
import type { NotebookFiles } from './notebook-files.js';
import type { NotebookIndex } from './notebook-index.js';
import type { NotebookPageMeta } from './notebook-types.js';
import { nameOf, openPageReader, pageFunctions, readInBatches } from './page-reader.js';

/** Where the words of a page are, and which text they were read from. */
type Place = { part: TextPart; number: number; updatedAt: string; version: string };

export type PageWords = ReturnType<typeof createPageWords>;

/** So much is read within some milliseconds, sooner than a worker starts. */
const FEW_PAGES = 20;
const SHORT_BYTES = 50_000;
/** Each page that was changed before a search makes a small part, and a search goes through all of them. */
const SMALL_PART = 500;
const MAX_SMALL_PARTS = 32;
/** To look at the texts of more pages takes too long for each search. */
const MANY_PAGES = 1000;
/** How late a search of so many may see what another program has written. */
const LOOK_INTERVAL_MS = 15_000;

/**
 * Knows which pages of a notebook hold which words, so that a search need not read them all. Made by the first search after a
 * start, and brought up to date by each.
 */
export function createPageWords({ files, index }: { files: NotebookFiles; index: NotebookIndex }) {
  const parts = new Set<TextPart>();
  const places = new Map<string, Place>();
  /** The pages into which others have written, such as a program that brings them from another computer. */
  const rewritten = new Set<string>();
  let lastLookMs = performance.now();

  /** What the words of all pages are now, also of private ones: who searches leaves out what is not to be told. */
  const readParts = createSharedRun(async (): Promise<readonly TextPart[]> => {
    const { pages } = await runAs('user', index.read);
    const slices = createWorkSlices();
    for (const id of places.keys()) {
      if (slices.isOver()) await slices.next();
      if (!pages.has(id)) forget(id);
    }
    joinSmallParts();
    if (places.size <= MANY_PAGES) lookAtTexts();
    // The next search finds what this brings.
    else if (performance.now() - lastLookMs > LOOK_INTERVAL_MS) void lookAtManyTexts().catch(() => {});
    const changed: NotebookPageMeta[] = [];
    for (const page of [...pages.values()]) {
      if (slices.isOver()) await slices.next();
      if (places.get(page.id)?.updatedAt !== page.updatedAt || rewritten.has(page.id)) changed.push(page);
    }
    if (changed.length === 0) return [...parts];
    if (changed.length <= FEW_PAGES && (await measure(changed)) <= SHORT_BYTES) {
      takeIn(changed, pageFunctions.readWords(files.profileDir, changed));
    } else {
      await readInBatches(changed, async (batch, call) => {
        takeIn(batch, await call('readWords', files.profileDir, batch.map(nameOf)));
        return true;
      });
    }
    return [...parts];
  });

  function lookAtTexts(): void {
    const ids = [...places.keys()];
    noteRewritten(ids, pageFunctions.listVersions(files.profileDir, ids));
  }

  async function lookAtManyTexts(): Promise<void> {
    lastLookMs = performance.now();
    const ids = [...places.keys()];
    const { call, close } = openPageReader();
    try {
      noteRewritten(ids, await call('listVersions', files.profileDir, ids));
    } finally {
      close();
    }
  }

  function noteRewritten(ids: readonly string[], versions: readonly string[]): void {
    for (const [number, id] of ids.entries()) {
      const place = places.get(id);
      if (place && place.version !== versions[number]) rewritten.add(id);
    }
  }

  /** The bytes of their texts. One that cannot be read takes no time either. */
  async function measure(pages: readonly NotebookPageMeta[]): Promise<number> {
    const sizeOf = async ({ id }: NotebookPageMeta) => (await stat(files.locateText(id))).size;
    const sizes = await Promise.all(pages.map((page) => sizeOf(page).catch(() => 0)));
    return sizes.reduce((sum, size) => sum + size, 0);
  }

  function takeIn(
    pages: readonly NotebookPageMeta[],
    { facts, versions }: ReturnType<typeof pageFunctions.readWords>,
  ): void {
    const part: TextPart = { ...facts, entries: pages.map(toEntry), gaps: 0 };
    parts.add(part);
    for (const [number, { id, updatedAt }] of pages.entries()) {
      forget(id);
      places.set(id, { part, number, updatedAt, version: versions[number]! });
    }
  }

  function forget(id: string): void {
    const place = places.get(id);
    if (!place) return;
    places.delete(id);
    rewritten.delete(id);
    place.part.entries[place.number] = undefined;
    place.part.gaps += 1;
    if (place.part.gaps === place.part.entries.length) parts.delete(place.part);
  }

  /** Their pages are read again, into one part. */
  function joinSmallParts(): void {
    const small = [...parts].filter(({ entries }) => entries.length < SMALL_PART);
    if (small.length <= MAX_SMALL_PARTS) return;
    for (const { entries } of small) for (const entry of [...entries]) if (entry) forget(entry.id);
  }

  return { readParts };
}

/** Without its text, which would fill the memory. */
function toEntry({ id, updatedAt }: NotebookPageMeta): StoredEntry {
  return { id, type: 'notebook_page', content: '', timestamp: updatedAt };
}
