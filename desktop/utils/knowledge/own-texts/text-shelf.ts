import { setTimeout } from 'node:timers/promises';
import { mapInGroups } from '#base/files/map-in-groups.js';
import { createSharedRun } from '#base/processes/shared-run.js';
import type { MemoryEntry } from '#store/records/memory-entry.js';
import { createPassageIndex } from '#store/words/passage-index.js';
import { readFileStates } from '../../system/file-surveys/known-files.js';

/** What is told of a text where it is found. */
export type About = Omit<MemoryEntry, 'content'>;

/** A file with texts that lie outside of memory, under an id of its own. */
export type ShelfFile = {
  id: string;
  path: string;
  /** None when it cannot be read now: the next time, it may be. */
  read(): Promise<{ text: string; about: About }[] | undefined>;
};

const MAX_WAIT_MS = 2000;
/** Some are books, of which each takes a thread while it is opened. */
const FILES_AT_ONCE = 4;

/** Those that there are, as paragraphs. */
export const joinTexts = (...texts: (string | null | undefined)[]) => texts.filter(Boolean).join('\n\n');

/** Keeps texts in passages, so that a search reads only what has changed. `list` names all files that there are by now. */
export function createTextShelf(list: () => Promise<ShelfFile[]>) {
  const passages = createPassageIndex();
  /** By the keys of their passages. */
  const known = new Map<string, About>();
  /** The keys that came from each file, as it was then. */
  const files = new Map<string, string[]>();
  /** Of several searches meanwhile, only the first waits so long. */
  let waitsUntilMs: number | undefined;

  const update = createSharedRun(async () => {
    const listed = await list();
    const states = await readFileStates(listed.map(({ path }) => path));
    const present = new Map(listed.map((file) => [`${file.id} ${states.get(file.path)}`, file]));
    const unread = [...present].filter(([name]) => !files.has(name));
    await mapInGroups(unread, FILES_AT_ONCE, ([name, file]) => takeIn(name, file));
    for (const name of files.keys()) if (!present.has(name)) forget(name);
  });

  async function takeIn(name: string, file: ShelfFile): Promise<void> {
    const texts = await file.read();
    if (!texts) return;
    const keys = texts.map((_, place) => `${name} ${place}`);
    files.set(name, keys);
    for (const [place, { text, about }] of texts.entries()) {
      known.set(keys[place]!, about);
      await passages.add(keys[place]!, text);
    }
  }

  function forget(name: string): void {
    for (const key of files.get(name)!) {
      known.delete(key);
      passages.remove(key);
    }
    files.delete(name);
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
