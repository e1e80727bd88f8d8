import { decodeHTML, decodeHTMLAttribute } from 'entities';
import type { WorkSlices } from '../../../../src/backend/base/processes/work-slices.js';
import { ownValue } from '../../../../src/shared/unknown-values.js';
import { countLetters, type PageElement } from './page-element.js';

/** Real pages have less of each; others are made to break who reads them. */
const MAX_DEPTH = 200;
const MAX_ELEMENTS = 100_000;
const MAX_ATTRIBUTES = 500;

const EMPTY_ELEMENTS = toSet('area base br col embed hr img input link meta param source track wbr');
/** Nothing in them is markup but their own end. */
const TEXT_ELEMENTS = toSet('script style textarea title xmp iframe noembed noframes');

const ENDS_PARAGRAPH = toSet(
  'address article aside blockquote details dialog div dl fieldset figcaption figure footer form h1 h2 h3 h4 h5 h6 header hr li main menu nav ol p pre section summary table ul dt dd',
);
/** Authors may leave out end tags: which elements each start tag ends, and the ones that it does not reach beyond. */
const ENDED_BY: Record<string, { ended: Set<string>; within: Set<string> }> = {
  li: { ended: toSet('li'), within: toSet('ul ol menu') },
  dt: { ended: toSet('dt dd'), within: toSet('dl') },
  dd: { ended: toSet('dt dd'), within: toSet('dl') },
  option: { ended: toSet('option'), within: toSet('select') },
  td: { ended: toSet('td th'), within: toSet('tr table') },
  th: { ended: toSet('td th'), within: toSet('tr table') },
  tr: { ended: toSet('tr'), within: toSet('table') },
  tbody: { ended: toSet('thead tbody'), within: toSet('table') },
  tfoot: { ended: toSet('thead tbody'), within: toSet('table') },
};
const PARAGRAPH = { ended: toSet('p'), within: toSet('td th table caption button object') };
const CELL = toSet('td th table');

/** What tells a page's parts and facts apart; the others would only cost memory. */
const KEPT_ATTRIBUTES = toSet(
  'class id role hidden aria-hidden style type name property itemprop rel content datetime',
);

const START_TAG = /<([a-z][^\s/>]*)/iy;
const END_TAG = /<\/([a-z][^\s/>]*)/iy;
const BETWEEN_ATTRIBUTES = /[\s/=]*/y;
const ATTRIBUTE = /([^\s/>=]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>"'][^\s>]*)))?/y;

/** Reads a page as browsers do, however carelessly it was written. Null for one that no person would read. */
export async function parseHtml(html: string, slices: WorkSlices): Promise<PageElement | null> {
  const root = createElement('#page');
  const open = [root];
  let elementCount = 0;
  let position = 0;

  while (position < html.length) {
    if (elementCount > MAX_ELEMENTS) return null;
    if (slices.isOver()) await slices.next();
    const start = html.indexOf('<', position);
    if (start < 0) break;
    addText(html.slice(position, start));
    position = readMarkup(start);
  }
  addText(html.slice(position));
  closeDownTo(0);
  return root;

  /** Answers where it ends. What the page never ends goes on to its last letter. */
  function readMarkup(start: number): number {
    const startTag = matchAt(START_TAG, html, start);
    if (startTag) return readElement(startTag[1]!.toLowerCase(), START_TAG.lastIndex);
    const endTag = matchAt(END_TAG, html, start);
    if (endTag) {
      closeElement(endTag[1]!.toLowerCase());
      return after('>', END_TAG.lastIndex);
    }
    if (html.startsWith('<!--', start)) return after('-->', start + 4);
    if (/[!?/]/.test(html.charAt(start + 1))) return after('>', start);
    addText('<');
    return start + 1;
  }

  function readElement(name: string, from: number): number {
    const element = createElement(name);
    elementCount += 1;
    let end = skipGap(from);
    for (let count = 0; html.charAt(end) !== '>'; count += 1) {
      const attribute = matchAt(ATTRIBUTE, html, end);
      // The tag never ends: browsers show none of it.
      if (!attribute || count > MAX_ATTRIBUTES) return html.length;
      const [, key = '', ...values] = attribute;
      if (KEPT_ATTRIBUTES.has(key.toLowerCase())) {
        const value = values.find((text) => text !== undefined) ?? '';
        element.attributes.set(key.toLowerCase(), decodeHTMLAttribute(value));
      }
      end = skipGap(ATTRIBUTE.lastIndex);
    }
    end += 1;
    endForgotten(name);
    open.at(-1)!.children.push(element);
    if (EMPTY_ELEMENTS.has(name)) return end;
    if (TEXT_ELEMENTS.has(name)) return readRawText(element, end);
    if (open.length < MAX_DEPTH) open.push(element);
    return end;
  }

  function readRawText(element: PageElement, from: number): number {
    const closing = new RegExp(`</${element.name}[\\s/>]`, 'gi');
    closing.lastIndex = from;
    const end = closing.exec(html)?.index ?? html.length;
    const text = html.slice(from, end);
    element.children.push(element.name === 'title' || element.name === 'textarea' ? decodeHTML(text) : text);
    return after('>', end);
  }

  function skipGap(from: number): number {
    matchAt(BETWEEN_ATTRIBUTES, html, from);
    return BETWEEN_ATTRIBUTES.lastIndex;
  }

  function endForgotten(name: string): void {
    if (ENDS_PARAGRAPH.has(name)) closeNearest(PARAGRAPH.ended, PARAGRAPH.within);
    const rule = ownValue(ENDED_BY, name);
    if (rule) closeNearest(rule.ended, rule.within);
  }

  function closeElement(name: string): void {
    closeNearest(new Set([name]), CELL.has(name) || /^t(?:r|head|body|foot)$/.test(name) ? NOTHING : CELL);
  }

  /** Ends the innermost of these elements with all that is open in it. */
  function closeNearest(names: Set<string>, within: Set<string>): void {
    for (let depth = open.length - 1; depth > 0; depth -= 1) {
      const { name } = open[depth]!;
      if (names.has(name)) closeDownTo(depth);
      if (names.has(name) || within.has(name)) return;
    }
  }

  function closeDownTo(depth: number): void {
    for (const element of open.splice(depth).reverse()) element.letters = countLetters(element);
  }

  function addText(text: string): void {
    const { children } = open.at(-1)!;
    const last = children.at(-1);
    if (typeof last === 'string') children[children.length - 1] = last + decodeHTML(text);
    else if (text) children.push(decodeHTML(text));
  }

  function after(mark: string, from: number): number {
    const end = html.indexOf(mark, from);
    return end < 0 ? html.length : end + mark.length;
  }
}

const NOTHING = new Set<string>();

function createElement(name: string): PageElement {
  return { name, attributes: new Map(), children: [], letters: { all: 0, linked: 0, prose: 0, inline: 0 } };
}

function matchAt(pattern: RegExp, text: string, position: number): RegExpExecArray | null {
  pattern.lastIndex = position;
  return pattern.exec(text);
}

function toSet(names: string): Set<string> {
  return new Set(names.split(' '));
}
