import { posix } from 'node:path';
import { joinStruck, type LetterForm, toShift, writeForm } from '#shared/texts/letter-forms.js';
import type { DocumentParts } from '../document-parts.js';
import { readXml } from './read-xml.js';
import { createTextWriter } from './text-writer.js';

const PRESENTATION = 'ppt/presentation.xml';

/** The slides of a presentation in their order, each with the speaker's notes. Null when the archive holds none. */
export async function readSlidesText(parts: DocumentParts): Promise<string | null> {
  const presentation = await parts.read(PRESENTATION);
  if (presentation === null) return null;
  const related = await readRelations(parts, PRESENTATION);
  const slides: string[] = [];
  readXml(presentation, {
    open(name, attributes) {
      const slide = name === 'sldId' && related.find(({ id }) => id === attributes.id);
      if (slide) slides.push(slide.target);
    },
  });
  const texts: string[] = [];
  for (const slide of slides) {
    texts.push(readShapes((await parts.read(slide)) ?? ''));
    const notes = (await readRelations(parts, slide)).find(({ type }) => type.endsWith('/notesSlide'));
    if (notes) texts.push(readShapes((await parts.read(notes.target)) ?? ''));
  }
  return texts.join('\n\n');
}

type Relation = { id: string; type: string; target: string };

async function readRelations(parts: DocumentParts, part: string): Promise<Relation[]> {
  const folder = posix.dirname(part);
  const xml = await parts.read(`${folder}/_rels/${posix.basename(part)}.rels`);
  const relations: Relation[] = [];
  readXml(xml ?? '', {
    open(_name, { Id = '', Type = '', Target = '' }) {
      if (Target) relations.push({ id: Id, type: Type, target: posix.resolve('/', folder, Target).slice(1) });
    },
  });
  return relations;
}

function readShapes(xml: string): string {
  const writer = createTextWriter();
  let isText = false;
  let form: LetterForm = {};
  let before = '';
  let symbolFont: string | undefined;
  readXml(xml, {
    open(name, { type, baseline, strike = 'noStrike', typeface }) {
      // The number of the slide stands on the slide and below its notes.
      if (name === 'Fallback' || (name === 'fld' && type === 'slidenum')) return false;
      isText = name === 't';
      if (name === 'r') {
        form = {};
        symbolFont = undefined;
      } else if (name === 'latin') form = { ...form, font: typeface };
      else if (name === 'sym') symbolFont = typeface;
      else if (name === 'rPr') {
        form = { shift: toShift(Number.parseInt(baseline ?? '0', 10)), isStruck: strike !== 'noStrike' };
      }
      if (name === 'p') writer.add('\n');
      else if (name === 'br') writer.add('\n');
      else if (name === 'tc') writer.openCell();
      return true;
    },
    close(name) {
      isText = false;
      if (name === 'p') writer.add('\n');
      else if (name === 'tc') writer.closeCell();
      else if (name === 'tr') writer.endRow();
    },
    text(text) {
      if (!isText) return;
      // This font also stands with the words behind such a sign.
      const font = /^\s*[^\x00-\x7F]\s*$/.test(text) ? symbolFont : undefined;
      writer.add(writeForm(text, font ? { ...form, font } : form, before));
      before = text;
    },
    formula: writer.add,
  });
  return joinStruck(writer.end());
}
