import { readConversationTitle } from '#shared/memory/conversation-title.js';
import { foldText, WORD } from '#shared/texts/fold-text.js';
import type { StoredEntry } from '../records/memory-entry.js';
import { createIntake } from '../records/record-index.js';
import { conversationOf } from '../records/search-indexes.js';
import { isFormOf, type QueryWord, readQueryWords } from '../words/query-words.js';

type Title = {
  words: readonly string[];
  /** The conversations that are called so, each with the number of records that say it. */
  conversations: Map<string, number>;
};

/** In these scripts no blank tells where a title begins. */
const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u;
/** Of a limited length, or a long text with many apostrophes would take half a second. */
const QUOTED = /(?<![\p{L}\p{N}])["'«»「『](.{1,200}?)["'«»」』](?![\p{L}\p{N}])/gu;
/** A single word is said by chance, unless it stands between quotation marks, and two are beside others ("house plans"). */
const LEAST_WORDS = 2;
const LEAST_BESIDE_OTHERS = 3;

/** What conversations are called, which often nobody has said in them. */
export function createTitleIndex() {
  /** By their words with a blank between them. */
  const titles = new Map<string, Title>();
  const byWord = new Map<string, Set<Title>>();
  const byBeginning = new Map<string, Set<Title>>();
  const unspaced = new Set<string>();
  const readName = createNameReader();
  const { add, takeInAll, prepare } = createIntake((entries, count) => {
    for (let place = 0; place < count; place++) {
      const { conversation, name } = readName(entries[place]!) ?? {};
      if (!conversation || !name) continue;
      const { conversations } = titles.get(name) ?? addTitle(name);
      conversations.set(conversation, (conversations.get(conversation) ?? 0) + 1);
    }
  });

  function addTitle(name: string): Title {
    const title: Title = { words: name.split(' '), conversations: new Map() };
    titles.set(name, title);
    if (UNSPACED.test(name)) unspaced.add(name);
    note(byBeginning, beginningOf(title.words), title);
    for (const word of title.words) note(byWord, word, title);
    return title;
  }

  function remove(entries: ReadonlySet<StoredEntry>) {
    takeInAll();
    for (const entry of entries) {
      const { conversation, name } = readName(entry) ?? {};
      const title = name && titles.get(name);
      if (!conversation || !title) continue;
      const uses = title.conversations.get(conversation)! - 1;
      if (uses > 0) title.conversations.set(conversation, uses);
      else title.conversations.delete(conversation);
      if (title.conversations.size === 0) removeTitle(name, title);
    }
  }

  function removeTitle(name: string, title: Title) {
    titles.delete(name);
    unspaced.delete(name);
    forget(byBeginning, beginningOf(title.words), title);
    for (const word of title.words) forget(byWord, word, title);
  }

  /** The conversations that a text is about, by their whole titles: they stand between quotation marks, or are most of it. */
  function findNamed(text: string): Set<string> {
    takeInAll();
    const quoted = Array.from(foldText(text).matchAll(QUOTED), ([, part]) => joinWords(part!));
    const named = new Set([...quoted, ...listContained(text)].filter((name) => titles.has(name)));
    return listConversations([...named].map((name) => titles.get(name)!));
  }

  function listContained(text: string): string[] {
    const telling = readQueryWords(text);
    const worth = sumWorth(telling);
    const isMost = (name: string) => {
      const own = telling.filter((word) => name.split(' ').some((each) => isFormOf(each, word)));
      const least = own.length === telling.length ? LEAST_WORDS : LEAST_BESIDE_OTHERS;
      return own.length >= least && sumWorth(own) >= worth / 2;
    };
    const words = listWords(text);
    const whole = words.join(' ');
    const contained = new Set([...unspaced].filter((name) => whole.includes(name)));
    for (let start = 0; start + LEAST_WORDS <= words.length; start++) {
      for (const title of byBeginning.get(beginningOf(words, start)) ?? []) {
        if (title.words.every((word, place) => word === words[start + place])) {
          contained.add(title.words.join(' '));
        }
      }
    }
    return [...contained].filter(isMost);
  }

  /** The conversations whose titles hold all words of a text that tell what it is about. */
  function findHolding(text: string): Set<string> {
    takeInAll();
    const [first, ...others] = readQueryWords(text);
    if (!first) return new Set();
    const found = new Set<Title>();
    for (const [word, those] of byWord) {
      if (isFormOf(word, first)) for (const title of those) found.add(title);
    }
    const holdsAll = ({ words }: Title) =>
      others.every((other) => words.some((word) => isFormOf(word, other)));
    return listConversations([...found].filter(holdsAll));
  }

  return { add, remove, prepare, findNamed, findHolding };
}

function createNameReader() {
  // The messages of a conversation follow each other.
  let last = { title: '', name: '' };
  return (entry: StoredEntry): { conversation: string; name: string } | undefined => {
    const conversation = conversationOf(entry);
    const title = conversation === undefined ? '' : readConversationTitle(entry);
    // A canvas of no project is called by its id.
    if (!title || title === conversation) return undefined;
    if (title !== last.title) last = { title, name: joinWords(title) };
    return { conversation: conversation!, name: last.name };
  };
}

function note(titles: Map<string, Set<Title>>, word: string, title: Title) {
  const others = titles.get(word);
  if (others) others.add(title);
  else titles.set(word, new Set([title]));
}

function forget(titles: Map<string, Set<Title>>, word: string, title: Title) {
  const others = titles.get(word);
  others?.delete(title);
  if (others?.size === 0) titles.delete(word);
}

const listConversations = (titles: readonly Title[]) =>
  new Set(titles.flatMap(({ conversations }) => [...conversations.keys()]));
const beginningOf = (words: readonly string[], start = 0) =>
  words.slice(start, start + LEAST_WORDS).join(' ');
const listWords = (text: string) => foldText(text).match(WORD) ?? [];
const joinWords = (text: string) => listWords(text).join(' ');
const sumWorth = (words: readonly QueryWord[]) => words.reduce((sum, { worth }) => sum + worth, 0);
