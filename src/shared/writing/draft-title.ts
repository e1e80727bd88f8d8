import { hideFormulas, showFormulas } from '../markdown/formulas.js';
import { replaceLinks } from '../markdown/links.js';
import { hideEmphasis, showLetters } from '../markdown/plain-text.js';
import { cutText } from '../texts/cut-text.js';
import { escapeHtml } from '../texts/escape-html.js';
import { matchElements } from '../texts/match-elements.js';
import { blankCode } from '../texts/split-at-code.js';
import { toLine } from '../texts/to-line.js';
import { withoutEnd } from '../texts/without-end.js';
import type { WritingType } from './writing.js';

/** The words of a title, and where they stand in the draft. */
type Headline = { title: string; start: number; end: number; isHtml?: boolean };

const MAX_TITLE_LENGTH = 300;
const SHORTEST_PLAIN_HEADLINE = 10;
const LONGEST_LINE_ABOVE_HEADLINE = 40;

const SENTENCE_BREAK = /[.!?]\s+[A-Z]/;
/** Models like to write this line in bold. */
const META_LEAD = /^[*_#\s]*(?:FOR\s+IMMEDIATE\s+RELEASE|EMBARGOED)/i;

const ENTITIES: Record<string, string> = { '&lt;': '<', '&gt;': '>', '&quot;': '"', '&amp;': '&' };

/** What a piece is called by what stands above its text; null when nothing tells. */
export function extractTitleFromDraft(
  draft: string | null | undefined,
  writingType: WritingType,
): string | null {
  const headline = findHeadline(draft ?? '', writingType);
  if (headline) return cutText(headline.title, MAX_TITLE_LENGTH) || null;
  const guess = writingType === 'press_release' ? findPlainHeadline(draft ?? '') : undefined;
  return guess ? cutText(guess, MAX_TITLE_LENGTH) : null;
}

/** Whether whoever reads the draft meets a title, be it this one or another. */
export function showsTitle(draft: string, title: string, writingType: WritingType): boolean {
  if (findHeadline(draft, writingType)?.title) return true;
  const guess = extractTitleFromDraft(draft, writingType);
  if (!guess) return false;
  const firstLine = draft.split('\n').find((line) => line.trim() && !META_LEAD.test(line.trim()));
  // Any short paragraph passes for a headline, also one far down.
  return guess === title.trim() || (!guess.endsWith('.') && Boolean(firstLine?.includes(guess)));
}

/** The draft with this title above it; the very same text when it has it already. */
export function withDraftTitle(draft: string, title: string, writingType: WritingType): string {
  const wanted = toLine(title);
  const headline = findHeadline(draft, writingType);
  // An empty draft waits to be written, and a heading alone would pass for a text to refine.
  if (!wanted || !draft.trim() || headline?.title === wanted) return draft;
  if (!headline) return `# ${writeWords(wanted)}\n\n${draft}`;
  const { start, end, isHtml } = headline;
  return draft.slice(0, start) + (isHtml ? escapeHtml(wanted) : writeWords(wanted)) + draft.slice(end);
}

/** The first level-1 heading of a text. Press releases often have their headline in bold instead. */
export function findHeadline(draft: string, writingType?: WritingType): Headline | null {
  const visible = blankCode(draft);
  const markdown = /^\uFEFF?#[^\S\n](.*)$/m.exec(visible);
  if (markdown) {
    const [line, words = ''] = markdown;
    const start = markdown.index + line.length - words.length;
    const text = draft.slice(start, start + words.length);
    return { title: readWords(text.trim()), start, end: start + words.length };
  }
  const [{ content, contentStart: start } = { content: '', contentStart: 0 }] = matchElements(visible, 'h1');
  const end = start + content.length;
  const title = unescapeHtml(draft.slice(start, end).replace(/<[^<>]*>/g, '')).trim();
  if (title) return { title, start, end, isHtml: true };
  return writingType === 'press_release' ? findBoldHeadline(draft) : null;
}

function findBoldHeadline(draft: string): Headline | null {
  for (const { 0: line, index } of draft.matchAll(/^.+$/gm)) {
    const text = line.trim();
    if (!text || META_LEAD.test(text)) continue;
    const [, title] = /^\*\*(.+)\*\*$/.exec(text) ?? [];
    if (title?.trim() && !isDatelineShape(title)) {
      const start = index + line.indexOf(title);
      return { title: readWords(`**${title.trim()}**`), start, end: start + title.length };
    }
    // Here the text itself begins, in which a bold line is no headline any more.
    if (text.length > LONGEST_LINE_ABOVE_HEADLINE && !text.startsWith('**')) return null;
  }
  return null;
}

/** The first line that looks like a headline, though nothing marks it as one. */
function findPlainHeadline(draft: string): string | undefined {
  return draft
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => !META_LEAD.test(line))
    .map((line) =>
      withoutEnd(line, /[*_]/)
        .replace(/^[*_#]+/, '')
        .trim(),
    )
    .find(
      (line) =>
        line.length >= SHORTEST_PLAIN_HEADLINE && !isDatelineShape(line) && !SENTENCE_BREAK.test(line),
    );
}

/** Begins like "AUSTIN, TX — " or holds, in this order, capitals, a comma, a dash and a year. */
function isDatelineShape(text: string): boolean {
  if (/^[A-Z]{2,},\s*[A-Z]{1,2}\s*—/.test(text)) return true;
  let rest = text;
  return [/[A-Z]{2}/, /,/, /\s—\s/, /\b(?:19|20)\d\d/].every((part) => {
    const position = rest.search(part);
    rest = rest.slice(position + 1);
    return position >= 0;
  });
}

/** What a reader sees of a line: a title in bold has no stars. */
function readWords(markdown: string): string {
  return showLetters(
    replaceLinks(hideEmphasis(markdown), ({ isPicture, text, source }) => (isPicture ? source : text)),
  );
}

function writeWords(title: string): string {
  if (readWords(title) === title) return title;
  return showFormulas(hideFormulas(title).replace(/[*_[\]]|\\(?=[!-/:-@[-`{-~])/g, '\\$&'));
}

function unescapeHtml(text: string): string {
  return text.replace(/&(?:lt|gt|quot|amp);/g, (entity) => ENTITIES[entity]!);
}
