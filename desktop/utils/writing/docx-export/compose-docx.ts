import {
  Document,
  ExternalHyperlink,
  HeadingLevel,
  ImageRun,
  type IParagraphOptions,
  Packer,
  Paragraph,
  type ParagraphChild,
  Table,
  TableCell,
  TableRow,
  TextRun,
} from 'docx';
import type { LoadedExportImage } from '../export-images/sanitize-raster.js';
import { createNumbering, GOOGLE_DOCS_STYLES, LIST_DEPTHS, numberingFrom } from './docx-export-styles.js';
import type { WordBlock } from './word-blocks.js';
import type { WordRun } from './word-runs.js';

/** Undefined where one could not be had, which the document says in its place. */
type Pictures = (LoadedExportImage | undefined)[];

/** Between the margins, in twentieths of a point. */
const TEXT_WIDTH = 9026;
const LIST_INDENT = 720;
const QUOTE_INDENT = 360;
const QUOTE_BORDER = { left: { style: 'single', size: 12, space: 12, color: 'CCCCCC' } } as const;
const MAX_PICTURE_WIDTH = 500;
const MAX_PICTURE_HEIGHT = 700;

/** The bytes of a Word document in the look that all exports share. */
export function composeDocx(title: string, blocks: WordBlock[], pictures: Pictures): Promise<Uint8Array> {
  const starts = blocks.flatMap((block) => {
    const sign = block.type === 'paragraph' ? block.sign : undefined;
    return sign && sign !== 'bullet' ? [sign.start] : [];
  });
  const children = blocks.map((block) => toElement(block, pictures));
  const document = new Document({
    creator: 'Kestrelbay',
    lastModifiedBy: 'Kestrelbay',
    title: clean(title),
    styles: GOOGLE_DOCS_STYLES,
    numbering: createNumbering(starts),
    // Without any paragraph it would be no valid document.
    sections: [{ children: children.length > 0 ? children.flat() : [new Paragraph({})] }],
  });
  return Packer.toBuffer(document);
}

function toElement(block: WordBlock, pictures: Pictures): (Paragraph | Table)[] {
  if (block.type === 'table') return toTable(block, pictures);
  const children = toChildren(block.runs, pictures);
  if (block.type === 'heading') {
    const heading = HeadingLevel[`HEADING_${block.level as 1 | 2 | 3 | 4 | 5 | 6}`];
    return [new Paragraph({ children, heading })];
  }
  return [new Paragraph({ children, ...toPlace(block) })];
}

function toPlace({
  depth = 0,
  sign,
  isQuoted,
  isCentered,
}: Extract<WordBlock, { type: 'paragraph' }>): IParagraphOptions {
  const level = Math.min(depth, LIST_DEPTHS) - 1;
  const left = depth * LIST_INDENT + (isQuoted ? QUOTE_INDENT : 0);
  return {
    ...(isQuoted && { border: QUOTE_BORDER }),
    ...(isCentered && { alignment: 'center' }),
    ...(sign === 'bullet' && { bullet: { level } }),
    ...(typeof sign === 'object' && {
      numbering: { reference: numberingFrom(sign.start), level, instance: sign.list },
    }),
    ...(!sign && left > 0 && { indent: { left } }),
  };
}

function toTable({ columns, rows }: Extract<WordBlock, { type: 'table' }>, pictures: Pictures) {
  const toCell = (runs: WordRun[], column: number) =>
    new TableCell({
      margins: { top: 60, bottom: 60, left: 100, right: 100 },
      children: [
        new Paragraph({
          alignment: columns[column],
          spacing: { after: 0 },
          children: toChildren(runs, pictures),
        }),
      ],
    });
  const table = new Table({
    columnWidths: columns.map(() => Math.floor(TEXT_WIDTH / columns.length)),
    rows: rows.map((cells, row) => new TableRow({ tableHeader: row === 0, children: cells.map(toCell) })),
  });
  // Two tables without anything between them would be one.
  return [table, new Paragraph({ spacing: { after: 0 }, children: [] })];
}

/** Neighbours that lead to the same address are one link. */
function toChildren(runs: WordRun[], pictures: Pictures): ParagraphChild[] {
  const children: ParagraphChild[] = [];
  for (let index = 0; index < runs.length; ) {
    const { link } = runs[index]!;
    const end = runs.findIndex((run, place) => place > index && run.link !== link);
    const group = runs.slice(index, end < 0 ? undefined : end).map((run) => toRun(run, pictures));
    children.push(...(link ? [new ExternalHyperlink({ link: clean(link), children: group })] : group));
    index += group.length;
  }
  return children;
}

function toRun({ link, text, picture, ...format }: WordRun, pictures: Pictures): ParagraphChild {
  const image = picture === undefined ? undefined : pictures[picture];
  if (image) return toImage(image, clean(text));
  if (picture !== undefined) {
    const note = text ? `[Image not available: ${clean(text)}]` : '[Image not available]';
    return new TextRun({ text: note, italics: true, color: '888888', break: format.break });
  }
  return new TextRun({ ...format, text: clean(text), ...(link && { style: 'Hyperlink' }) });
}

function toImage({ buffer, type, width, height }: LoadedExportImage, name: string): ImageRun {
  const scale = Math.min(1, MAX_PICTURE_WIDTH / width, MAX_PICTURE_HEIGHT / height);
  const toShown = (side: number) => Math.max(1, Math.round(side * scale));
  return new ImageRun({
    type,
    data: buffer,
    transformation: { width: toShown(width), height: toShown(height) },
    altText: { title: name, description: name, name },
  });
}

/** Pasted text may hold characters, and halves of some, for which Word refuses the whole document. */
function clean(text: string): string {
  return text.replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff\p{Surrogate}]/gu, '');
}
