/*
 * Turns Markdown into a flat list of blocks for a Word document. The lines are read once from top
 * to bottom: text is gathered until something ends it, and only then becomes a paragraph or list
 * item in the shape that was set when it began. Listings are collected apart, so that nothing in
 * them is read as Markdown. Pictures must be loaded beforehand: `listImageSources` names the
 * addresses, and `parseBlocks` looks them up in the map it is given.
 */
import { LIST_DEPTHS } from '../../../utils/writing/docx-export/docx-export-styles.js';
import { parseInlineRuns, TARGET } from '../../../utils/writing/docx-export/inline-runs.js';
import type { DocxBlock, DocxRun } from '../../../utils/writing/docx-export/write-docx.js';
import type { LoadedExportImage } from '../../../utils/writing/export-images/sanitize-raster.js';
import { readColumns, readRow } from './markdown-table.js';

const IMAGE = String.raw`!\[([^[\]]*)\]${TARGET}`;
/**
 * Two patterns from one source: this one finds pictures anywhere in a text, the next accepts a
 * line that holds nothing else.
 */
const IMAGES = new RegExp(IMAGE, 'g');
const IMAGE_LINE = new RegExp(`^${IMAGE}$`);
const HEADING = /^(#{1,6})\s+(.+)$/;
/**
 * Wants a space and some text after the mark, so "**bold**" and "---" are no items.
 */
const ITEM = /^(\s*)(?:[-*]|(\d+)\.)\s+(.+)$/;
/**
 * Takes all the marks at once, so a quote within a quote ends up on the same level.
 */
const QUOTE = /^ {0,3}(?:> ?)+/;
/** Of a listing, which ends with the same marks. */
const FENCE = /^\s*(`{3,}|~{3,})[^`]*$/;
const RULE = /^\s*(?:-{3,}|\*{3,})$/;

const MAX_IMAGE_WIDTH = 500;
const MAX_IMAGE_HEIGHT = 700;
const GREY = '888888';

/**
 * Gives the addresses exactly as written, repeats included. The map of loaded pictures has to use
 * the same strings as keys.
 */
export function listImageSources(markdown: string): string[] {
  return Array.from(markdown.matchAll(IMAGES), ([, , source]) => source!);
}

/** What the lines that are gathered will be. */
type Shape =
  | { type: 'paragraph'; isQuoted?: true }
  | { type: 'bullet'; depth: number }
  | { type: 'number'; depth: number; list: number };

type OpenItem = { indent: number; type: 'bullet' | 'number' };

/** The parts of a Word document, as the editor shows them. All else is text. */
export function parseBlocks(markdown: string, images: ReadonlyMap<string, LoadedExportImage>): DocxBlock[] {
  const blocks: DocxBlock[] = [];
  let shape: Shape = { type: 'paragraph' };
  let gathered: string[] = [];
  let fence = '';
  let listing: string[] = [];
  let isQuoted = false;
  let table: Extract<DocxBlock, { type: 'table' }> | null = null;
  /** The item that was read last, and those around it. */
  let items: OpenItem[] = [];
  /** The numbered list of each depth. */
  const lists: number[] = [];
  let listCount = 0;

  // Safe to call with nothing gathered: no block is added, but the shape is set back and an open
  // table is closed.
  function endParagraph(): void {
    const text = gathered.join('\n').trim();
    if (text) blocks.push({ ...shape, runs: parseInlineRuns(text).flatMap(breakLines) });
    gathered = [];
    shape = { type: 'paragraph', ...(isQuoted && { isQuoted }) };
    table = null;
  }

  /** Each line stays by itself, and a comment is no heading. */
  function endListing(): void {
    const runs = listing.map((text, index) => ({ text, font: 'Consolas', ...(index > 0 && { break: 1 }) }));
    if (runs.length > 0) blocks.push({ type: 'paragraph', runs });
    listing = [];
    fence = '';
  }

  function openItem(indent: number, number: string | undefined): Shape {
    const type = number === undefined ? 'bullet' : 'number';
    // An item lies within another if it is indented by at least two spaces more: after one at 0,
    // an indent of 1 is a neighbour and 3 is a child. The cut keeps the depth within the levels
    // that Word has styles for.
    const outer = items.filter((item) => item.indent + 1 < indent).slice(0, LIST_DEPTHS - 1);
    const depth = outer.length;
    // Has to be read before `items` is replaced in the next line, or it would compare the new item
    // with itself.
    const isNext = items[depth]?.type === type;
    items = [...outer, { indent, type }];
    if (type === 'bullet') return { type, depth };
    // Some write "1." before every item, and leave the counting to the program.
    if (lists[depth] === undefined || (Number(number) === 1 && !isNext)) lists[depth] = ++listCount;
    return { type, depth, list: lists[depth] };
  }

  function readBlock(line: string): DocxBlock | null {
    // Without a match, `source` is undefined and the line is tried as a heading and then as a
    // rule; null means that it is ordinary text.
    const [, alt = '', source] = IMAGE_LINE.exec(line) ?? [];
    if (source) return showImage(alt, images.get(source));
    const [, signs, title] = HEADING.exec(line) ?? [];
    if (signs) return { type: 'heading', level: signs.length, runs: parseInlineRuns(title!) };
    if (!RULE.test(line)) return null;
    return { type: 'paragraph', runs: [{ text: '—'.repeat(40), color: GREY }] };
  }

  function readLine(line: string): void {
    // A table shows itself in its second line, so the titles are already gathered as text by then
    // and are taken back out. Lines gathered before them become a paragraph of their own.
    const columns = gathered.length > 0 && readColumns(line, gathered.at(-1)!);
    if (columns) {
      const titles = readRow(gathered.pop()!, columns.length);
      endParagraph();
      table = {
        type: 'table',
        columns,
        rows: [titles.map((runs) => runs.map((run) => ({ ...run, bold: true })))],
      };
      // Goes into the list at once; later rows are added to the same object until `endParagraph`
      // lets go of it.
      return void blocks.push(table);
    }
    const [, indent, number, item] = ITEM.exec(line) ?? [];
    const block = readBlock(line);
    if (!line || block || item) endParagraph();
    if (block) {
      items = [];
      blocks.push(block);
    } else if (item) {
      // A tab counts as four spaces, so that both ways of indenting lead to the same depth.
      shape = openItem(indent!.replaceAll('\t', '    ').length, number);
      gathered = [item];
    } else if (table) {
      table.rows.push(readRow(line, table.columns.length));
    } else if (line) {
      // Text at the margin after an empty line ends the list, so a following "1." starts anew.
      // Indented text leaves the list open, and text right below an item is joined to it.
      if (gathered.length === 0 && !/^\s/.test(line)) items = [];
      gathered.push(line.trim());
    }
  }

  for (const written of markdown.split(/\r?\n/).map((text) => text.trimEnd())) {
    if (!fence && QUOTE.test(written) !== isQuoted) {
      // Turned before `endParagraph`, which still writes the gathered lines in their old shape but
      // sets the next one by the new value.
      isQuoted = !isQuoted;
      endParagraph();
    }
    const line = isQuoted ? written.replace(QUOTE, '') : written;
    const [, marks = ''] = FENCE.exec(line) ?? [];
    if (fence) {
      // A listing is closed by the same sign, at least as many times and with nothing after it:
      // "~~~~" closes "~~~", while "~~~sh" or backticks do not.
      if (marks.startsWith(fence) && line.trim() === marks) endListing();
      else listing.push(line);
    } else if (marks) {
      endParagraph();
      fence = marks;
    } else readLine(line);
  }
  endParagraph();
  // A listing that is never closed runs to the end of the text and is still written.
  endListing();
  return blocks;
}

/** A line of the editor is a line in Word: those of an address must not run into each other. */
function breakLines(run: DocxRun): DocxRun[] {
  // "a\nb" becomes two runs with the same formatting, the second with a break in front.
  return run.text.split('\n').map((text, index) => ({ ...run, text, ...(index > 0 && { break: 1 }) }));
}

function showImage(alt: string, image: LoadedExportImage | undefined): DocxBlock {
  if (!image) {
    const text = alt ? `[Image not available: ${alt}]` : '[Image not available]';
    return { type: 'paragraph', isCentered: true, runs: [{ text, italics: true, color: GREY }] };
  }
  // The tighter limit wins, and 1 keeps small pictures from growing: 1000 by 500 gives 0.5 and so
  // 500 by 250.
  const scale = Math.min(1, MAX_IMAGE_WIDTH / image.width, MAX_IMAGE_HEIGHT / image.height);
  // Very flat pictures would round to nothing: 3000 by 1 has a scale of one sixth, and its height
  // stays at 1.
  const toShown = (side: number) => Math.max(1, Math.round(side * scale));
  return {
    type: 'image',
    image: {
      bytes: image.buffer,
      format: image.type,
      alt,
      width: toShown(image.width),
      height: toShown(image.height),
    },
  };
}
