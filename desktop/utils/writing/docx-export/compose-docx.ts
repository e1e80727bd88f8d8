import { Document, Footer, Packer, PageNumber, Paragraph, TextRun } from 'docx';
import { cleanWordText, createBlockWriter, type WordText } from './block-writer.js';
import { createNumbering, writeStyles } from './docx-export-styles.js';

/** Only from the second page on: a letter of one page needs none. */
const PAGE_NUMBER = new Footer({
  children: [
    new Paragraph({
      alignment: 'center',
      children: [new TextRun({ children: [PageNumber.CURRENT], size: 18, color: '666666' })],
    }),
  ],
});

/** The bytes of a Word document in the look that all exports share. */
export function composeDocx(text: WordText): Promise<Uint8Array> {
  const { title, blocks, notes, language } = text;
  const starts = [...blocks, ...notes.flat()].flatMap((block) => {
    const sign = block.type === 'paragraph' ? block.sign : undefined;
    return sign && sign !== 'bullet' ? [sign.start] : [];
  });
  const writer = createBlockWriter(text);
  const children = blocks.flatMap((block) => writer.writeBlock(block));
  const document = new Document({
    creator: 'Kestrelbay',
    lastModifiedBy: 'Kestrelbay',
    title: cleanWordText(title),
    styles: writeStyles(language),
    numbering: createNumbering(starts),
    footnotes: Object.fromEntries(
      notes.map((note, index) => [index + 1, { children: writer.writeNote(note) }]),
    ),
    sections: [
      {
        properties: { titlePage: true },
        footers: { default: PAGE_NUMBER },
        // Without any paragraph it would be no valid document.
        children: children.length > 0 ? children : [new Paragraph({})],
      },
    ],
  });
  return Packer.toBuffer(document);
}
