import { writeFormula } from '#base/text/write-formula.js';
import { ownValue } from '#shared/values/unknown-values.js';
import {
  countLetters,
  createElement,
  isBlock,
  isElement,
  isFormula,
  type PageElement,
  type PageNode,
} from './page-element.js';

export type ElementTree = ReturnType<typeof createElementTree>;

/** Real pages have less; others are made to break who reads them. */
const MAX_ELEMENTS = 100_000;
/** Deeper ones lie side by side. */
const MAX_DEPTH = 200;

/** Whatever is longer is made to keep its reader busy. */
const LONGEST_FORMULA = 20_000;

const EMPTY_ELEMENTS = toSet('area base br col embed hr img input link meta param source track wbr');
/** Nothing in them is markup but their own end. */
const TEXT_ELEMENTS = toSet('script style textarea title xmp');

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
const TABLE_PARTS = toSet('table thead tbody tfoot tr td th');
const CELL = toSet('td th table');
const FORMULA = toSet('math');
const NOTHING = new Set<string>();

/** Puts the tags of a page together, also where authors have left out or mixed up their ends. */
export function createElementTree() {
  const root = createElement('#page');
  const openElements = [root];
  let elementCount = 0;
  let hasFormulas = false;

  function open(element: PageElement, { isClosed = false } = {}): void {
    const { name } = element;
    const isText = TEXT_ELEMENTS.has(name);
    elementCount += 1;
    if (elementCount > MAX_ELEMENTS && !isText) {
      // What else the page says still counts, without its form.
      if (isBlock(element)) addText('\n');
      return;
    }
    if (ENDS_PARAGRAPH.has(name)) {
      closeNearest(PARAGRAPH.ended, PARAGRAPH.within);
      closeNearest(FORMULA, NOTHING);
    }
    const rule = ownValue(ENDED_BY, name);
    if (rule) closeNearest(rule.ended, rule.within);
    openElements.at(-1)!.children.push(element);
    // Browsers overlook the slash of "<div/>", but not within a formula.
    if (EMPTY_ELEMENTS.has(name) || (isClosed && (isText || openElements.some(isFormula)))) return;
    if (isText || openElements.length < MAX_DEPTH) openElements.push(element);
  }

  function addText(text: string): void {
    const { children } = openElements.at(-1)!;
    const last = children.at(-1);
    if (typeof last === 'string') children[children.length - 1] = last + text;
    else children.push(text);
  }

  function close(name: string): void {
    closeNearest(new Set([name]), TABLE_PARTS.has(name) ? NOTHING : CELL);
  }

  /** Ends the innermost of these elements with all that is open in it. */
  function closeNearest(names: Set<string>, within: Set<string>): void {
    for (let depth = openElements.length - 1; depth > 0; depth -= 1) {
      const { name } = openElements[depth]!;
      if (names.has(name)) closeDownTo(depth);
      if (names.has(name) || within.has(name)) return;
    }
  }

  function closeDownTo(depth: number): void {
    for (const element of openElements.splice(depth).reverse()) {
      if (hasFormulas) dropDrawnFormula(element);
      element.letters = countLetters(element);
      if (!isFormula(element) || element.letters.all > LONGEST_FORMULA) continue;
      hasFormulas = true;
      element.children = [writeFormula(element)];
      element.letters = countLetters(element);
    }
  }

  function finish(): PageElement {
    closeDownTo(0);
    return root;
  }

  return { open, addText, close, finish };
}

/** Many pages hold each formula twice: for programs, and drawn with single letters. */
function dropDrawnFormula(element: PageElement): void {
  const holdsFormula = (child: PageNode) =>
    isElement(child) && child.children.length === 1 && child.children.every(isFormula);
  if (!element.children.some(holdsFormula)) return;
  element.children = element.children.filter(
    (child) => !isElement(child) || child.attributes.get('aria-hidden') !== 'true',
  );
}

function toSet(names: string): Set<string> {
  return new Set(names.split(' '));
}
