import { joinStruck, type LetterForm, toShift, writeForm } from '#shared/texts/letter-forms.js';
import type { DocumentParts } from '../document-parts.js';
import { createListCounter, type ListLevel } from './list-labels.js';
import { readXml, type XmlAttributes } from './read-xml.js';
import { createTextWriter } from './text-writer.js';

/** Comments, deleted text, and the number of a note, which is counted here. */
const HIDDEN = new Set(['annotation', 'tracked-changes', 'note-citation']);

/** The latter lies below one that spans several columns. */
const CELL = /^(?:covered-)?table-cell$/;

const FORMULA_TYPE = 'application/vnd.oasis.opendocument.formula';

const FORMATS: Record<string, string> = {
  a: 'lowerLetter',
  A: 'upperLetter',
  i: 'lowerRoman',
  I: 'upperRoman',
};

/** Blanks come as a number, which could be any. */
const MOST_BLANKS = 1000;

/** By their names. */
type Styles = { lists: Map<string, ListLevel[]>; letters: Map<string, LetterForm> };

type OpenList = { style: string; depth: number; counter: ReturnType<typeof createListCounter> };

/** What the readers of an OpenDocument text or presentation see, with its notes at the end. Null when the archive holds none. */
export async function readOpenDocumentText(parts: DocumentParts): Promise<string | null> {
  const xml = await parts.read('content.xml');
  if (xml === null) return null;
  const styles: Styles = { lists: new Map(), letters: new Map() };
  readStyles((await parts.read('styles.xml')) ?? '', styles);
  readStyles(xml, styles);
  const formulas = await readFormulas(parts);
  /** Those of the pieces of text that are open, from the outermost inwards. */
  const open: LetterForm[] = [];
  let before = '';

  const body = createTextWriter();
  const notes = createTextWriter();
  let writer = body;
  let paragraphDepth = 0;
  const lists: OpenList[] = [];
  /** By their styles: a later list may go on counting. */
  const earlier = new Map<string, OpenList['counter']>();
  let label = '';
  let noteCount = 0;
  /** How many cells side by side say the same. */
  let times = 1;

  function openList(attributes: XmlAttributes): void {
    const outer = lists.at(-1);
    const style = attributes['style-name'] ?? outer?.style ?? '';
    const goesOn = attributes['continue-numbering'] === 'true' || attributes['continue-list'];
    const counter = outer?.counter ?? ((goesOn && earlier.get(style)) || createListCounter());
    earlier.set(style, counter);
    lists.push({ style, depth: lists.length, counter });
  }

  /** On a slide, it stands by itself. */
  function addFormula(formula = ''): void {
    writer.add(paragraphDepth > 0 || !formula ? formula : `\n${formula}\n`);
  }

  readXml(xml, {
    open(name, attributes, fullName) {
      // The latter describe a picture.
      if (HIDDEN.has(name) || fullName.startsWith('svg:')) return false;
      if (name === 'p' || name === 'h') {
        paragraphDepth++;
        writer.add('\n');
        if (label) writer.add(`${label} `);
        label = '';
      } else if (name === 'span')
        open.push({ ...open.at(-1), ...styles.letters.get(attributes['style-name'] ?? '') });
      else if (name === 'list') openList(attributes);
      else if (name === 'list-item') {
        const { style, depth, counter } = lists.at(-1)!;
        label = counter.next(styles.lists.get(style) ?? [], depth);
      } else if (name === 'note') writer.add(`[^${++noteCount}]`);
      else if (name === 'note-body') {
        writer = notes;
        label = `[^${noteCount}]:`;
      } else if (CELL.test(name)) {
        writer.openCell();
        times = Number(attributes['number-columns-repeated'] ?? 1);
      } else if (name === 'tab') writer.add('\t');
      else if (name === 'line-break') writer.add('\n');
      else if (name === 'object') addFormula(formulas.get(toFolder(attributes.href)));
      else if (name === 's') writer.add(' '.repeat(Math.min(Number(attributes.c) || 1, MOST_BLANKS)));
      return true;
    },
    close(name) {
      if (name === 'p' || name === 'h') {
        paragraphDepth--;
        writer.add('\n');
      } else if (name === 'span') open.pop();
      else if (name === 'list') lists.pop();
      else if (name === 'note-body') writer = body;
      else if (CELL.test(name)) writer.closeCell({ times });
      else if (name === 'table-row') writer.endRow();
    },
    text(text) {
      if (paragraphDepth === 0) return;
      writer.add(writeForm(text.replace(/[ \t\r\n]+/g, ' '), open.at(-1) ?? {}, before));
      before = text;
    },
    formula: addFormula,
  });
  return joinStruck(`${body.end()}\n\n${notes.end()}`);
}

/** By their folders: each is a document of its own within this one. */
async function readFormulas(parts: DocumentParts): Promise<Map<string, string>> {
  const folders: string[] = [];
  readXml((await parts.read('META-INF/manifest.xml')) ?? '', {
    open(_name, attributes) {
      if (attributes['media-type'] === FORMULA_TYPE) folders.push(toFolder(attributes['full-path']));
    },
  });
  const formulas = new Map<string, string>();
  for (const folder of folders) {
    readXml((await parts.read(`${folder}/content.xml`)) ?? '', {
      open: () => {},
      formula: (text) => formulas.set(folder, text),
    });
  }
  return formulas;
}

function toFolder(path = ''): string {
  return path.replace(/^\.\/|\/$/g, '');
}

function readForm({ 'text-position': position, 'text-line-through-style': line }: XmlAttributes): LetterForm {
  return { ...(position && { shift: readShift(position) }), ...(line && { isStruck: line !== 'none' }) };
}

/** Of such as "super 58%" or "33% 58%". */
function readShift(position: string): LetterForm['shift'] {
  return toShift(
    position.startsWith('super') ? 1 : position.startsWith('sub') ? -1 : Number.parseInt(position, 10),
  );
}

function readStyles(xml: string, { lists, letters }: Styles): void {
  let levels: ListLevel[] = [];
  let letterStyle = '';
  readXml(xml, {
    open(name, attributes) {
      if (name === 'style') letterStyle = attributes.family === 'text' ? (attributes.name ?? '') : '';
      else if (name === 'list-style') {
        letterStyle = '';
        levels = [];
        lists.set(attributes.name ?? '', levels);
      } else if (name === 'text-properties' && letterStyle) letters.set(letterStyle, readForm(attributes));
      if (!/^list-level-style-(?:number|bullet)$/.test(name)) return;
      const isBullet = name.endsWith('bullet');
      levels[Number(attributes.level) - 1] = {
        start: Number(attributes['start-value'] ?? 1),
        format: isBullet ? 'bullet' : (FORMATS[attributes['num-format'] ?? ''] ?? 'decimal'),
        label: isBullet ? (attributes['bullet-char'] ?? '') : describeNumber(attributes),
      };
    },
  });
}

function describeNumber(attributes: XmlAttributes): string {
  if (!attributes['num-format']) return '';
  const level = Number(attributes.level);
  const shownLevels = Math.min(level, Number(attributes['display-levels'] ?? 1));
  const numbers = Array.from({ length: shownLevels }, (_, place) => `%${level - shownLevels + place + 1}`);
  return (attributes['num-prefix'] ?? '') + numbers.join('.') + (attributes['num-suffix'] ?? '');
}
