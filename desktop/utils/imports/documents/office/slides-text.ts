/*
 * Turns a presentation into plain text, slide by slide. The main part lists the slides, and
 * relations lead from their ids to their files, then from each slide to its graphics, layout and
 * notes. For each slide its own shapes come first, then what it shares with others, then the
 * notes. All of these go through the same reader of shapes, which keeps the look of the current
 * run of letters and hands the pieces to a text writer.
 */
import { joinStruck, type LetterForm, toShift, writeForm } from '#shared/texts/letter-forms.js';
import type { DocumentParts } from '../document-parts.js';
import { type GraphicTexts, readGraphicTexts } from './graphics-text.js';
import { readXml } from './read-xml.js';
import { type Relation, readRelations } from './relations.js';
import { createTextWriter } from './text-writer.js';

const PRESENTATION = 'ppt/presentation.xml';
/**
 * Matched against the raw XML, before any parsing. It is tried on a layout too, which can so keep
 * out what it is based on.
 */
const HIDES_SHARED = /<[^<>]*\sshowMasterSp="(?:0|false)"/;

/** The slides of a presentation in their order, each with the speaker's notes. Null when the archive holds none. */
export async function readSlidesText(parts: DocumentParts): Promise<string | null> {
  const presentation = await parts.read(PRESENTATION);
  if (presentation === null) return null;
  const related = await readRelations(parts, PRESENTATION);
  const slides: string[] = [];
  readXml(presentation, {
    open(name, attributes) {
      // The entries stand in the order of the slides, which the names of the files need not
      // follow. One whose id has no relation is left out.
      const slide = name === 'sldId' && related.find(({ id }) => id === attributes.id);
      if (slide) slides.push(slide.target);
    },
  });
  const texts: string[] = [];
  const known = new Set<string>();
  for (const slide of slides) {
    const relations = await readRelations(parts, slide);
    const graphics = await readGraphicTexts(parts, relations);
    const xml = (await parts.read(slide)) ?? '';
    texts.push(readShapes(xml, { graphics }), ...(await readShared(xml, relations)));
    // Notes are read without graphics or shared parts, so only their own shapes are told.
    const notes = relations.find(({ type }) => type.endsWith('/notesSlide'));
    if (notes) texts.push(readShapes((await parts.read(notes.target)) ?? ''));
  }
  return texts.filter(Boolean).join('\n\n');

  /** What the layout of a slide and its master show on many of them is told once. */
  async function readShared(xml: string, relations: Relation[]): Promise<string[]> {
    const layout = relations.find(({ type }) => /\/slide(?:Layout|Master)$/.test(type))?.target;
    // A slide that hides the shared shapes does not mark its layout as known, so a later slide can
    // still tell them.
    if (!layout || known.has(layout) || HIDES_SHARED.test(xml)) return [];
    // Marked before the function calls itself, so relations that lead back to a part already read
    // end there.
    known.add(layout);
    const shared = (await parts.read(layout)) ?? '';
    const text = readShapes(shared, { isShared: true });
    return [text, ...(await readShared(shared, await readRelations(parts, layout)))];
  }
}

type ShapeOptions = { graphics?: GraphicTexts; isShared?: boolean };

function readShapes(xml: string, { graphics, isShared = false }: ShapeOptions = {}): string {
  const writer = createTextWriter();
  let isText = false;
  /** Only tells what a slide can have in this place. */
  let isPrompt = false;
  let form: LetterForm = {};
  let before = '';
  let symbolFont: string | undefined;
  readXml(xml, {
    open(name, attributes) {
      const { type, baseline, strike = 'noStrike', typeface } = attributes;
      // The number of the slide stands on the slide and below its notes.
      if (name === 'Fallback' || (name === 'fld' && type === 'slidenum')) return false;
      // Only the text directly within a `t` counts. Any other tag, opening or closing, resets
      // this, which keeps out the blanks between elements.
      isText = name === 't';
      // Once set, it stays so until the shape closes, because the text comes after the `ph`.
      isPrompt ||= isShared && name === 'ph';
      writer.add(graphics?.find(name, attributes) ?? '');
      if (name === 'r') {
        // A new run starts without the fonts that an earlier run or a list style has left here.
        form = {};
        symbolFont = undefined;
      } else if (name === 'latin') form = { ...form, font: typeface };
      else if (name === 'sym') symbolFont = typeface;
      else if (name === 'rPr') {
        // This replaces the whole form, and loses no font of the run because `latin` stands inside
        // `rPr` and so comes later.
        form = { shift: toShift(Number.parseInt(baseline ?? '0', 10)), isStruck: strike !== 'noStrike' };
      }
      if (name === 'p') writer.add('\n');
      else if (name === 'br') writer.add('\n');
      else if (name === 'tc') writer.openCell();
      return true;
    },
    close(name) {
      isText = false;
      if (name === 'sp') isPrompt = false;
      // With the break at the start of the next paragraph this makes an empty line between two;
      // the writer drops a third break in a row.
      if (name === 'p') writer.add('\n');
      else if (name === 'tc') writer.closeCell();
      else if (name === 'tr') writer.endRow();
    },
    text(text) {
      if (!isText || isPrompt) return;
      // This font also stands with the words behind such a sign.
      const font = /^\s*[^\x00-\x7F]\s*$/.test(text) ? symbolFont : undefined;
      // A lone "→" gets the symbol font, while "→ next" keeps the font of its letters.
      writer.add(writeForm(text, font ? { ...form, font } : form, before));
      before = text;
    },
    formula: writer.add,
  });
  return joinStruck(writer.end());
}
