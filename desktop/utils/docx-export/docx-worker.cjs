// Runs as text in a thread of its own: loading the library alone would keep all requests waiting.
const { parentPort, workerData } = require('node:worker_threads');

const { writerPath, title, blocks, styles, numbering } = workerData;
/**
 * Code that runs as text has no file of its own to resolve a package from, so the starting thread
 * hands over the path.
 */
const { Document, ExternalHyperlink, ImageRun, Packer, Paragraph, TextRun } = require(writerPath);

/** Pasted text may hold characters for which Word refuses the whole document. */
function clean(text) {
  // Lone surrogates become U+FFFD first; tabs and line breaks are kept.
  return text.toWellFormed().replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]/g, '');
}

/**
 * The remaining fields go to the library as run options, for linked and plain text alike.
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

function toParagraph(block) {
  if (block.type === 'image') {
    return new Paragraph({ alignment: 'center', children: [toImage(block.image)] });
  }
  // `instance` tells numbered lists apart, so a new `block.list` value starts counting afresh. The
  // reference has to match an entry in the `numbering` passed in.
  return new Paragraph({
    children: block.runs.map(toRun),
    ...(block.type === 'heading' && { heading: `Heading${block.level}` }),
    ...(block.type === 'bullet' && { bullet: { level: 0 } }),
    ...(block.type === 'number' && {
      numbering: { reference: 'export-numbered', level: 0, instance: block.list },
    }),
    ...(block.isCentered && { alignment: 'center' }),
  });
}

const document = new Document({
  creator: 'Kestrelbay',
  lastModifiedBy: 'Kestrelbay',
  title: clean(title),
  styles,
  numbering,
  sections: [{ children: blocks.map(toParagraph) }],
});
// Posting copies the bytes, and the receiver gets a plain Uint8Array, not a Buffer.
Packer.toBuffer(document).then((bytes) => parentPort.postMessage(bytes));
