import { setTimeout } from 'node:timers/promises';
import { createSharedRun } from '#base/processes/shared-run.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { MemoryEntry } from '#store/records/memory-entry.js';
import { createPassageIndex } from '#store/words/passage-index.js';

/** What is told of a text where it is found. */
export type About = Omit<MemoryEntry, 'content'>;

/** A file with texts that lie outside of memory. One that has changed has another `key`. */
export type ShelfFile = { key: string; texts: { text: string; about: About }[] };

const MAX_WAIT_MS = 2000;

/** Those that there are, as paragraphs. */
export const joinTexts = (...texts: (string | null | undefined)[]) => texts.filter(Boolean).join('\n\n');

/** Keeps texts in passages, so that a search need not read them again. `list` names all files that there are by now. */
export function createTextShelf(list: () => AsyncIterable<ShelfFile>) {
  const passages = createPassageIndex();
  const files = new Map<string, ShelfFile>();
  const known = new Map<string, About>();
  /** Of several searches meanwhile, only the first waits so long. */
  let waitsUntilMs: number | undefined;

  const update = createSharedRun(async () => {
    const listed = new Set<string>();
    const slices = createWorkSlices();
    for await (const file of list()) {
      if (slices.isOver()) await slices.next();
      listed.add(file.key);
      if (files.has(file.key)) continue;
      files.set(file.key, file);
      for (const [place, { text, about }] of file.texts.entries()) {
        known.set(nameText(file, place), about);
        await passages.add(nameText(file, place), text);
      }
    }
    for (const file of files.values()) if (!listed.has(file.key)) forget(file);
  });

  function forget(file: ShelfFile): void {
    files.delete(file.key);
    for (const place of file.texts.keys()) {
      known.delete(nameText(file, place));
      passages.remove(nameText(file, place));
    }
  }

  /** Those that speak of what is asked, the best first, each with the passage that fits best. */
  return async function findTexts(question: string, maxCount: number): Promise<MemoryEntry[]> {
    // To open hundreds of documents takes minutes, once. What has been read by now is found all the same.
    waitsUntilMs ??= performance.now() + MAX_WAIT_MS;
    const updating = update().finally(() => {
      waitsUntilMs = undefined;
    });
    await Promise.race([updating, setTimeout(Math.max(0, waitsUntilMs - performance.now()))]);
    const found = await passages.find(question, maxCount, (key) => known.has(key));
    return Array.from(found, ([key, content]) => ({ ...known.get(key)!, content }));
  };
}

const nameText = ({ key }: ShelfFile, place: number) => `${key} ${place}`;
