import { plainMemory } from '#lib/words/readable-memory.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { WORD } from '#shared/texts/fold-text.js';
import { WITHOUT_EDGES } from '#shared/texts/replace-word.js';
import { rankResults } from '../explorer/search/rank-results.js';

/** Something that was said, with the sentence in it that is about the topic. */
export type TalkOn = { passage: string; record: MemoryRecord };

const LOOKED_THROUGH = 60;
const SHOWN = 8;
const SPEAKER = /^(?:(?:You|Assistant):|•)\s+/;

/** Each thing that names the topic once, however often it was said; of the best, the latest first. */
export function pickTalk(records: readonly MemoryRecord[], topic: string): TalkOn[] {
  const talks = new Map<string, TalkOn>();
  for (const record of rankResults(records, topic)) {
    const passage = isTalk(record) && findPassage(record, topic);
    if (passage && !talks.has(passage)) talks.set(passage, { record, passage });
  }
  const timeOf = ({ record }: TalkOn) => Date.parse(record.timestamp ?? '') || 0;
  return [...talks.values()].slice(0, SHOWN).sort((a, b) => timeOf(b) - timeOf(a));
}

/** Whether a memory was said in a conversation, also in another service. Tweets answer nobody. */
function isTalk({ type, tags = [] }: MemoryRecord): boolean {
  const isSaid = type === 'conversation' || tagValue(tags, 'speaker:') !== undefined;
  return isSaid && !tags.includes('source:twitter');
}

/** The sentence that names the topic. What was only found by its meaning is too often about something else. */
function findPassage(record: MemoryRecord, topic: string): string | undefined {
  return plainMemory(record)
    .split(/\n+|(?<=[.?!]) /)
    .map((sentence) => sentence.replace(SPEAKER, '').trim())
    .find((sentence) => isNamedIn(sentence, topic));
}

/**
 * Whether a text names the topic, in any form of the word but as a whole one: who follows rowing says "we rowed", and not
 * "45 rows".
 */
export function isNamedIn(text: string, topic: string): boolean {
  const names = findWords(topic).map((word) => {
    if (WITHOUT_EDGES.test(word)) return word;
    const verb = word.replace(/(?<=[aeiouy]\p{L}*)ing$/u, '');
    const forms = verb === word ? `${word}(?:e?s)?` : `${verb}(?:ing|ed|ers?)`;
    return `(?<!\\p{L})${forms}(?![\\p{L}\\p{M}])`;
  });
  return names.length > 0 && new RegExp(names.join('|'), 'iu').test(text);
}

/**
 * The words of a topic that say something, each only once: "Baroque choirs" gives "baroque" and "choir". Short ones count where
 * there are no others, as in "Tea".
 */
export function findWords(topic: string): string[] {
  const words = (topic.toLowerCase().match(WORD) ?? []).filter((word) => word.length > 1);
  const telling = words.filter((word) => word.length > 3 || WITHOUT_EDGES.test(word));
  return telling.length > 0 ? telling.map((word) => word.replace(/(?<=[^s])s$/, '')) : words;
}

export function searchPath(words: string): string {
  const parameters = { q: words, max: String(LOOKED_THROUGH), meta: '1', mode: 'hybrid' };
  return `/api/memory-search?${new URLSearchParams(parameters)}`;
}
