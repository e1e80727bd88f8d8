import { joinStruck, type LetterForm, toShift, writeForm } from '#shared/texts/letter-forms.js';
import type { DocumentParts } from '../document-parts.js';
import { findContent } from './content-types.js';
import { readXml } from './read-xml.js';
import { createTextWriter, type TextWriter } from './text-writer.js';
import { readWordLists, type WordLists } from './word-lists.js';

/** What the readers of a Word document see, with its notes at the end. Null when the archive holds none. */
export async function readWordText(parts: DocumentParts): Promise<string | null> {
  const contents = await findContent(parts, 'wordprocessingml');
  const document = await parts.read(contents.get('document.main')?.[0] ?? 'word/document.xml');
  if (document === null) return null;
  const readPart = async (type: string) => (await parts.read(contents.get(type)?.[0] ?? '')) ?? '';
  const styles = await readPart('styles');
  const lists = readWordLists(await readPart('numbering'), styles);
  const forms = readStyleForms(styles);
  const notes: Notes = new Map();
  const texts = [readSeenText(document, lists, forms, notes)];
  for (const name of [...(contents.get('footnotes') ?? []), ...(contents.get('endnotes') ?? [])])
    texts.push(readSeenText((await parts.read(name)) ?? '', lists, forms, notes));
  return joinStruck(texts.join('\n\n'));
}

/** Text that was deleted or moved, what fields ask for, settings, and copies for older programs. */
const HIDDEN = new Set(
  'delText moveFrom instrText delInstrText pPrChange rPrChange tabs positionH positionV sizeRelH sizeRelV Fallback'.split(
    ' ',
  ),
);

const SIGNS: Record<string, string> = { tab: '\t', ptab: '\t', br: '\n', cr: '\n', noBreakHyphen: '\u2011' };

/** The numbers of footnotes and endnotes, which a document only numbers when it is shown. */
type Notes = Map<string, number>;

function readSeenText(xml: string, lists: WordLists, forms: StyleForms, notes: Notes): string {
  const writer = createTextWriter();
  let note = '';
  let isText = false;
  let form: LetterForm = {};
  let before = '';
  /** How many columns the cell takes. */
  let span = 1;
  let item: { style?: string; list?: string; depth?: string } = {};
  readXml(xml, {
    open(name, { val, id, type, customMarkFollows }) {
      if (HIDDEN.has(name)) return false;
      if (name === 'r') form = {};
      else if (name === 'rStyle') form = { ...form, ...forms.get(val ?? '') };
      form = readForm(name, val, form);
      const isNote = name === 'footnote' || name === 'endnote';
      // The lines between a text and its notes are kept among these.
      if (isNote && type && type !== 'normal') return false;
      isText = name === 't';
      if (name === 'pPr') item = {};
      else if (name === 'pStyle') item.style = val;
      else if (name === 'numId') item.list = val;
      else if (name === 'gridSpan') span = Number(val);
      else if (name === 'ilvl') item.depth = val;
      else if (isNote) note = `${name} ${id}`;
      else if (/^(?:foot|end)noteReference$/.test(name) && !customMarkFollows) {
        notes.set(`${name.slice(0, -'Reference'.length)} ${id}`, notes.size + 1);
        writer.add(`[^${notes.size}]`);
      } else if (/^(?:foot|end)noteRef$/.test(name)) writer.add(`[^${notes.get(note)}]:`);
      else if (Object.hasOwn(SIGNS, name)) writer.add(SIGNS[name]!);
      else openBlock(name, writer);
      return true;
    },
    close(name) {
      isText = false;
      if (name === 'pPr') {
        const label = lists.next(item);
        if (label) writer.add(`${label} `);
      } else if (name === 'tc') {
        writer.closeCell({ span });
        span = 1;
      } else closeBlock(name, writer);
    },
    // Between elements, blanks mean nothing.
    text(text) {
      if (!isText && !text.trim()) return;
      writer.add(writeForm(text, form, before));
      before = text;
    },
    formula: writer.add,
  });
  return writer.end();
}

/** What the styles of letters say, by their ids. */
type StyleForms = Map<string, LetterForm>;

function readStyleForms(xml: string): StyleForms {
  const forms: StyleForms = new Map();
  let style = '';
  readXml(xml, {
    open(name, { val, styleId = '', type }) {
      if (name === 'style') style = type === 'character' ? styleId : '';
      if (!style) return;
      const form = forms.get(style) ?? {};
      // Styles follow those that they are based on.
      forms.set(style, name === 'basedOn' ? { ...forms.get(val ?? '') } : readForm(name, val, form));
    },
  });
  return forms;
}

const SHIFTS: Record<string, LetterForm['shift']> = { superscript: 'raised', subscript: 'lowered' };

/** The form with what one more property says. */
function readForm(name: string, value: string | undefined, form: LetterForm): LetterForm {
  if (name === 'vertAlign') return { ...form, shift: SHIFTS[value ?? ''] };
  // Some programs tell by how much a letter is raised.
  if (name === 'position') return { ...form, shift: toShift(Number(value)) };
  if (name !== 'strike' && name !== 'dstrike') return form;
  return { ...form, isStruck: !/^(?:0|false|off)$/.test(value ?? '') };
}

function openBlock(name: string, writer: TextWriter): void {
  if (name === 'p') writer.add('\n');
  else if (name === 'tc') writer.openCell();
}

function closeBlock(name: string, writer: TextWriter): void {
  if (name === 'p') writer.add('\n');
  else if (name === 'tr') writer.endRow();
}
