/*
 * Flattens the element tree of a page into the headings, paragraphs and tables of a Word document.
 * Two functions call each other down the tree: one gathers loose text into paragraphs, the other
 * decides what a block element becomes. What surrounds a block, such as a quote, a direction or
 * the depth of lists, is handed down as a plain object and copied onto the paragraphs, since the
 * result has no nesting. The counter for numbered lists is the only state that lasts through a
 * whole call.
 */
import type { TextDirection } from '#shared/texts/text-direction.js';
import { isBlock, isElement, type PageElement, type PageNode } from '../../tools/web-pages/page-element.js';
import { joinLines, readCode, readLines, type WordRun } from './word-runs.js';

export type WordBlock =
  | { type: 'heading'; level: number; runs: WordRun[]; direction?: TextDirection }
  | ({ type: 'paragraph'; isCentered?: boolean; runs: WordRun[] } & Surroundings)
  | { type: 'table'; columns: WordColumn[]; rows: WordRun[][][]; direction?: TextDirection };

/** Where the text of its cells stands. */
type WordColumn = 'start' | 'left' | 'center' | 'right';

/**
 * Handed down while reading and spread into each paragraph. The sign is the exception: it is set
 * on a finished paragraph and not handed down, or each paragraph of an item would get one.
 */
type Surroundings = {
  /** How it is read, if that is told. */
  direction?: TextDirection;
  isQuoted?: boolean;
  /** How many lists are around it. */
  depth?: number;
  /** Before the first paragraph of an item. */
  sign?: 'bullet' | WordNumber;
};

/** Items of the same list are numbered on, also with other blocks between them. */
type WordNumber = { list: number; start: number };

const RULE: WordRun = { text: '—'.repeat(40), color: '888888' };

/** What a text consists of in Word, as the editor shows it. */
export function toWordBlocks(page: PageElement): WordBlock[] {
  // Made anew for each page, so list numbers are unique only within one result.
  const pickNumber = createNumbers();
  return readBlocks(page.children, {});

  // Neighbouring inline nodes share a paragraph until a block interrupts them:
  // "a<b>b</b><p>c</p>d" gives the three paragraphs "ab", "c" and "d". Blanks between blocks give
  // none.
  function readBlocks(nodes: readonly PageNode[], around: Surroundings): WordBlock[] {
    const blocks: WordBlock[] = [];
    let inline: PageNode[] = [];
    const endParagraph = () => {
      blocks.push(...toParagraphs(readLines(inline), around));
      inline = [];
    };
    for (const node of nodes) {
      if (!isElement(node) || !isBlock(node)) inline.push(node);
      else {
        // The text before the block has to be written first, or it would land behind it.
        endParagraph();
        blocks.push(...readBlock(node, around));
      }
    }
    endParagraph();
    return blocks;
  }

  function readBlock(element: PageElement, outside: Surroundings): WordBlock[] {
    const { name, children, attributes } = element;
    const around = { ...outside, ...readDirection(attributes.get('dir')) };
    // A heading takes only the direction along; quotes and list depth around it are dropped.
    if (/^h[1-6]$/.test(name)) {
      const { direction } = around;
      return [{ type: 'heading', level: Number(name[1]), runs: joinLines(readLines(children)), direction }];
    }
    switch (name) {
      case 'ul':
      case 'ol':
        return readList(element, around);
      case 'blockquote':
        return readBlocks(children, { ...around, isQuoted: true });
      case 'pre':
        return [{ ...around, type: 'paragraph', runs: joinLines(readCode(element)) }];
      case 'hr':
        return [{ ...around, type: 'paragraph', runs: [RULE] }];
      case 'table':
        return readTable(element, around);
      default:
        // Elements such as p and div leave no trace of their own; only their content counts.
        return readBlocks(children, around);
    }
  }

  function readList(list: PageElement, { depth = 0, ...around }: Surroundings): WordBlock[] {
    const items = list.children.filter(isElement);
    const start = Number(list.attributes.get('start') ?? 1);
    // The number is picked before the items are read, so an outer list gets a lower one than the
    // lists within it. Depth is 0 for the outermost list here, but its items carry 1.
    const sign = list.name === 'ul' ? 'bullet' : pickNumber(depth, start, items.length);
    return items.flatMap((item) => {
      const [first, ...others] = readBlocks(item.children, { ...around, depth: depth + 1 });
      const place = { ...around, depth: depth + 1, sign } as const;
      // A list may be the first thing in an item.
      if (first?.type === 'paragraph' && !first.sign) return [{ ...first, ...place }, ...others];
      // When the item begins with a heading, a table or a paragraph that already has a sign, an
      // empty paragraph carries this item's sign. An empty item gets one too.
      return [{ type: 'paragraph', runs: [], ...place }, ...(first ? [first] : []), ...others];
    });
  }

  function readTable(table: PageElement, { direction }: Surroundings): WordBlock[] {
    const rows = findRows(table).filter((cells) => cells.length > 0);
    const width = Math.max(0, ...rows.map(({ length }) => length));
    if (width === 0) return [];
    // The first row decides how columns are aligned, the longest how many there are. With rows of
    // two and three cells, the third column stands at "start" and the first row gets an empty
    // third cell.
    const columns = Array.from({ length: width }, (_, column) => toColumn(rows[0]![column]));
    const readCell = (cell: PageElement | undefined) => {
      const blocks = readBlocks(cell?.children ?? [], {});
      // A cell becomes a single paragraph: each block in it is a line, and so is each cell of a
      // table within it.
      const lines = blocks.flatMap((block) => ('runs' in block ? [block.runs] : block.rows.flat()));
      return joinLines(lines).map((run) => (cell?.name === 'th' ? { ...run, bold: true } : run));
    };
    return [
      {
        type: 'table',
        columns,
        direction,
        rows: rows.map((cells) => columns.map((_, column) => readCell(cells[column]))),
      },
    ];
  }
}

/** Cells that stand outside of all rows are one of their own. */
function findRows(table: PageElement): PageElement[][] {
  const rows: PageElement[][] = [];
  let loose: PageElement[] = [];
  for (const part of table.children.filter(isElement)) {
    if (part.name === 'td' || part.name === 'th') {
      // The array is added while still empty and filled afterwards, so later neighbours join the
      // same row. Any other element ends it: td, td, tr gives two rows.
      if (loose.length === 0) rows.push(loose);
      loose.push(part);
    } else {
      loose = [];
      rows.push(...(part.name === 'tr' ? [part.children.filter(isElement)] : findRows(part)));
    }
  }
  return rows;
}

/** A picture that has a line to itself stands in the middle of the page. */
function toParagraphs(lines: WordRun[][], around: Surroundings): WordBlock[] {
  const paragraphs: WordBlock[] = [];
  let text: WordRun[][] = [];
  const endText = () => {
    const hasWords = (line: WordRun[]) => line.length > 0;
    // Empty lines go at both ends but stay in the middle. Without any words the indexes are -1 and
    // 0, which gives an empty slice.
    const written = text.slice(text.findIndex(hasWords), text.findLastIndex(hasWords) + 1);
    if (written.length > 0) paragraphs.push({ ...around, type: 'paragraph', runs: joinLines(written) });
    text = [];
  };
  for (const line of lines) {
    // A picture with text beside it stays in its line; only one that is the sole run gets a
    // paragraph.
    if (line.length !== 1 || line[0]!.picture === undefined) text.push(line);
    else {
      endText();
      paragraphs.push({ ...around, type: 'paragraph', isCentered: true, runs: line });
    }
  }
  endText();
  return paragraphs;
}

/** A list that begins where the one before has ended goes on with it. */
function createNumbers(): (depth: number, start: number, length: number) => WordNumber {
  const latest: { number: WordNumber; next: number }[] = [];
  let count = 0;
  return (depth, start, length) => {
    const last = latest[depth];
    // After three items from 1, a list at the same depth that starts with 4 keeps the first one's
    // number, and one that starts with 5 gets a new one. A start of 1 is never a continuation,
    // even behind an empty list.
    const number = start > 1 && last?.next === start ? last.number : { list: ++count, start };
    latest[depth] = { number, next: start + length };
    return number;
  };
}

function toColumn(cell: PageElement | undefined): WordColumn {
  const align = cell?.attributes.get('align');
  return align === 'center' || align === 'right' || align === 'left' ? align : 'start';
}

/**
 * Without a valid value the result has no key at all, so spreading it keeps the direction from
 * outside.
 */
function readDirection(direction: string | undefined): Pick<Surroundings, 'direction'> {
  return direction === 'rtl' || direction === 'ltr' ? { direction } : {};
}
