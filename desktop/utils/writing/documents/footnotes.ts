import type { TokenizerAndRendererExtension, Tokens } from 'marked';
import { escapeHtml } from '#shared/texts/escape-html.js';
import {
  createElement,
  isElement,
  type PageElement,
  walkElements,
} from '../../tools/web-pages/page-element.js';

const NAME = String.raw`\[\^([^\]\s]{1,100})\]`;
/** "[^1]" in the text. */
const MARK = new RegExp(`^${NAME}(?!\\()`);
/** "[^1]: The words of the note" on lines of its own, with further paragraphs where they are indented. */
const NOTE = new RegExp(
  `^ {0,3}${NAME}:[ \\t]*(.*(?:\\n(?! {0,3}(?:#|\\[\\^)).+)*(?:\\n+(?: {4}|\\t).+)*)\\n*`,
);
const NEXT_NOTE = new RegExp(`\\n {0,3}${NAME}:`);
const LONGEST_PARAGRAPH = 10_000;
/** An address that nothing else in a text has. It brings the name of a note through the cleaning of the HTML. */
export const NAMED_NOTE = '#^';

/** Reads both, for `numberFootnotes`. */
export const FOOTNOTES: TokenizerAndRendererExtension[] = [
  {
    name: 'footnoteMark',
    level: 'inline',
    start: (text) => text.indexOf('[^'),
    tokenizer(text) {
      const [raw, name] = MARK.exec(text) ?? [];
      return raw ? { type: 'footnoteMark', raw, name } : undefined;
    },
    renderer: ({ name }) => `<a href="${NAMED_NOTE}${escapeHtml(name)}">[^${escapeHtml(name)}]</a>`,
  },
  {
    name: 'footnote',
    level: 'block',
    // Only within the paragraph that it may end: a long text would be searched anew for each of its own.
    start(text) {
      const near = text.slice(0, LONGEST_PARAGRAPH);
      const end = near.indexOf('\n\n');
      const place = near.slice(0, end < 0 ? undefined : end).search(NEXT_NOTE);
      return place < 0 ? undefined : place + 1;
    },
    tokenizer(text) {
      const [raw, name, words = ''] = NOTE.exec(text) ?? [];
      if (!raw) return undefined;
      const tokens = this.lexer.blockTokens(words.replace(/^(?: {4}|\t)/gm, ''), []);
      return { type: 'footnote', raw, name, tokens };
    },
    renderer(token) {
      const { name, tokens = [] } = token as Tokens.Generic;
      return `<section href="${NAMED_NOTE}${escapeHtml(name)}">${this.parser.parse(tokens)}</section>`;
    },
  },
];

/**
 * Takes the notes out of a page, in the order in which the text calls them, and puts their numbers in the place of their
 * names. What is called nowhere, or written nowhere, stays as the author wrote it.
 */
export function numberFootnotes(page: PageElement): PageElement[] {
  const named = [...walkElements(page)].flatMap((element) => {
    const name = takeName(element);
    return name === undefined ? [] : [{ element, name }];
  });
  const written = named.filter(({ element }) => element.name === 'section');
  const marks = named.filter(({ element }) => element.name === 'a');
  const withinNotes = new Set(written.flatMap(({ element }) => [...walkElements(element)]));

  const notes = new Map<string, PageElement>();
  for (const { element, name } of marks) {
    const note = written.find((other) => other.name === name)?.element;
    if (note && !withinNotes.has(element)) notes.set(name, note);
  }
  const names = [...notes.keys()];
  for (const { element, name } of marks) if (notes.has(name)) writeNumber(element, names.indexOf(name) + 1);
  const taken = new Set(notes.values());
  for (const { element, name } of written) if (!taken.has(element)) writeName(element, name);
  removeElements(page, taken);
  return [...taken];
}

function writeNumber(mark: PageElement, number: number): void {
  const link = createElement('a');
  link.attributes.set('href', noteAddress(number));
  link.children = [String(number)];
  mark.name = 'sup';
  mark.children = [link];
}

/** Where the number of a note leads to in the same document. */
export function noteAddress(number: number): string {
  return `#note-${number}`;
}

/** The number of the note that a link leads to. */
export function readNoteAddress(address = ''): number | undefined {
  const [, number] = /^#note-(\d+)$/.exec(address) ?? [];
  return number === undefined ? undefined : Number(number);
}

function writeName({ children }: PageElement, name: string): void {
  const first = children.find(isElement);
  (first?.name === 'p' ? first.children : children).unshift(`[^${name}]: `);
}

function removeElements(within: PageElement, removed: Set<PageElement>): void {
  within.children = within.children.filter((child) => !isElement(child) || !removed.has(child));
  for (const child of within.children) if (isElement(child)) removeElements(child, removed);
}

/** The name that the reader has left, which is no address for anybody else. */
function takeName({ attributes }: PageElement): string | undefined {
  const address = attributes.get('href');
  if (!address?.startsWith(NAMED_NOTE)) return undefined;
  attributes.delete('href');
  return address.slice(NAMED_NOTE.length);
}
