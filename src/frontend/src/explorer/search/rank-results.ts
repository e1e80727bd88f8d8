import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { foldText } from '#shared/texts/fold-text.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { readFoldedPatterns } from './query-words.js';

const EMPTY_TALK = /^(test|hello|ping|ok|undefined|null|\[object|error:)/i;

const TYPE_BONUS: Record<string, number> = {
  memo: 10,
  notebook_page: 10,
  keystone: 10,
  timeline_event: 10,
  canvas_note: 10,
  canvas_decision: 10,
  canvas_chat: 10,
  todo: 10,
  idea: 10,
  conversation: 5,
  chat: 5,
  cursor_chat: 5,
};
const IMPORTED_TALK = /^imported_(?!twitter)/;
/** Kinds of memories that say in a few words what holds for years. */
const SHORT_BY_NATURE = [
  ...['keystone', 'timeline_event', 'canvas_note', 'canvas_decision', 'canvas_chat', 'todo', 'idea'],
];

/** So many of those that the server lists first are worth showing also without any of the words. */
const CLOSE_IN_MEANING = 20;
/** What is named so early is what the whole is about. */
const OPENING_LENGTH = 120;
/** Where fewer hold what was looked for, those follow that hold some of it. */
const ENOUGH = 10;

type SearchedBy = {
  /** The stems of the words that were looked for, as the server tells them. */
  stems?: readonly string[];
  /** Nothing was looked for by its meaning. */
  isByWords: boolean;
};

/** Best first. The server finds by meaning too; here the very words count, and what has little to say sinks. */
export function rankResults(records: readonly MemoryRecord[], query: string): MemoryRecord[] {
  return weighResults(records, query, readFoldedPatterns(query)).map(({ record }) => record);
}

/** The best, up to where it gets weak: what holds all words, or but one of many. Few of them are followed by the next best. */
export function pickResults(
  records: readonly MemoryRecord[],
  query: string,
  { stems, isByWords }: SearchedBy,
): MemoryRecord[] {
  const weighed = weighResults(records, query, readFoldedPatterns(query, stems));
  const most = weighed[0]?.heldWords ?? 0;
  const least = Math.max(Math.min(most, 2), most - 1);
  const close = new Set(isByWords ? [] : records.slice(0, CLOSE_IN_MEANING));
  return weighed
    .filter(
      ({ record, heldWords }, place) =>
        heldWords >= least || (heldWords > 0 && place < ENOUGH) || close.has(record),
    )
    .map(({ record }) => record);
}

function weighResults(records: readonly MemoryRecord[], query: string, words: readonly RegExp[]) {
  const phrase = foldText(query.trim());
  const typed = phrase.split(/\s+/);
  const isTelling = (typedWord: string) => words.some((word) => word.test(typedWord));
  const pairs = typed
    .slice(1)
    .flatMap((word, place) =>
      isTelling(word) && isTelling(typed[place]!) ? [`${typed[place]} ${word}`] : [],
    );
  /** Words that stand together in what was typed belong together. */
  const nearnessOf = (text: string) =>
    (text.includes(phrase) ? 100 : 0) + 20 * pairs.filter((pair) => text.includes(pair)).length;
  return records
    .map((record) => {
      const title = foldText(tagValue(record.tags, 'title:') ?? '');
      const content = foldText(record.content);
      const text = `${title}\n${content}`;
      const held = words.filter((word) => word.test(text));
      // All that was said in a conversation bears its name.
      const nearness = Math.max(nearnessOf(content), nearnessOf(title) / 2);
      const opening = `${title}\n${content.slice(0, OPENING_LENGTH)}`;
      const isSubject = held.length > 0 && held.every((word) => word.test(opening));
      const rank = rankOf(record) + nearness + (isSubject ? 10 : 0);
      // Of a single word it matters which: the server tells first what says most.
      const place = held.length === 1 ? words.indexOf(held[0]!) : 0;
      return { record, heldWords: held.length, place, rank };
    })
    .sort(
      (a, b) =>
        b.heldWords - a.heldWords ||
        a.place - b.place ||
        b.rank - a.rank ||
        (b.record.timestamp ?? '').localeCompare(a.record.timestamp ?? ''),
    );
}

function rankOf({ type, content }: MemoryRecord): number {
  const trimmed = content.trim();
  let rank = ownValue(TYPE_BONUS, type) ?? (IMPORTED_TALK.test(type) ? 5 : 0);
  if (SHORT_BY_NATURE.includes(type)) return rank;
  if (trimmed.length < 50) rank -= 30;
  else if (trimmed.length < 100) rank -= 10;
  else if (trimmed.length > 300) rank += 5;
  if (EMPTY_TALK.test(trimmed)) rank -= 25;
  return rank;
}
