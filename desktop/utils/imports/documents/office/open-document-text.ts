import { joinStruck, type LetterForm, writeForm } from '#shared/texts/letter-forms.js';
import type { DocumentParts } from '../document-parts.js';
import { createListCounter } from './list-labels.js';
import { readOpenDocumentComments } from './open-document-comments.js';
import { createOpenDocumentStyles, readStyles } from './open-document-styles.js';
import { readXml, type XmlAttributes } from './read-xml.js';
import { createTextWriter } from './text-writer.js';

/** Deleted text, and the number of a note, which is counted here. Comments are read by themselves. */
const HIDDEN = new Set(['tracked-changes', 'note-citation', 'annotation']);

/** The latter lies below one that spans several columns. */
const CELL = /^(?:covered-)?table-cell$/;

const FORMULA_TYPE = 'application/vnd.oasis.opendocument.formula';

/** Blanks and columns come as a number, which could be any. */
const MOST_BLANKS = 1000;
const MOST_COLUMNS = 1000;

type OpenList = { style: string; depth: number; counter: ReturnType<typeof createListCounter> };

/** What the readers of an OpenDocument text or presentation see, with its notes at the end. Null when the archive holds none. */
export async function readOpenDocumentText(parts: DocumentParts): Promise<string | null> {
  const xml = await parts.read('content.xml');
  if (xml === null) return null;
  const styles = createOpenDocumentStyles();
  readStyles((await parts.read('styles.xml')) ?? '', styles);
  // Its own stand before the text, which is long.
  readStyles(xml.split('<office:body', 1)[0]!, styles);
  const formulas = await readFormulas(parts);
  const comments = readOpenDocumentComments(xml);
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
  /** Whether the columns of the table are hidden, and which one comes next. */
  let hiddenColumns: boolean[] = [];
  let column = 0;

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
      if (name === 'annotation' || name === 'annotation-end')
        writer.add(comments.next(name, attributes.name));
      // Some elements describe a picture.
      if (HIDDEN.has(name) || fullName.startsWith('svg:') || isHidden(name, attributes)) return false;
      const style = attributes['style-name'] ?? '';
      if (name === 'p' || name === 'h') {
        paragraphDepth++;
        open.push({ ...styles.letters.get(`paragraph ${style}`) });
        writer.add('\n');
        if (label && !open.at(-1)!.isHidden) writer.add(`${label} `);
        label = '';
      } else if (name === 'span') open.push({ ...open.at(-1), ...styles.letters.get(`text ${style}`) });
      else if (name === 'table') {
        hiddenColumns = [];
        if (styles.hiddenTables.has(style)) return false;
      } else if (name === 'table-column') {
        const count = Math.min(countRepeated(attributes), MOST_COLUMNS);
        hiddenColumns.push(...Array(count).fill(isCollapsed(attributes)));
      } else if (name === 'table-row') column = 0;
      else if (name === 'list') openList(attributes);
      else if (name === 'list-item') {
        const { style, depth, counter } = lists.at(-1)!;
        label = counter.next(styles.lists.get(style) ?? [], depth);
      } else if (name === 'note') writer.add(`[^${++noteCount}]`);
      else if (name === 'note-body') {
        writer = notes;
        label = `[^${noteCount}]:`;
      } else if (CELL.test(name)) {
        const count = countRepeated(attributes);
        times = count - hiddenColumns.slice(column, column + count).filter(Boolean).length;
        column += count;
        if (times === 0) return false;
        writer.openCell();
      } else if (name === 'tab') writer.add('\t');
      else if (name === 'line-break') writer.add('\n');
      else if (name === 'object') addFormula(formulas.get(toFolder(attributes.href)));
      else if (name === 's') writer.add(' '.repeat(Math.min(Number(attributes.c) || 1, MOST_BLANKS)));
      return true;
    },
    close(name) {
      if (name === 'p' || name === 'h') {
        paragraphDepth--;
        open.pop();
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

function isHidden(name: string, attributes: XmlAttributes): boolean {
  if (name === 'section') return attributes.display === 'none';
  if (name === 'table-row') return isCollapsed(attributes);
  return attributes['is-hidden'] === 'true';
}

/** Also by a filter. */
function isCollapsed({ visibility = 'visible' }: XmlAttributes): boolean {
  return visibility !== 'visible';
}

function countRepeated(attributes: XmlAttributes): number {
  return Number(attributes['number-columns-repeated']) || 1;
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
