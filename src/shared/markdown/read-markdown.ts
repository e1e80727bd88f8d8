import {
  Marked,
  type RendererObject,
  type Token,
  Tokenizer,
  type TokenizerAndRendererExtension,
  type Tokens,
} from 'marked';
import { escapeHtml } from '../texts/escape-html.js';
import { withoutEnd } from '../texts/without-end.js';
import { UNSPACED } from './emphasis.js';
import { hideFormulas, showFormulas } from './formulas.js';
import { hideData } from './hide-data.js';
import { canStartList, findFalseNumber } from './list-numbers.js';

/** A part of a text, such as a paragraph or the empty lines below it. All sources together are the text, to the letter. */
export type MarkdownBlock = {
  source: string;
  html: string;
  /** The sources of a list's items or a table's rows. The line below the titles belongs to theirs. */
  parts: string[];
};

/** The byte order mark, with which some programs begin a file. */
const FILE_MARK = /^\uFEFF?/;
/** Settings in front of a text, as site generators read them. */
const FRONT_MATTER = /^---\n(?:\w[\w-]*:.*\n|[ \t-].*\n)+---(?:\n|$)/;
/** An anchor, which marks a place to link to and shows nothing. */
const ANCHOR = /^<a\s(?![^<>]*\bhref)[^<>]*><\/a>/i;
/** An element at the start of lines that are Markdown again below it. */
const HTML_ABOVE_TEXT = /^<(?:(\w+)\b.*?<\/\1>|(?:br|hr|img)\b[^>]*>)[ \t]*\n(?=[^\s<])/is;
/** Each star or tilde without a partner costs a search of its whole paragraph, and no author leaves so many. */
const MOST_LONE_SIGNS = 300;
/**
 * By the rules of Markdown, stars between a letter and a sign open or close nothing, or the wrong one: "**Note:**this" and
 * "は**「大事」**な". Where a text has no blanks between words, single ones mean the same.
 */
const CLOSING_STARS = new RegExp(
  `(?<=(?![*_\\\\\`~<>|\\p{Ps}])[\\p{P}\\p{S}])(?:\\*\\*(?=[\\p{L}\\p{N}])|\\*(?=${UNSPACED}))`,
  'gu',
);
const OPENING_STARS = new RegExp(
  `(?:(?<=[\\p{L}\\p{N}])\\*\\*|(?<=${UNSPACED})\\*)(?=(?![*_\\\\\`~<>|\\p{Pe}])[\\p{P}\\p{S}])`,
  'gu',
);
/** Passes for a letter between such stars and their sign. Unicode keeps it free for use within a program. */
const JOINER = '\uffff';
const WRITTEN_JOINER = /\uffff|%EF%BF%BF/g;
/** What parts two cells of a table. */
const BAR = /(?<!\\)\|/g;

let loneSigns = { paragraph: '', count: 0 };

/**
 * The one reader of Markdown: the editor, the exports and imported pages show a text as it says. `renderer` tells what they
 * draw in HTML of their own, and `extensions` what only they know, such as footnotes.
 */
export function createMarkdownReader(
  renderer: RendererObject,
  extensions: TokenizerAndRendererExtension[] = [],
): (markdown: string) => MarkdownBlock[] {
  // With `breaks`, each line of a text is a line for its reader.
  const marked = new Marked({ gfm: true, breaks: true, tokenizer: TOKENIZER, renderer, extensions });

  return (markdown) => {
    const takeSource = createSourceReader(markdown);
    const mark = takeSource(FILE_MARK.exec(markdown)![0]);
    const { text, restore: restoreData } = hideData(markdown.slice(mark.length).replace(/\r\n?/g, '\n'));
    const [settings = ''] = FRONT_MATTER.exec(text) ?? [];
    const restore = (part: string, writeSign?: (sign: string) => string) =>
      restoreData(showFormulas(part.replace(WRITTEN_JOINER, ''), writeSign));
    try {
      const tokens = marked.lexer(joinStars(hideFormulas(text.slice(settings.length))));
      marked.walkTokens(tokens, (token) => {
        if (token.type === 'html') token.text = showFormulas(token.text);
      });
      const blocks = tokens.map((token) => ({ token, html: restore(marked.parser([token]), escapeHtml) }));
      return [
        ...(mark ? [{ source: mark, html: '', parts: [] }] : []),
        ...(settings ? [{ source: takeSource(settings), html: asWritten(settings), parts: [] }] : []),
        ...blocks.map(({ token, html }) => {
          const raws = listParts(token);
          const parts = raws.map((raw) => takeSource(restore(raw)));
          const rest = takeSource(restore(token.raw.slice(raws.join('').length)));
          return { source: parts.join('') + rest, html, parts };
        }),
      ];
    } catch {
      // Thousands of quotes within each other are too deep for any reader.
      return [{ source: markdown, html: asWritten(markdown), parts: [] }];
    }
  };
}

const TOKENIZER = {
  // Footnotes look like definitions of links, which readers never see.
  def: (text: string) => (/^ {0,3}\[\^/.test(text) ? undefined : false),
  // Signs without words are no heading: "###" ends a press release, and has to be seen.
  heading: (text: string) => (/^ {0,3}#{1,6}[ \t]*(?:\n|$)/.test(text) ? undefined : false),
  // "[1]" names a source in a list, and keeps its brackets.
  reflink: (text: string) => (/^\[\d+\](?!\[)/.test(text) ? undefined : false),
  list(this: Tokenizer, text: string) {
    if (Number.isNaN(Number.parseInt(text, 10))) return false;
    if (!canStartList(text)) return undefined;
    const end = findFalseNumber(text);
    return end === null ? false : Tokenizer.prototype.list.call(this, text.slice(0, end));
  },
  html(this: Tokenizer, text: string) {
    const html = Tokenizer.prototype.html.call(this, text);
    const [raw] = (html && HTML_ABOVE_TEXT.exec(html.raw)) ?? [];
    return html && raw ? { ...html, raw, text: raw } : html;
  },
  table(this: Tokenizer, text: string) {
    const table = Tokenizer.prototype.table.call(this, text);
    const columns = table?.header.length ?? 0;
    const written = table?.raw.replace(/.+/g, (row) => keepCells(row, columns));
    // Where lines within code part its titles, the table would have too few of them.
    const complete = written && written !== table?.raw && Tokenizer.prototype.table.call(this, written);
    return complete ? { ...complete, raw: table!.raw } : table;
  },
  tag(text: string) {
    const [raw] = ANCHOR.exec(text) ?? [];
    if (!raw) return false;
    return { type: 'html' as const, raw, text: raw, block: false, inLink: false, inRawBlock: false };
  },
  emStrong(this: Tokenizer, text: string, paragraph: string, previous?: string) {
    return findPartner(paragraph, () => Tokenizer.prototype.emStrong.call(this, text, paragraph, previous));
  },
  del(this: Tokenizer, text: string, paragraph: string, previous?: string) {
    return findPartner(paragraph, () => Tokenizer.prototype.del.call(this, text, paragraph, previous));
  },
};

function findPartner<Found>(paragraph: string, find: () => Found | undefined): Found | undefined {
  if (paragraph !== loneSigns.paragraph) loneSigns = { paragraph, count: 0 };
  if (loneSigns.count > MOST_LONE_SIGNS) return undefined;
  const found = find();
  if (!found) loneSigns.count++;
  return found;
}

function joinStars(text: string): string {
  return text.replace(CLOSING_STARS, `${JOINER}$&`).replace(OPENING_STARS, `$&${JOINER}`);
}

/**
 * Lines within code part no cells, and what stands in more cells than the table has columns belongs to the last one: by the
 * rules of Markdown, nobody would see it.
 */
function keepCells(row: string, columns: number): string {
  const text = row.replace(/(?<!`)(`+)(?!`).+?(?<!`)\1(?!`)/g, (code) => code.replace(BAR, '\\|'));
  let count = /^\s*\|/.test(text) ? -1 : 0;
  return text.replace(BAR, (bar, place: number) => {
    count++;
    return count >= columns && text.slice(place + 1).trim() ? '\\|' : bar;
  });
}

/** Gives, one after another, the parts of a text that are read with "\n" at the end of each line, with their own line ends. */
function createSourceReader(text: string): (part: string) => string {
  const lineEnd = /\r\n?|\n/g;
  let position = 0;
  return (part) => {
    const start = position;
    const lines = part.split('\n');
    for (let line = 1; line < lines.length; line++) {
      lineEnd.lastIndex = position;
      lineEnd.exec(text);
      position = lineEnd.lastIndex;
    }
    position += lines.at(-1)!.length;
    return text.slice(start, position);
  };
}

function listParts(token: Token): string[] {
  // The library's type leaves open what its own tokens hold.
  if (token.type === 'list') return (token as Tokens.List).items.map(({ raw }) => raw);
  if (token.type !== 'table') return [];
  const [titles, ruler, ...rows] = token.raw.match(/.*\n|.+$/g) ?? [];
  return [`${titles}${ruler}`, ...rows];
}

/** Shows a part letter by letter, where there is no other form for it. */
export function asWritten(text: string, element: 'pre' | 'span' = 'pre'): string {
  return `<${element} data-as-written>${escapeHtml(withoutEnd(text, /\n/))}</${element}>`;
}
