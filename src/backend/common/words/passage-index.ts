import { createWorkSlices } from '#base/processes/work-slices.js';
import type { StoredEntry } from '../records/memory-entry.js';
import { listHolding } from './list-holding.js';
import { readQueryWords } from './query-words.js';
import { createTextIndex } from './text-index.js';
import { searchWords } from './word-search.js';

type IsMeant = (key: string) => boolean;

const PASSAGE_LENGTH = 1200;
const PASSAGE = /^[\s\S]{600,}[\s。！？]/;
/** How much of a question a passage must hold. */
const MIN_SHARE = 0.4;
/** A book may have the best ones all to itself. */
const PASSAGES_PER_TEXT = 10;

/** Finds long texts, each with the passage that fits best. A text goes by a key, and one that has changed by another. */
export function createPassageIndex() {
  const texts = createTextIndex();
  const passages = new Map<string, StoredEntry[]>();

  async function add(key: string, text: string): Promise<void> {
    const entries = await splitText(key, text);
    passages.set(key, entries);
    texts.add(entries);
  }

  function remove(key: string): void {
    texts.remove(new Set(passages.get(key)));
    passages.delete(key);
  }

  /** Those that speak of what is asked, the best first, by their keys. */
  async function find(question: string, maxCount: number, isMeant: IsMeant): Promise<Map<string, string>> {
    // Nothing in "µg/L" is a word.
    if (readQueryWords(question).length === 0) {
      return new Map([...(await listWith(question, isMeant))].slice(0, maxCount));
    }
    const found = await searchWords(await texts.readParts(), question, {
      max: maxCount * PASSAGES_PER_TEXT,
      isTold: ({ id }) => isMeant(id!),
    });
    // The score is the root of the share.
    const telling = found.filter(({ __score }) => __score ** 2 >= MIN_SHARE);
    return new Map([...pickFirst(telling)].slice(0, maxCount));
  }

  /** All that have a passage with all words of a text, each with its first one. */
  async function listWith(text: string, isMeant: IsMeant): Promise<Map<string, string>> {
    return pickFirst(await listHolding(await texts.readParts(), text, ({ id }) => isMeant(id)));
  }

  return {
    keys: () => passages.keys(),
    has: (key: string) => passages.has(key),
    add,
    remove,
    find,
    listWith,
  };
}

function pickFirst(passages: readonly StoredEntry[]): Map<string, string> {
  const found = new Map<string, string>();
  for (const { id, content } of passages) if (!found.has(id)) found.set(id, content);
  return found;
}

/** Into passages that end with a word or a sentence. */
async function splitText(id: string, text: string): Promise<StoredEntry[]> {
  const entries: StoredEntry[] = [];
  const slices = createWorkSlices();
  for (let start = 0; start < text.length; start += entries.at(-1)!.content.length) {
    if (slices.isOver()) await slices.next();
    const rest = text.slice(start, start + PASSAGE_LENGTH + 1);
    const [content] = (rest.length > PASSAGE_LENGTH && PASSAGE.exec(rest)) || [rest];
    entries.push({ id, type: 'document_passage', content });
  }
  return entries;
}
