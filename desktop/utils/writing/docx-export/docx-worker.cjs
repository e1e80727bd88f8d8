// Runs as text in a thread of its own: loading the library alone would keep all requests waiting.
const { parentPort, workerData } = require('node:worker_threads');

/**
 * This script runs from text and has no folder of its own to find the library from, so the caller
 * sends the resolved path along with the content.
 */
const { writerPath, title, blocks, styles, numbering } = workerData;
const { Document, ExternalHyperlink, ImageRun, Packer, Paragraph, Table, TableCell, TableRow, TextRun } =
  require(writerPath);

/** Between the margins, in twentieths of a point. */
const TEXT_WIDTH = 9026;
/**
 * The indent is in twentieths of a point, so 360 is 18 points. The border's size is in eighths, so
 * 12 is a line of 1.5 points.
 */
const QUOTE = {
  indent: { left: 360 },
  border: { left: { style: 'single', size: 12, space: 12, color: 'CCCCCC' } },
};

/** Pasted text may hold characters for which Word refuses the whole document. */
function clean(text) {
  // Halves of surrogate pairs become U+FFFD first. Then control characters go, except tab, line
  // feed and carriage return.
  return text.toWellFormed().replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]/g, '');
}

/**
 * The style names the character style with the id Hyperlink in the styles handed in, so the two
 * must stay the same.
 */
function toRun({ link, text, ...format }) {
  if (!link) return new TextRun({ ...format, text: clean(text) });
  const label = new TextRun({ ...format, text: clean(text), style: 'Hyperlink' });
  return new ExternalHyperlink({ link: clean(link), children: [label] });
}

function toImage({ bytes, format, alt, width, height }) {
  const name = clean(alt);
  return new ImageRun({
    type: format,
    data: bytes,
    transformation: { width, height },
    altText: { title: name, description: name, name },
  });
}

function toTable({ columns, rows }) {
  const toCell = (runs, column) =>
    new TableCell({
      margins: { top: 60, bottom: 60, left: 100, right: 100 },
      children: [
        new Paragraph({ alignment: columns[column], spacing: { after: 0 }, children: runs.map(toRun) }),
      ],
    });
  // Widths are rounded down so that they never exceed the text: four columns get 2256 each, 9024
  // of 9026.
  const table = new Table({
    columnWidths: columns.map(() => Math.floor(TEXT_WIDTH / columns.length)),
    rows: rows.map((cells, row) => new TableRow({ tableHeader: row === 0, children: cells.map(toCell) })),
  });
  // Two tables without anything between them would be one.
  return [table, new Paragraph({ spacing: { after: 0 }, children: [] })];
}

/**
 * A table gives two elements and other blocks one, which is why the caller flattens the results.
 */
function toBlock(block) {
  if (block.type === 'table') return toTable(block);
  if (block.type === 'image') {
    return new Paragraph({ alignment: 'center', children: [toImage(block.image)] });
  }
  // Spreading false adds nothing, so each line counts only for its own type. The list number
  // serves as the instance: items with the same one count on, and a new one starts again.
  return new Paragraph({
    children: block.runs.map(toRun),
    ...(block.type === 'heading' && { heading: `Heading${block.level}` }),
    ...(block.type === 'bullet' && { bullet: { level: block.depth ?? 0 } }),
    ...(block.type === 'number' && {
      numbering: { reference: 'export-numbered', level: block.depth ?? 0, instance: block.list },
    }),
    ...(block.isCentered && { alignment: 'center' }),
    ...(block.isQuoted && QUOTE),
  });
}

const document = new Document({
  creator: 'Kestrelbay',
  lastModifiedBy: 'Kestrelbay',
  title: clean(title),
  styles,
  numbering,
  sections: [{ children: blocks.flatMap(toBlock) }],
});
Packer.toBuffer(document).then((bytes) => parentPort.postMessage(bytes));
