/*
 * Turns HTML into a tree of elements. The tokenizer is fed one piece at a time, with a chance to
 * pause between pieces, and reports what it meets as positions. The callbacks of buildInto cut
 * names, texts and values out of the whole string by these positions, collect one tag at a time
 * and hand it to the tree, which decides on nesting.
 */
import { Tokenizer, type TokenizerCallbacks } from 'htmlparser2';
import type { WorkSlices } from '#base/processes/work-slices.js';
import { createElementTree, type ElementTree } from './element-tree.js';
import { createElement, type PageElement } from './page-element.js';

/** Read within a fraction of a millisecond. */
const PIECE_LENGTH = 16_384;

/** What tells a page's parts and facts apart; the others would only cost memory. */
const KEPT_ATTRIBUTES = new Set(
  (
    'align alt class colspan dir face id role hidden aria-hidden reversed rowspan span style start value type name property ' +
    'itemprop rel content datetime href src open close separators linethickness data-checked'
  ).split(' '),
);

/** Reads a page as browsers do, however carelessly it was written. */
export async function parseHtml(html: string, slices: WorkSlices): Promise<PageElement> {
  const tree = createElementTree();
  const tokenizer = new Tokenizer({}, buildInto(tree, html));
  for (let position = 0; position < html.length; position += PIECE_LENGTH) {
    if (slices.isOver()) await slices.next();
    // Pieces must follow each other without gap or overlap: the tokenizer counts positions over
    // all it was given, and buildInto uses them on the whole string.
    tokenizer.write(html.slice(position, position + PIECE_LENGTH));
  }
  // Must come before the tree is finished, as it hands over text that the tokenizer still holds
  // back.
  tokenizer.end();
  return tree.finish();
}

function buildInto(tree: ElementTree, html: string): TokenizerCallbacks {
  // The tag being read, shared by the callbacks below. The nameless one only stands in until the
  // first tag begins.
  let element = createElement('');
  let attribute = '';
  let value = '';
  const readName = (start: number, end: number) => html.slice(start, end).toLowerCase();
  const ignore = () => {};

  return {
    ontext: (start, end) => tree.addText(html.slice(start, end)),
    ontextentity: (codePoint) => tree.addText(String.fromCodePoint(codePoint)),
    onopentagname(start, end) {
      element = createElement(readName(start, end));
    },
    onattribname(start, end) {
      attribute = readName(start, end);
      value = '';
    },
    onattribdata(start, end) {
      // A value arrives in parts, split at its entities: "a &gt; b" comes as "a ", then ">"
      // through onattribentity, then " b".
      if (KEPT_ATTRIBUTES.has(attribute)) value += html.slice(start, end);
    },
    onattribentity(codePoint) {
      value += String.fromCodePoint(codePoint);
    },
    onattribend() {
      // An attribute without a value, such as "hidden", is kept with an empty one, so its presence
      // can still be told.
      if (KEPT_ATTRIBUTES.has(attribute)) element.attributes.set(attribute, value);
    },
    // Only here does a tag reach the tree, with its attributes complete. One that the page breaks
    // off, as in "One<a class="b", leaves nothing behind.
    onopentagend: () => tree.open(element),
    onselfclosingtag: () => tree.open(element, { isClosed: true }),
    onclosetag: (start, end) => tree.close(readName(start, end)),
    oncomment: ignore,
    oncdata: ignore,
    ondeclaration: ignore,
    onprocessinginstruction: ignore,
    onend: ignore,
  };
}
