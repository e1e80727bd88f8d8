/*
 * Turns the XML parts of a Word archive into one text: the main part first, then footnotes, then
 * endnotes, parted by blank lines. The styles, lists, comments and graphics they refer to are
 * loaded beforehand and shared by them all. While a part is read, state variables remember the
 * current run, properties, row and cell. Letters, signs and marks go through the paragraphs, cells
 * and rows straight to the writer, which gives the text of that part at the end.
 */
import { joinStruck, type LetterForm, writeForm } from '#shared/texts/letter-forms.js';
import type { DocumentParts } from '../document-parts.js';
import { findContent } from './content-types.js';
import { type GraphicTexts, readGraphicTexts } from './graphics-text.js';
import { readXml } from './read-xml.js';
import { readRelations } from './relations.js';
import { createTextWriter } from './text-writer.js';
import { readWordComments } from './word-comments.js';
import { readForm, readWordForms, type WordForms } from './word-forms.js';
import { readWordLists, type WordLists } from './word-lists.js';
import { createWordParagraphs } from './word-paragraphs.js';

/** What the readers of a Word document see, with its notes at the end. Null when the archive holds none. */
export async function readWordText(parts: DocumentParts): Promise<string | null> {
  const contents = await findContent(parts, 'wordprocessingml');
  // When the content types name no main part, the usual path is tried.
  const main = contents.get('document.main')?.[0] ?? 'word/document.xml';
  const document = await parts.read(main);
  if (document === null) return null;
  const readPart = async (type: string) => (await parts.read(contents.get(type)?.[0] ?? '')) ?? '';
  const styles = await readPart('styles');
  const surroundings: Surroundings = {
    lists: readWordLists(await readPart('numbering'), styles),
    forms: readWordForms(styles),
    comments: readWordComments(await readPart('comments')),
    notes: new Map(),
    graphics: await readGraphicTexts(parts, await readRelations(parts, main)),
  };
  // Has to come before the notes: reading the main part fills `notes` with numbers, which the
  // parts below look up. The other way round, their marks would read `[^undefined]:`.
  const texts = [readSeenText(document, surroundings)];
  for (const name of [...(contents.get('footnotes') ?? []), ...(contents.get('endnotes') ?? [])])
    texts.push(readSeenText((await parts.read(name)) ?? '', surroundings));
  return joinStruck(texts.join('\n\n'));
}

/** Text that was deleted or moved, what fields ask for, settings, and copies for older programs. */
const HIDDEN = new Set(
  'delText moveFrom instrText delInstrText pPrChange rPrChange tabs positionH positionV sizeRelH sizeRelV Fallback'.split(
    ' ',
  ),
);

const SIGNS: Record<string, string> = { tab: '\t', ptab: '\t', br: '\n', cr: '\n', noBreakHyphen: '\u2011' };

type Surroundings = {
  lists: WordLists;
  forms: WordForms;
  comments: Map<string, string>;
  /** The numbers of footnotes and endnotes, which a document only numbers when it is shown. */
  notes: Map<string, number>;
  graphics: GraphicTexts;
};

function readSeenText(xml: string, { lists, forms, comments, notes, graphics }: Surroundings): string {
  const writer = createTextWriter();
  const paragraphs = createWordParagraphs(writer, lists, forms);
  let note = '';
  let isText = false;
  /** Whose properties are being read: a paragraph's or a row's. */
  let properties = '';
  let form: LetterForm = {};
  /** Of the letters among which a box with more text stands. */
  const outerForms: LetterForm[] = [];
  let before = '';
  /** How many columns the cell takes. */
  let span = 1;
  /** Whether the row was deleted, or is hidden. */
  let isRowGone = false;

  // A symbol may bring its own font; without one, that of the run counts.
  function add(text: string, font = form.font): void {
    paragraphs.add(writeForm(text, { ...form, font }, before));
  }

  readXml(xml, {
    open(name, attributes) {
      // Stands before the check of hidden names, so that the paragraphs are told even of
      // properties that end there, such as `tabs`.
      if (properties === 'pPr') paragraphs.readProperty(name, attributes);
      if (HIDDEN.has(name)) return false;
      if (properties === 'trPr') isRowGone ||= name === 'del' || name === 'hidden';
      // Nothing below may run within properties: the `rPr` of a paragraph mark would change
      // `form`, which belongs to the runs.
      if (properties) return true;
      const { val, id, type, customMarkFollows } = attributes;
      const isNote = name === 'footnote' || name === 'endnote';
      // The lines between a text and its notes are kept among these.
      if (isNote && type && type !== 'normal') return false;
      isText = name === 't';
      paragraphs.add(graphics.find(name, attributes));
      if (name === 'r') {
        // A text box within a run holds runs of its own. They begin with the form of their own
        // paragraph, but stay hidden if the run around them is. Closing a run brings back the
        // outer form.
        outerForms.push(form);
        form = { ...paragraphs.readForm(), ...(form.isHidden && { isHidden: true }) };
      } else if (name === 'rStyle') form = { ...form, ...forms.get(val ?? '') };
      else if (name === 'pPr' || name === 'trPr') properties = name;
      else if (name === 'gridSpan') span = Number(val);
      else if (isNote) note = `${name} ${id}`;
      else if (/^(?:foot|end)noteReference$/.test(name) && !customMarkFollows && !form.isHidden) {
        // Numbers follow the order of the references, footnotes and endnotes counted together. If
        // the first is a `footnoteReference` with id 2, the key `footnote 2` gets 1; an endnote
        // with id 2 that follows has a key of its own and gets 2. In the notes, `footnoteRef`
        // finds its number by the same key.
        notes.set(`${name.slice(0, -'Reference'.length)} ${id}`, notes.size + 1);
        paragraphs.add(`[^${notes.size}]`);
      } else if (/^(?:foot|end)noteRef$/.test(name)) paragraphs.add(`[^${notes.get(note)}]:`);
      else if (name === 'commentReference') paragraphs.add(comments.get(id ?? '') ?? '');
      else if (name === 'sym')
        add(String.fromCharCode(Number.parseInt(attributes.char ?? '', 16) || 0x20), attributes.font);
      else if (Object.hasOwn(SIGNS, name)) paragraphs.add(form.isHidden ? '' : SIGNS[name]!);
      else if (name === 'p') paragraphs.open();
      else if (name === 'tr') isRowGone = false;
      else if (name === 'tc' && !isRowGone) writer.openCell();
      else form = readForm(name, attributes, form);
      return true;
    },
    close(name) {
      isText = false;
      if (name === 'r') form = outerForms.pop() ?? {};
      else if (name === properties) {
        properties = '';
        if (name === 'pPr') paragraphs.endProperties();
      } else if (name === 'p') paragraphs.close();
      else if (name === 'tc') {
        paragraphs.endPlace();
        if (!isRowGone) writer.closeCell({ span });
        // Otherwise the next cell, if it has no `gridSpan`, would take as many columns as this
        // one.
        span = 1;
      } else if (name === 'tr' && !isRowGone) writer.endRow();
    },
    // Between elements, blanks mean nothing.
    text(text) {
      // Within `t` even a lone blank counts, as it may part two words of different form.
      if (!isText && !text.trim()) return;
      add(text);
      before = text;
    },
    formula: paragraphs.add,
  });
  return writer.end();
}
