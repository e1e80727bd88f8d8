import { readConversationTitle } from '#shared/memory/conversation-title.js';
import { foldText, WORD } from '#shared/texts/fold-text.js';
import type { MemoryEntry } from '../records/memory-entry.js';
import { conversationOf } from '../records/search-indexes.js';
import { createWordReader, type WordPart } from './word-part.js';

/** A conversation and what it is called, as folded words with a blank between them. */
export type Named = { conversation: string; name: string };

/**
 * What the conversations of some records are called. Like the words of their texts, workers find it out, since to fill maps
 * with a hundred thousand titles takes long at every start.
 */
export type TitlePart = {
  words: WordPart;
  /** Each name with its conversation behind a tab, one after the other. */
  text: string;
  /** Where each of them ends. */
  ends: Uint32Array<ArrayBuffer>;
};

/** Reads one record after the other. */
export function createTitleReader() {
  const titles = new Set<string>();
  const words = createWordReader();
  const readName = createNameReader();

  function add(entry: MemoryEntry) {
    const named = readName(entry);
    if (!named) return;
    const title = `${named.name}\t${named.conversation}`;
    if (titles.has(title)) return;
    titles.add(title);
    words.addText(named.name);
  }

  function finish(): TitlePart {
    let end = 0;
    const ends = Uint32Array.from(titles, (title) => {
      end += title.length;
      return end;
    });
    return { words: words.finish(), text: [...titles].join(''), ends };
  }

  return { add, finish };
}

export function readTitle({ text, ends }: TitlePart, number: number): Named {
  const start = number > 0 ? ends[number - 1]! : 0;
  const tab = text.indexOf('\t', start);
  return { name: text.slice(start, tab), conversation: text.slice(tab + 1, ends[number]) };
}

export function createNameReader() {
  // The messages of a conversation follow each other.
  let last = { title: '', name: '' };
  return (entry: MemoryEntry): Named | undefined => {
    const conversation = conversationOf(entry);
    const title = conversation === undefined ? '' : readConversationTitle(entry);
    // A canvas of no project is called by its id.
    if (!title || title === conversation) return undefined;
    if (title !== last.title) last = { title, name: joinWords(title) };
    return last.name ? { conversation: conversation!, name: last.name } : undefined;
  };
}

export const joinWords = (text: string) => (foldText(text).match(WORD) ?? []).join(' ');
