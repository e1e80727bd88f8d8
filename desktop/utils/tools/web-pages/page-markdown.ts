import type { WorkSlices } from '#base/processes/work-slices.js';
import { joinStruck, writeForm } from '#shared/texts/letter-forms.js';
import { toLine } from '#shared/texts/to-line.js';
import { countShownColumns, placeCells } from '#shared/values/table-columns.js';
import {
  findElements,
  formOf,
  isBlock,
  isElement,
  isHeadingTool,
  isUnseen,
  joinTexts,
  type PageElement,
  textOfElement,
  walkElements,
} from './page-element.js';

/** Longer ones are no mark or power, but a page whose author has forgotten the end. */
const LONGEST_SHIFTED = 30;

/** Pages can write any number. */
const WIDEST_SPAN = 50;

/** With the empty ones: a single long row would otherwise make all others as long. */
const MOST_CELLS = 200_000;

/** These stand with an empty line around them. */
const SPACED = /^(?:h[1-6]|p|ul|ol|dl|blockquote|table|section|article|figure)$/;

/** What a part of a page says, with its headings, lists, tables and code, but without addresses and pictures. */
export async function toMarkdown(part: PageElement, slices: WorkSlices): Promise<string> {
  const lines: string[] = [];
  let line = '';
  let mark = '';
  let quoteDepth = 0;
  let struckDepth = 0;
  await write(part, 0);
  endLine();
  return lines
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();

  async function write(element: PageElement, listDepth: number, itemMark = '-'): Promise<void> {
    if (slices.isOver()) await slices.next();
    const { name, children } = element;
    if (name === 'pre') {
      const code = codeOf(element).replace(/^\n+/, '').trimEnd();
      return writeLines([`\`\`\`${languageOf(element)}`, code, '```']);
    }
    if (name === 'table') hideColumns(element);
    const table = name === 'table' && readTable(element);
    if (table) return writeLines(table);
    if (name === 'br') return endLine();
    const { shift, isStruck, font } = formOf(element);
    if (shift && element.letters.all <= LONGEST_SHIFTED) {
      line += writeForm(joinTexts(element), { shift, isStruck: isStruck || struckDepth > 0 }, line);
      return;
    }

    const isApart = SPACED.test(name) && !(listDepth > 0 && /^(?:ul|ol|p)$/.test(name));
    if (isBlock(element)) endLine(isApart);
    if (/^h[1-6]$/.test(name)) mark = `${'#'.repeat(Number(name[1]))} `;
    if (name === 'li') mark = `${'  '.repeat(Math.max(0, listDepth - 1))}${itemMark} ${boxOf(element)}`;
    const innerDepth = name === 'ul' || name === 'ol' ? listDepth + 1 : listDepth;
    const isReversed = element.attributes.has('reversed');
    let number = readNumber(element, 'start') ?? (isReversed ? countItems(element) : 1);
    if (name === 'blockquote') quoteDepth++;
    if (name === 'q') line += '“';
    if (isStruck) struckDepth++;
    for (const child of children) {
      if (!isElement(child)) line += writeForm(child, { isStruck: struckDepth > 0, font });
      else if (!isUnseen(child) && !isHeadingTool(child)) {
        const isNumbered = name === 'ol' && child.name === 'li';
        if (isNumbered) number = readNumber(child, 'value') ?? number;
        await write(child, innerDepth, isNumbered ? `${number}.` : '-');
        if (isNumbered) number += isReversed ? -1 : 1;
      }
    }
    if (isStruck) struckDepth--;
    if (name === 'q') line += '”';
    if (isBlock(element)) endLine();
    if (name === 'blockquote') quoteDepth--;
    if (isApart) lines.push('');
  }

  function endLine(isApart = false): void {
    const text = joinStruck(toLine(line));
    if (text) {
      addLine(mark + text);
      mark = '';
    }
    line = '';
    if (isApart) lines.push('');
  }

  function writeLines(block: string[]): void {
    endLine();
    lines.push('');
    for (const written of block) addLine(written);
    lines.push('');
  }

  function addLine(written: string): void {
    lines.push(written.replace(/^/gm, '> '.repeat(quoteDepth)));
  }
}

/** What stands before a task in a list of the notebook. */
function boxOf({ attributes }: PageElement): string {
  const checked = attributes.get('data-checked');
  return checked === undefined ? '' : `[${checked === 'true' ? 'x' : ' '}] `;
}

function readNumber({ attributes }: PageElement, name: string): number | null {
  const value = Number.parseInt(attributes.get(name) ?? '', 10);
  return Number.isNaN(value) ? null : value;
}

function countItems({ children }: PageElement): number {
  return children.filter((child) => isElement(child) && child.name === 'li').length;
}

/** Null for tables that only arrange a page. */
function readTable(table: PageElement): string[] | null {
  for (const { name } of walkElements(table)) if (name === 'table' || name === 'pre') return null;
  const rows = readRows(findElements(table, isSeenRow).map(seenCells));
  const width = Math.max(0, ...rows.map(({ length }) => length));
  if (rows.length < 2 || width < 2 || rows.length * width > MOST_CELLS) return null;
  const [head, ...others] = rows.map(
    (cells) => `| ${Array.from({ length: width }, (_, column) => cells[column] ?? '').join(' | ')} |`,
  );
  return [head!, `|${' --- |'.repeat(width)}`, ...others];
}

/** Leaves nothing to be seen of the columns that are hidden. */
function hideColumns(table: PageElement): void {
  const columns = findElements(table, ({ name }) => name === 'col');
  const hidden = columns.flatMap((column) => Array(readSpan(column, 'span')).fill(isUnseen(column)));
  if (!hidden.includes(true)) return;
  const rows = findElements(table, isSeenRow).map(seenCells);
  for (const [row, counts] of countShownColumns(rows.map(readSpans), hidden).entries()) {
    for (const [place, count] of counts.entries()) {
      rows[row]![place]!.attributes.set(count === 0 ? 'hidden' : 'colspan', String(count));
    }
  }
}

function isSeenRow(element: PageElement): boolean {
  return element.name === 'tr' && !isUnseen(element);
}

function seenCells(row: PageElement): PageElement[] {
  return row.children.filter((child) => isElement(child)).filter((cell) => !isUnseen(cell));
}

/**
 * Cells that span several columns or rows keep their place: a value may not slip below another title. None of a table that
 * is too large for any reader.
 */
function readRows(rows: PageElement[][]): string[][] {
  const spans = rows.map(readSpans);
  if (spans.flat().reduce((size, { columns, rows }) => size + columns * rows, 0) > MOST_CELLS) return [];
  const places = placeCells(spans);
  return rows.map((cells, row) => {
    const texts: string[] = [];
    for (const [index, cell] of cells.entries()) {
      texts[places[row]![index]!] = textOfElement(cell).replaceAll('|', '\\|');
    }
    return texts;
  });
}

function readSpans(cells: PageElement[]) {
  return cells.map((cell) => ({ columns: readSpan(cell, 'colspan'), rows: readSpan(cell, 'rowspan') }));
}

function readSpan(cell: PageElement, name: string): number {
  return Math.min(Math.max(readNumber(cell, name) ?? 1, 1), WIDEST_SPAN);
}

/** As pages name it in a class, such as "language-js". */
function languageOf(code: PageElement): string {
  for (const { attributes } of [code, ...walkElements(code)]) {
    const [, language] = /(?:^|\s)lang(?:uage)?-([\w+#.-]+)/.exec(attributes.get('class') ?? '') ?? [];
    if (language) return language;
  }
  return '';
}

/** Some pages put each line into an element of its own. */
function codeOf(element: PageElement): string {
  let code = '';
  for (const child of element.children) {
    if (!isElement(child)) code += child;
    else if (child.name === 'br') code += '\n';
    else if (!isUnseen(child)) {
      code += codeOf(child);
      if (isBlock(child) && !code.endsWith('\n')) code += '\n';
    }
  }
  return code;
}
