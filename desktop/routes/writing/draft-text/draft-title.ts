import { cutText } from '../../../../src/shared/cut-text.js';
import type { WritingType } from '../../../../src/shared/writing.js';
import { hideCodeComments } from './code-parts.js';

const MAX_TITLE_LENGTH = 300;
const SHORTEST_PLAIN_HEADLINE = 10;
const LONGEST_LINE_ABOVE_HEADLINE = 40;

const SENTENCE_BREAK = /[.!?]\s+[A-Z]/;
/** Models like to write this line in bold. */
const META_LEAD = /^[*_#\s]*(?:FOR\s+IMMEDIATE\s+RELEASE|EMBARGOED)/i;

/** The headline of a draft, by which the piece is then called; null when the draft has none. */
export function extractTitleFromDraft(
  draft: string | null | undefined,
  writingType: WritingType,
): string | null {
  const title =
    findMarkdownHeadline(draft ?? '') ??
    (findHtmlHeadline(draft ?? '') ||
      (writingType === 'press_release' ? findPressHeadline(draft ?? '') : undefined));
  return title ? cutText(title, MAX_TITLE_LENGTH) : null;
}

/** The first level-1 heading; undefined when there is none. */
export function findMarkdownHeadline(markdown: string): string | undefined {
  return /^#[^\S\n](.*)$/m.exec(hideCodeComments(markdown))?.[1]?.trim();
}

export function findHtmlHeadline(html: string): string | undefined {
  const [, content = ''] = /<h1\b[^<>]*>([\s\S]*?)<\/h1>/i.exec(html) ?? [];
  return content.replace(/<[^<>]*>/g, '').trim() || undefined;
}

/** Press releases often have their headline in bold, or as a plain line. */
function findPressHeadline(draft: string): string | undefined {
  const lines = draft
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line && !isMetaLead(line));
  return findBoldHeadline(lines) ?? findPlainHeadline(lines);
}

function findBoldHeadline(lines: string[]): string | undefined {
  for (const line of lines) {
    const headline = /^\*\*(.+)\*\*$/.exec(line)?.[1]?.trim();
    if (headline && !isDatelineShape(headline)) return headline;
    // Here the text itself begins, in which a bold line is no headline any more.
    if (line.length > LONGEST_LINE_ABOVE_HEADLINE && !line.startsWith('**')) return undefined;
  }
  return undefined;
}

function findPlainHeadline(lines: string[]): string | undefined {
  return lines
    .map((line) => line.replace(/^[*_#]+\s*|\s*[*_]+$/g, '').trim())
    .find(
      (line) =>
        line.length >= SHORTEST_PLAIN_HEADLINE && !isDatelineShape(line) && !SENTENCE_BREAK.test(line),
    );
}

function isMetaLead(line: string): boolean {
  return META_LEAD.test(line);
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
