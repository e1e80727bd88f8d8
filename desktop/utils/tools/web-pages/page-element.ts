import { joinStruck, type LetterForm, writeForm } from '#shared/texts/letter-forms.js';
import { readStyleFont } from '#shared/texts/symbol-fonts.js';
import { toLine } from '#shared/texts/to-line.js';

export type PageElement = {
  /** In small letters. */
  name: string;
  attributes: Map<string, string>;
  children: PageNode[];
  letters: Letters;
};

export type PageNode = PageElement | string;

/** How many letters an element shows. */
type Letters = {
  all: number;
  linked: number;
  /** In paragraphs of some length, which menus and teasers have none of. */
  prose: number;
  /** Those that belong to the paragraph around the element. */
  inline: number;
};

const BLOCKS = new Set(
  'address article aside blockquote body caption dd details dialog div dl dt fieldset figcaption figure footer form h1 h2 h3 h4 h5 h6 head header hr html li main menu nav ol p pre section summary table tbody td tfoot th thead tr ul #page'.split(
    ' ',
  ),
);
const UNSEEN = new Set(
  'script style noscript template svg title iframe noembed noframes textarea datalist head'.split(' '),
);

const SHORTEST_PROSE = 80;

export function createElement(name: string): PageElement {
  return { name, attributes: new Map(), children: [], letters: { all: 0, linked: 0, prose: 0, inline: 0 } };
}

export function isElement(node: PageNode): node is PageElement {
  return typeof node !== 'string';
}

export function isFormula(node: PageNode): boolean {
  return isElement(node) && node.name === 'math';
}

/** Whether it begins on a new line. */
export function isBlock({ name }: PageElement): boolean {
  return BLOCKS.has(name);
}

/** Whether no reader sees what is in it. */
export function isUnseen({ name, attributes, children }: PageElement): boolean {
  if (UNSEEN.has(name)) return true;
  // Some pages hide themselves until their scripts have run.
  if (attributes.size === 0 || name === 'html' || name === 'body') return false;
  const isHidden = attributes.has('hidden') || /display:\s*none/i.test(attributes.get('style') ?? '');
  // A formula that is shown as a picture.
  return isHidden && !children.some(isFormula);
}

/** What stands beside a heading without belonging to it: a link to the heading itself, or one to edit its section. */
export function isHeadingTool({ name, attributes, children }: PageElement): boolean {
  if (name === 'span') return attributes.get('class')?.includes('editsection') === true;
  return name === 'a' && children.length === 1 && /^\s*[#§¶]\s*$/.test(String(children[0]));
}

/** The element with other children, whose letters are counted already. */
export function withChildren(element: PageElement, children: PageNode[]): PageElement {
  return { ...element, children, letters: countLetters({ ...element, children }) };
}

/** From what its children hold, so that a page is counted in one pass. */
export function countLetters(element: PageElement): Letters {
  const sum: Letters = { all: 0, linked: 0, prose: 0, inline: 0 };
  if (isUnseen(element)) return sum;
  for (const child of element.children) {
    if (isElement(child)) {
      sum.all += child.letters.all;
      sum.linked += child.letters.linked;
      sum.prose += child.letters.prose;
      sum.inline += child.letters.inline;
    } else {
      const { length } = child.trim();
      sum.all += length;
      sum.inline += length;
    }
  }
  if (element.name === 'a') return { ...sum, linked: sum.all, inline: 0 };
  if (!isBlock(element)) return sum;
  if (sum.inline >= SHORTEST_PROSE || element.name === 'pre') sum.prose += sum.inline;
  return { ...sum, inline: 0 };
}

/** All elements within this one, as they stand in the page. */
export function* walkElements(within: PageElement): Generator<PageElement> {
  const waiting: PageNode[] = [within];
  for (let node = waiting.pop(); node !== undefined; node = waiting.pop()) {
    if (!isElement(node)) continue;
    if (node !== within) yield node;
    for (let place = node.children.length - 1; place >= 0; place -= 1) waiting.push(node.children[place]!);
  }
}

export function findElements(
  within: PageElement,
  isWanted: (element: PageElement) => boolean,
): PageElement[] {
  const found: PageElement[] = [];
  for (const element of walkElements(within)) if (isWanted(element)) found.push(element);
  return found;
}

/** What the look of an element says, where it says anything. */
export function formOf({ name, attributes }: PageElement): LetterForm {
  const style = attributes.get('style') ?? '';
  const isRaised = name === 'sup' || /vertical-align:\s*super/i.test(style);
  const isLowered = name === 'sub' || /vertical-align:\s*sub\b/i.test(style);
  return {
    shift: isRaised ? 'raised' : isLowered ? 'lowered' : undefined,
    isStruck: /^(?:s|strike|del)$/.test(name) || /line-through/i.test(style),
    font: attributes.get('face') ?? readStyleFont(style),
  };
}

/** The words of an element on one line. */
export function textOfElement(element: PageElement): string {
  return joinStruck(toLine(joinTexts(element)));
}

/** The same as a piece of a text that goes on. */
export function joinTexts(element: PageElement): string {
  let text = '';
  for (const child of element.children) {
    if (!isElement(child)) text += child;
    else if (!isUnseen(child) && !isHeadingTool(child)) {
      const words = writeForm(joinTexts(child), formOf(child), text);
      text +=
        isBlock(child) || child.name === 'br' ? ` ${words} ` : child.name === 'q' ? `“${words}”` : words;
    }
  }
  return text;
}
