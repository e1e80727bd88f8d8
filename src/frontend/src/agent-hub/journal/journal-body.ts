import type { JournalEntry } from '#shared/agents/agent-records.js';
import { htmlToMarkdownLite } from '#shared/texts/html-to-markdown-lite.js';

/** An entry that the user has corrected in the notebook is stored as the notebook's editor writes it. */
const HTML = /^\s*<[a-z].*>\s*$/is;
const FIRST_HEADING = /^\s*# +(.*)\n?/;

/** The text of an entry without the heading that only repeats its title. */
export function readJournalBody({ title, content }: Pick<JournalEntry, 'title' | 'content'>): string {
  const text = HTML.test(content) ? htmlToMarkdownLite(content) : content;
  const heading = FIRST_HEADING.exec(text);
  if (!heading || !isSameTitle(title, heading[1]!)) return text;
  return text.slice(heading[0].length).trimStart();
}

/** One may be a part of the other: models like to add a date to the heading, or to shorten the title. */
function isSameTitle(title: string, heading: string): boolean {
  const [a, b] = [reduceToLetters(title), reduceToLetters(heading)];
  return a !== '' && b !== '' && (a.includes(b) || b.includes(a));
}

function reduceToLetters(text: string): string {
  return text
    .normalize('NFC')
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, '');
}
