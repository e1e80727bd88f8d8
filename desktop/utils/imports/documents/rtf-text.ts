import { decodeAs } from '#base/text/decode-text.js';
import { joinStruck, type LetterForm, writeForm } from '#shared/texts/letter-forms.js';
import { isSymbolFont } from '#shared/texts/symbol-fonts.js';
import { writeComment } from '#shared/texts/write-comment.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { createOpenFormula } from './open-formula.js';

/** A control word with its number, a byte, a control sign, a brace, or text. Line breaks in the file mean nothing. */
const TOKEN = /\\([a-zA-Z]+)(-?\d+)? ?|\\'([\da-fA-F]{2})|\\([\s\S])|([{}])|([^\\{}\r\n]+)|[\r\n]+/g;

/** What these begin is no text, or none that belongs to the page's own. */
const HIDDEN_GROUPS = new Set(
  'fonttbl colortbl stylesheet info pict fldinst deleted header headerl headerr headerf footer footerl footerr footerf mmathPict sp shprslt'.split(
    ' ',
  ),
);

/** Drawings, in which boxes with text can stand. What older programs are to draw in their place says the same once more. */
const DRAWINGS = new Set(['shpinst', 'do']);
const BOXES = new Set(['shptxt', 'dptxbxtext']);

const CHARACTERS: Record<string, string> = {
  par: '\n',
  line: '\n',
  sect: '\n',
  page: '\n',
  row: '\n',
  tab: '\t',
  cell: '\t',
  emdash: '—',
  endash: '–',
  bullet: '•',
  lquote: '‘',
  rquote: '’',
  ldblquote: '“',
  rdblquote: '”',
  // Signs.
  '~': '\u00A0',
  _: '\u2011',
  '\\': '\\',
  '{': '{',
  '}': '}',
  '\r': '\n',
  '\n': '\n',
};

/** Far more than any program writes. */
const MAX_DEPTH = 10_000;

type Group = {
  isHidden: boolean;
  /** Where its text goes. */
  parts: string[];
  /** How many characters follow each Unicode number, for programs that know none. */
  standInCount: number;
  form: LetterForm;
  isBox?: boolean;
};

export function isRtf(bytes: Buffer): boolean {
  return bytes.toString('latin1', 0, 5) === '{\\rtf';
}

/** The text of the document, with its notes at the end. */
export function readRtfText(bytes: Uint8Array): string {
  const source = Buffer.from(bytes).toString('latin1');
  const encoding = findCodePage(source);
  const symbolFonts = findSymbolFonts(source);
  const groups: Group[] = [];
  const body: string[] = [];
  const notes: string[] = [];
  /** Of the next comment. */
  let author: string[] = [];
  let group: Group = { isHidden: false, parts: body, standInCount: 1, form: {} };
  /** In the file's own code page, where a character may have two bytes. */
  let undecoded = '';
  let standIns = 0;
  let noteCount = 0;
  const formula = createOpenFormula();

  function write(characters: string): void {
    const { parts } = group;
    const isPlain = !/[\x80-\xFF]/.test(undecoded);
    const letters = isPlain ? undecoded : decodeAs(Buffer.from(undecoded, 'latin1'), encoding);
    undecoded = '';
    if (formula.isOpen()) {
      formula.addText(letters + characters);
      return;
    }
    if (letters) parts.push(writeForm(letters, group.form, parts.at(-1)));
    if (characters)
      parts.push(characters.trim() ? writeForm(characters, group.form, parts.at(-1)) : characters);
  }

  function writeBytes(characters: string): void {
    if (!group.isHidden) undecoded += characters.slice(standIns);
    standIns = Math.max(0, standIns - characters.length);
  }

  /** It stands in the middle of the text, and some programs hide it from those that know no notes. */
  function openPart(parts: string[]): void {
    write('');
    group.isHidden = groups.at(-1)?.isHidden ?? false;
    group.parts = parts;
  }

  /** Its elements are groups, which have the names of those in newer documents of Word. */
  function readFormulaWord(word: string): void {
    if (formula.isOpen()) formula.setName(word === 'mr' ? 't' : word.slice(1));
    else if (word === 'moMath') {
      write('');
      group.isHidden = groups.at(-1)?.isHidden ?? false;
      formula.open('oMath');
    }
  }

  function obey(word: string, digits: string | undefined): void {
    const number = Number(digits ?? 0);
    const form = word === 'f' ? { font: symbolFonts.get(digits ?? '') } : readForm(word, digits === '0');
    if (form) {
      write('');
      group.form = { ...group.form, ...form };
    }
    if (HIDDEN_GROUPS.has(word) || word === '*') group.isHidden = true;
    if (DRAWINGS.has(word)) group.isHidden = groups.at(-1)?.isHidden ?? false;
    if (BOXES.has(word) && !group.isHidden) {
      write('\n');
      group.isBox = true;
    }
    if (word === 'footnote') {
      openPart(notes);
      write('\n\n');
    } else if (word === 'atnauthor') {
      author = [];
      openPart(author);
    } else if (word === 'annotation') openPart([]);
    if (word.startsWith('m')) readFormulaWord(word);
    if (word === 'uc') group.standInCount = number;
    if (group.isHidden) return;
    if (word === 'u') {
      write(String.fromCharCode(number & 0xffff));
      standIns = group.standInCount;
    } else if (word === 'pard') {
      // A new kind of paragraph stands apart from the one before.
      write('');
      if (group.parts.at(-1)?.endsWith('\n')) write('\n');
    } else if (word === 'chftn') {
      // Its number, in the text and once more before the note.
      const isNote = group.parts === notes;
      if (!isNote) noteCount++;
      write(isNote ? `[^${noteCount}]:` : `[^${noteCount}]`);
    } else {
      const character = ownValue(CHARACTERS, word);
      // Cells that say nothing keep those behind them in their columns.
      if (character && (!group.form.isHidden || /^(?:cell|row)$/.test(word))) write(character);
    }
  }

  const tokens = new RegExp(TOKEN);
  for (let token = tokens.exec(source); token; token = tokens.exec(source)) {
    const [, word, number, byte, sign, brace, letters] = token;
    // Pictures may come as they are, with any signs in them.
    if (word === 'bin') tokens.lastIndex += Math.max(0, Number(number ?? 0));
    else if (word || sign) obey(word ?? sign!, number);
    else if (byte) writeBytes(String.fromCharCode(Number.parseInt(byte, 16)));
    else if (letters) writeBytes(letters);
    else if (brace === '{') {
      if (groups.length === MAX_DEPTH) throw new Error('The document is damaged');
      groups.push(group);
      group = { ...group };
      if (formula.isOpen()) {
        write('');
        formula.open('');
      }
    } else if (brace === '}') {
      write('');
      standIns = 0;
      const { parts, isBox } = group;
      group = groups.pop() ?? group;
      if (isBox && !group.isBox) write('\n');
      if (![group.parts, author, notes].includes(parts))
        group.parts.push(writeComment(author.join(''), parts.join('')));
      const written = formula.close();
      if (written && !group.isHidden) write(written);
      // Some programs write more behind the end.
      if (groups.length === 0) break;
    }
  }
  write('');
  return joinStruck([...body, '\n\n', ...notes].join(''))
    .replaceAll(/\t?\n/g, '\n')
    .replaceAll(/\n{3,}/g, '\n\n')
    .trim();
}

/** What a control word says of the letters behind it. */
function readForm(word: string, isOff: boolean): LetterForm | null {
  switch (word) {
    case 'super':
    case 'up':
      return { shift: isOff ? undefined : 'raised' };
    case 'sub':
    case 'dn':
      return { shift: isOff ? undefined : 'lowered' };
    case 'nosupersub':
      return { shift: undefined };
    case 'v':
      return { isHidden: !isOff };
    case 'strike':
    case 'striked':
      return { isStruck: !isOff };
    case 'plain':
      return { shift: undefined, isStruck: false, isHidden: false, font: undefined };
    default:
      return null;
  }
}

/** By their numbers. Only in the table of fonts does a font's number come with its family. */
function findSymbolFonts(source: string): Map<string, string> {
  const fonts = source.matchAll(
    /\\f(\d+)\\f(?:nil|roman|swiss|modern|script|decor|tech|bidi|charset)((?:[^;{}]|\{[^{}]*\})*);/g,
  );
  const named = Array.from(fonts, ([, number, description]): [string, string] => [
    number!,
    description!.replace(/\{[^{}]*\}|\\[a-z]+-?\d* ?|^\d+ ?/g, ''),
  ]);
  return new Map(named.filter(([, name]) => isSymbolFont(name)));
}

const CODE_PAGES: Record<string, string> = {
  '874': 'windows-874',
  '932': 'shift_jis',
  '936': 'gb18030',
  '949': 'euc-kr',
  '950': 'big5',
  '10000': 'macintosh',
  '65001': 'utf-8',
};

function findCodePage(source: string): string {
  const number = /\\ansicpg(\d+)/.exec(source)?.[1] ?? '1252';
  return ownValue(CODE_PAGES, number) ?? (/^125[0-8]$/.test(number) ? `windows-${number}` : 'windows-1252');
}
