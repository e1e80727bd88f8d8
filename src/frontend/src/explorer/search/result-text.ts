import { cutText } from '../../../../shared/cut-text.js';
import type { MemoryRecord } from '../../../../shared/memory-search.js';
import { toPlainText } from '../../lib/markdown/plain-text.js';
import { readableText } from '../../lib/readable-memory.js';
import { MIN_TERM_LENGTH } from '../find/find-matches.js';
import { titleOf } from '../records/readable-record.js';

const SHOWN_LENGTH = 180;
/** So much stands before the first word that was looked for. */
const LEAD_LENGTH = 50;
/** The card tells who speaks otherwise. */
const FIRST_SPEAKER = /^(?:You|Assistant):\s+/;

/** The part of a memory in which the words stand that were looked for, and the one to mark. */
export function excerptOf(record: MemoryRecord, query: string): { text: string; term: string } {
  const text = withoutTitle(
    toPlainText(readableText(record.content)).replace(FIRST_SPEAKER, ''),
    titleOf(record),
  );
  const small = text.toLowerCase();
  const words = query.split(/\s+/).filter((word) => word.length >= MIN_TERM_LENGTH);
  const term = [query.trim(), ...words].find((each) => each && small.includes(each.toLowerCase())) ?? '';
  const at = term ? small.indexOf(term.toLowerCase()) : 0;
  if (at < SHOWN_LENGTH - term.length) return { text: shorten(text), term };
  const start = text.indexOf(' ', at - LEAD_LENGTH) + 1;
  return { text: `…${shorten(text.slice(Math.min(start, at)))}`, term };
}

/** Memos begin with their title, which stands above. */
function withoutTitle(text: string, title: string): string {
  const begun = text.replace(/^• /, '');
  return (title && begun.startsWith(title) && begun.slice(title.length).trim()) || text;
}

/** Up to a whole word. */
function shorten(text: string): string {
  if (text.length <= SHOWN_LENGTH) return text;
  return `${cutText(text, SHOWN_LENGTH).replace(/\s+\S*$/, '')}…`;
}
