/*
 * Turns the blocks and notes of a text into the paragraphs and tables of a Word document. Each
 * block is split into runs, which pass through `writeRuns`: it first sets pictures on lines of
 * their own, then gathers runs under their links, then writes each run as text, picture or note
 * mark. A block's direction and the width and letter size of its place travel down with the runs.
 * The body has to be written before the notes, and in order, because the writer remembers which
 * notes were already called.
 */
import {
  ExternalHyperlink,
  FootnoteReferenceRun,
  HeadingLevel,
  ImageRun,
  type IParagraphOptions,
  Paragraph,
  type ParagraphChild,
  Table,
  TableCell,
  TableRow,
  TextRun,
} from 'docx';
import type { TextDirection } from '#shared/texts/text-direction.js';
import type { PrintableText } from '../documents/printable-text.js';
import { type CellText, fitColumns, PICTURE_WORD } from '../documents/table-columns.js';
import { noteMissingImage } from '../export-images/missing-image.js';
import type { LoadedExportImage } from '../export-images/sanitize-raster.js';
import { LIST_DEPTHS, numberingFrom } from './docx-export-styles.js';
import { splitByDirection } from './split-by-direction.js';
import type { WordBlock } from './word-blocks.js';
import type { WordRun } from './word-runs.js';

export type WordText = Omit<PrintableText, 'html' | 'notes'> & {
  title: string;
  blocks: WordBlock[];
  /**
   * The first of these is note 1, the number that `note` of a run carries.
   */
  notes: WordBlock[][];
  /** By their sources, as far as they could be had. */
  images: Map<string, LoadedExportImage>;
};

/** What stretches of text have to fit into. */
type Place = {
  direction: TextDirection;
  /** In pixels. */
  width: number;
  /** Of the letters, in half points, where they are smaller than usual. */
  size?: number;
};

/** Between the margins, in twentieths of a point. */
const TEXT_WIDTH = 9026;
/**
 * An inch has 1440 twentieths of a point and 96 pixels.
 */
const TWENTIETHS_PER_PIXEL = 15;
const TEXT_SIZE = 22;
const LIST_INDENT = 720;
const QUOTE_INDENT = 360;
const QUOTE_BORDER = { style: 'single', size: 12, space: 12, color: 'CCCCCC' } as const;
const CELL_MARGIN = 100;
/** Where a table needs the whole page for its text: of its letters, which are smaller. */
const NARROW_CELL_MARGIN = 80;
/**
 * In pixels: 500 of them are 7500 twentieths, which stays within `TEXT_WIDTH`.
 */
const MAX_PICTURE_WIDTH = 500;
const MAX_PICTURE_HEIGHT = 700;
/** Lower ones are signs among the words. */
const LOWEST_PICTURE_APART = 48;

/** Writes the blocks of one document, in their order: a note belongs to the first place that calls it. */
export function createBlockWriter({ sources, images, direction: usual }: Omit<WordText, 'blocks' | 'notes'>) {
  // Shared by all blocks and notes of this writer, so each document needs a writer of its own.
  const calledNotes = new Set<number>();

  function writeBlock(block: WordBlock): (Paragraph | Table)[] {
    if (block.type === 'table') return writeTable(block);
    const { direction = usual } = block;
    const children = writeRuns(block.runs, { direction, width: MAX_PICTURE_WIDTH });
    const shared = { children, ...toParagraphDirection(direction) };
    if (block.type === 'heading') {
      const heading = HeadingLevel[`HEADING_${block.level as 1 | 2 | 3 | 4 | 5 | 6}`];
      return [new Paragraph({ ...shared, heading })];
    }
    return [new Paragraph({ ...shared, ...toPlace(block, direction) })];
  }

  /** Word allows no tables in notes, and opens no document with a note that is empty. */
  function writeNote(blocks: WordBlock[]): Paragraph[] {
    // A table becomes one line for each row here, its cells joined by " | ".
    const lines = blocks.flatMap(({ direction, ...block }) => {
      const runs = block.type === 'table' ? block.rows.map(joinCells) : [block.runs];
      return runs.map((runs) => ({ runs, direction }));
    });
    return (lines.length > 0 ? lines : [{ runs: [], direction: usual }]).map(
      ({ runs, direction = usual }, line) => {
        // After the number, which Word puts in front.
        const lead = line === 0 ? [{ text: ' ' }] : [];
        const children = writeRuns([...lead, ...runs], { direction, width: MAX_PICTURE_WIDTH });
        return new Paragraph({ children, style: 'FootnoteText', ...toParagraphDirection(direction) });
      },
    );
  }

  function writeTable({ columns, rows, direction = usual }: Extract<WordBlock, { type: 'table' }>) {
    const { shares, scale, isFull } = fitColumns(rows.map((cells) => cells.map(readCell)));
    // Rounded down, so that the columns together are never wider than the text: three equal ones
    // get 3008 each, 9024 in all.
    const columnWidths = shares.map((share) => Math.floor(TEXT_WIDTH * share));
    const margin = isFull ? Math.round(NARROW_CELL_MARGIN * scale) : CELL_MARGIN;
    const writeCell = (runs: WordRun[], column: number) => {
      // What remains between the margins, for pictures: a column of 3008 with margins of 100
      // leaves 187.2 pixels.
      const width = (columnWidths[column]! - 2 * margin) / TWENTIETHS_PER_PIXEL;
      // The size is set only where letters shrink: a scale of 0.7 makes 22 half points 15.
      const place = { direction, width, ...(scale < 1 && { size: Math.round(TEXT_SIZE * scale) }) };
      const align = columns[column];
      return new TableCell({
        width: { size: columnWidths[column]!, type: 'dxa' },
        margins: { top: 60, bottom: 60, left: margin, right: margin },
        children: [
          new Paragraph({
            ...(align !== 'start' && { alignment: align }),
            ...toParagraphDirection(direction),
            spacing: { after: 0 },
            children: writeRuns(runs, place),
          }),
        ],
      });
    };
    // The first row is repeated on each page that the table reaches, and a row moves to the next
    // page rather than being split.
    const table = new Table({
      columnWidths,
      ...(direction === 'rtl' && { visuallyRightToLeft: true }),
      rows: rows.map(
        (cells, row) =>
          new TableRow({ tableHeader: row === 0, cantSplit: true, children: cells.map(writeCell) }),
      ),
    });
    // Two tables without anything between them would be one.
    return [table, new Paragraph({ spacing: { after: 0 }, children: [] })];
  }

  /** Neighbours that lead to the same address are one link. */
  function writeRuns(stretches: WordRun[], place: Place): ParagraphChild[] {
    const runs = setPicturesApart(stretches);
    const children: ParagraphChild[] = [];
    for (let index = 0; index < runs.length; ) {
      const { link } = runs[index]!;
      // The first later run with another link ends the group; -1 means that the group reaches the
      // end. It is always past `index`, so the loop moves on.
      const end = runs.findIndex((run, other) => other > index && run.link !== link);
      const group = runs.slice(index, end < 0 ? undefined : end);
      const written = group.flatMap((run) => writeRun(run, place));
      children.push(
        ...(link ? [new ExternalHyperlink({ link: cleanWordText(link), children: written })] : written),
      );
      index += group.length;
    }
    return children;
  }

  /** On the screen a picture has a line of its own, also where the text goes on right after it. */
  function setPicturesApart(runs: WordRun[]): WordRun[] {
    // A picture that could not be had counts as height 0, so the words that replace it stay in the
    // line.
    const isApart = (run?: WordRun) =>
      run?.picture !== undefined && (images.get(sources[run.picture]!)?.height ?? 0) >= LOWEST_PICTURE_APART;
    const apart: WordRun[] = [];
    for (const run of runs) {
      // Looks at the last run that was kept, so several blank runs after a picture are all
      // dropped.
      const isAfterPicture = isApart(apart.at(-1));
      const text = isAfterPicture ? run.text.trimStart() : run.text;
      const isBlank = !text && run.picture === undefined && !run.break;
      if (isAfterPicture && isBlank) continue;
      // The first run needs no break, a note mark stays beside its picture, and a break that the
      // run already has is kept instead of adding another.
      const needsBreak = apart.length > 0 && !run.note && (isAfterPicture || isApart(run));
      apart.push({ ...run, text, ...(needsBreak && { break: run.break ?? 1 }) });
    }
    return apart;
  }

  function writeRun({ link, text, picture, note, ...format }: WordRun, place: Place): ParagraphChild[] {
    if (picture !== undefined) {
      const image = images.get(sources[picture]!);
      // A picture cannot carry a break itself, so an empty text run before it does.
      const breaks = format.break ? [new TextRun({ break: format.break })] : [];
      if (image) return [...breaks, writeImage(image, cleanWordText(text), place.width)];
      const missing = noteMissingImage(cleanWordText(text), sources[picture]!);
      return [new TextRun({ text: missing, italics: true, color: '888888', break: format.break })];
    }
    // Only the first call becomes a real footnote mark; later calls of the same note fall through
    // and are written as their own text.
    if (note && !calledNotes.has(note)) {
      calledNotes.add(note);
      return [new FootnoteReferenceRun(note)];
    }
    // The break goes with the first part alone. Otherwise a run of mixed directions would start a
    // new line at each change of direction.
    const look = { ...format, size: place.size, ...(link && { style: 'Hyperlink' }) };
    return splitByDirection(cleanWordText(text), place.direction).map(
      (part, index) =>
        new TextRun({
          ...look,
          text: part.text,
          ...(index > 0 && { break: undefined }),
          ...(part.isRightToLeft && { rightToLeft: true }),
        }),
    );
  }

  return { writeBlock, writeNote };
}

function toParagraphDirection(direction: TextDirection): IParagraphOptions {
  return direction === 'rtl' ? { bidirectional: true } : {};
}

function toPlace(
  { depth = 0, sign, isQuoted, isCentered }: Extract<WordBlock, { type: 'paragraph' }>,
  direction: TextDirection,
): IParagraphOptions {
  // Levels count from 0: depth 2 is level 1, and items deeper than `LIST_DEPTHS` share the last
  // level. Without a sign the level is not used.
  const level = Math.min(depth, LIST_DEPTHS) - 1;
  // A quoted paragraph at depth 2 gets 1440 + 360 = 1800. Paragraphs with a sign do not take this
  // indent.
  const left = depth * LIST_INDENT + (isQuoted ? QUOTE_INDENT : 0);
  return {
    ...(isQuoted && { border: { [direction === 'rtl' ? 'right' : 'left']: QUOTE_BORDER } }),
    ...(isCentered && { alignment: 'center' }),
    ...(sign === 'bullet' && { bullet: { level } }),
    ...(typeof sign === 'object' && {
      numbering: { reference: numberingFrom(sign.start), level, instance: sign.list },
    }),
    ...(!sign && left > 0 && { indent: { left } }),
  };
}

function joinCells(cells: WordRun[][]): WordRun[] {
  return cells.flatMap((runs, column) => (column > 0 ? [{ text: ' | ' }, ...runs] : runs));
}

function readCell(runs: WordRun[]): CellText {
  // A break counts as a blank, so that the words on both sides of it are measured apart.
  const texts = runs.map(
    (run) => (run.break ? ' ' : '') + (run.picture === undefined ? run.text : PICTURE_WORD),
  );
  // One bold run makes the whole cell count as bold, which rather gives a column too much room
  // than too little.
  return { text: texts.join(''), isBold: runs.some(({ bold }) => bold) };
}

function writeImage(
  { buffer, type, width, height }: LoadedExportImage,
  name: string,
  room: number,
): ImageRun {
  // The tighter limit wins and nothing is enlarged: 1000 by 2800 pixels in a room of 500 is scaled
  // by 0.25 to 250 by 700.
  const scale = Math.min(1, Math.min(room, MAX_PICTURE_WIDTH) / width, MAX_PICTURE_HEIGHT / height);
  // Keeps very flat pictures visible: a side of 3 pixels at a scale of 0.09 would round to 0.
  const toShown = (side: number) => Math.max(1, Math.round(side * scale));
  return new ImageRun({
    type,
    data: buffer,
    transformation: { width: toShown(width), height: toShown(height) },
    altText: { title: name, description: name, name },
  });
}

/** Pasted text may hold characters, and halves of some, for which Word refuses the whole document. */
export function cleanWordText(text: string): string {
  // With the `u` flag, `\p{Surrogate}` matches only halves without a partner, so whole emoji stay.
  // Tabs and line ends stay too.
  return text.replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff\p{Surrogate}]/gu, '');
}
