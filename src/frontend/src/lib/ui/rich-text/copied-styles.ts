/** Word's name for what makes a paragraph a heading. A browser reads only names that it knows, and such with two dashes. */
const WRITTEN_LEVEL = /\bmso-outline-level/g;
const LEVEL = '--outline-level';

/** What a style sheet can say about words that the editor keeps, or has to know to read them. */
const FORMATS = [
  'display',
  'font-family',
  'font-style',
  'font-weight',
  'text-align',
  'text-decoration',
  'vertical-align',
  LEVEL,
];

/**
 * Office programs and mails often say in a style sheet of their own which words are bold, struck out or hidden. The editor
 * asks each element, so here each one learns it.
 */
export function writeOutStyles(body: HTMLElement): void {
  const styles = new Map<HTMLElement, Record<string, string>>();
  const rules = [...body.ownerDocument.querySelectorAll('style')].flatMap(listRules);
  // Of two rules, the one that names a class holds, and otherwise the later one.
  rules.sort((one, other) => countClasses(one) - countClasses(other));
  for (const { selectorText, style } of rules) {
    const formats = FORMATS.map((name) => [name, style.getPropertyValue(name).trim()]).filter(
      ([, value]) => value,
    );
    if (formats.length === 0) continue;
    for (const element of body.querySelectorAll<HTMLElement>(selectorText)) {
      styles.set(element, { ...styles.get(element), ...Object.fromEntries(formats) });
    }
  }
  for (const [element, formats] of styles) {
    const own = element.getAttribute('style') ?? '';
    // Some programs write an alignment of its own in the old way, which counts no less to them.
    const isAligned = element.hasAttribute('align');
    const added = Object.entries(formats).filter(
      ([name]) => !element.style.getPropertyValue(name) && !(isAligned && name === 'text-align'),
    );
    // Set one by one, they would cost the element what only office programs understand.
    element.setAttribute('style', [own, ...added.map((format) => format.join(':'))].join(';'));
  }
}

function listRules({ textContent }: HTMLStyleElement): CSSStyleRule[] {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(textContent.replace(WRITTEN_LEVEL, LEVEL));
  return [...sheet.cssRules].filter((rule) => rule instanceof CSSStyleRule);
}

function countClasses({ selectorText }: CSSStyleRule): number {
  return selectorText.split(',', 1)[0]!.match(/[.#:[]/g)?.length ?? 0;
}

/** Says that a text comes from an office program other than Word, and not from a page of the web. */
export const OFFICE = 'meta[name="generator" i][content*="office" i]';

/** Office programs write headings of somebody's own making, and titles, as paragraphs. */
export function restoreHeadings(body: HTMLElement): void {
  const titles = body.ownerDocument.querySelector(OFFICE) ? 'p.MsoTitle, p.title' : 'p.MsoTitle';
  for (const paragraph of body.querySelectorAll<HTMLElement>(`p[style*="${LEVEL}"], ${titles}`)) {
    const level = Math.min(Number.parseInt(paragraph.style.getPropertyValue(LEVEL) || '1', 10), 6);
    if (!level) continue;
    const heading = body.ownerDocument.createElement(`h${level}`);
    heading.style.textAlign = paragraph.style.textAlign;
    heading.append(...paragraph.childNodes);
    paragraph.replaceWith(heading);
  }
}

/** Programs and browsers write out how links and headings look anyway. */
export function removeObviousFormats(body: HTMLElement): void {
  const isLink = (line: Element) =>
    line.closest('a') || line.querySelector('a')?.textContent === line.textContent;
  for (const line of body.querySelectorAll('u')) if (isLink(line)) line.replaceWith(...line.childNodes);
  for (const line of body.querySelectorAll<HTMLElement>('[style*="underline" i]')) {
    if (isLink(line)) line.style.textDecoration = line.style.textDecorationLine.replace('underline', '');
  }
  for (const heading of body.querySelectorAll<HTMLElement>('h1, h2, h3, h4, h5, h6, th')) {
    heading.style.fontWeight = '';
    heading.style.fontStyle = '';
  }
  // The editor knows only by its number what is not bold.
  for (const calm of body.querySelectorAll<HTMLElement>('[style*="font-weight" i]:not(b)')) {
    if (calm.style.fontWeight === 'normal') calm.style.fontWeight = '400';
  }
}
