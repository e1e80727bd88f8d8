import { isElement, type PageElement, type PageNode } from '../../tools/web-pages/page-element.js';
import { readNoteAddress } from '../documents/footnotes.js';

/** A stretch of text that looks alike, or a picture. */
export type WordRun = {
  text: string;
  bold?: boolean;
  italics?: boolean;
  strike?: boolean;
  underline?: object;
  highlight?: 'yellow';
  superScript?: boolean;
  subScript?: boolean;
  font?: string;
  color?: string;
  /** How many line breaks stand before it. */
  break?: number;
  /** The address that it leads to. */
  link?: string;
  /** The place of the picture that stands here, whose description is the text. */
  picture?: number;
  /** The number of the footnote that is called here. */
  note?: number;
};

const CODE_FONT = 'Consolas';

const FORMATS: Record<string, Partial<WordRun>> = {
  strong: { bold: true },
  b: { bold: true },
  em: { italics: true },
  i: { italics: true },
  del: { strike: true },
  s: { strike: true },
  strike: { strike: true },
  u: { underline: {} },
  ins: { underline: {} },
  mark: { highlight: 'yellow' },
  sup: { superScript: true },
  sub: { subScript: true },
  code: { font: CODE_FONT },
  kbd: { font: CODE_FONT },
};
/** Word would also open programs and files. */
const SAFE_LINK = /^(?:https?|mailto|tel):/i;

/** What stands within a paragraph, line by line. */
export function readLines(nodes: readonly PageNode[]): WordRun[][] {
  const lines: WordRun[][] = [[]];
  read(nodes, {});
  return lines.map(tidyLine);

  function read(nodes: readonly PageNode[], format: Partial<WordRun>): void {
    for (const node of nodes) {
      if (!isElement(node)) lines.at(-1)!.push({ ...format, text: node });
      else if (node.name === 'br') lines.push([]);
      else if (node.name === 'img') lines.at(-1)!.push({ ...format, ...readPicture(node) });
      else read(node.children, { ...format, ...readFormat(node) });
    }
  }
}

/** Code keeps all its blanks. */
export function readCode(element: PageElement): WordRun[][] {
  return textOf(element)
    .replace(/\n$/, '')
    .split('\n')
    .map((text) => [{ text, font: CODE_FONT }]);
}

/** One paragraph of several lines. */
export function joinLines(lines: WordRun[][]): WordRun[] {
  return lines.flatMap((line, index) => {
    const [first = { text: '' }, ...rest] = line;
    return index > 0 ? [{ ...first, break: 1 }, ...rest] : line;
  });
}

function readFormat({ name, attributes }: PageElement): Partial<WordRun> {
  const address = name === 'a' ? attributes.get('href') : undefined;
  const note = readNoteAddress(address);
  if (note) return { note };
  return address && SAFE_LINK.test(address) ? { link: address } : (FORMATS[name] ?? {});
}

function readPicture({ attributes }: PageElement): WordRun {
  return { text: attributes.get('alt') ?? '', picture: Number(attributes.get('src')) };
}

/** As browsers do it: many blanks count as one, and none at the ends of a line. */
function tidyLine(runs: WordRun[]): WordRun[] {
  const tidy: WordRun[] = [];
  for (const run of runs) {
    if (run.picture === undefined) {
      const last = tidy.at(-1);
      const isAfterBlank = !last || (last.picture === undefined && last.text.endsWith(' '));
      run.text = run.text.replace(/[ \t\n\r\f]+/g, ' ').replace(isAfterBlank ? /^ / : '', '');
    }
    if (run.text || run.picture !== undefined) tidy.push(run);
  }
  const last = tidy.at(-1);
  if (last?.picture === undefined && last?.text.endsWith(' ')) last.text = last.text.slice(0, -1);
  return tidy.filter(({ text, picture }) => text || picture !== undefined);
}

function textOf(element: PageElement): string {
  return element.children
    .map((child) => (isElement(child) ? (child.name === 'br' ? '\n' : textOf(child)) : child))
    .join('');
}
