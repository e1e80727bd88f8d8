import { cutText } from '../../../../shared/cut-text.js';
import type { MemoryRecord } from '../../../../shared/memory-search.js';
import { toPlainText } from '../../lib/markdown/plain-text.js';
import { readableText } from '../../lib/readable-memory.js';
import { MIN_TERM_LENGTH } from '../find/find-matches.js';
import { describeType } from '../records/memory-type-badge.js';
import { titleOf } from '../records/readable-record.js';

const SHOWN_LENGTH = 180;
const HEADING_LENGTH = 80;
/** So much stands before the first word that was looked for. */
const LEAD_LENGTH = 50;
/** The card tells who speaks otherwise. */
const FIRST_SPEAKER = /^(?:You|Assistant):\s+/;
const FENCES = /^```[^`\n]*(?:\n|$)/gm;

/** What a result is called. All that was said in one conversation bears its name, so there the first words tell more. */
export function headingOf(record: MemoryRecord): string {
  if (!describeType(record).startsWith('conversation')) return titleOf(record);
  const text = spokenText(record).trim();
  // One short line needs no heading, which would only say the same.
  return text.length > HEADING_LENGTH || text.includes('\n')
    ? shorten(text.split('\n')[0]!, HEADING_LENGTH)
    : '';
}

/** The part of a memory in which the words stand that were looked for, and the one to mark. */
export function excerptOf(record: MemoryRecord, query: string): { text: string; term: string } {
  const text = withoutTitle(spokenText(record), headingOf(record));
  const small = text.toLowerCase();
  const words = query.split(/\s+/).filter((word) => word.length >= MIN_TERM_LENGTH);
  const term = [query.trim(), ...words].find((each) => each && small.includes(each.toLowerCase())) ?? '';
  const at = term ? small.indexOf(term.toLowerCase()) : 0;
  if (at < SHOWN_LENGTH - term.length) return { text: shorten(text), term };
  const start = text.indexOf(' ', at - LEAD_LENGTH) + 1;
  return { text: `…${shorten(text.slice(Math.min(start, at)))}`, term };
}

function spokenText({ content }: MemoryRecord): string {
  return toPlainText(readableText(content)).replace(FENCES, '').replace(FIRST_SPEAKER, '');
}

/** What begins with its heading has it above already. */
function withoutTitle(text: string, title: string): string {
  const begun = text.trimStart().replace(/^• /, '');
  const start = title.replace(/…$/, '');
  return (start && begun.startsWith(start) && begun.slice(start.length).trim()) || text;
}

/** Up to a whole word. */
function shorten(text: string, length = SHOWN_LENGTH): string {
  if (text.length <= length) return text;
  return `${cutText(text, length).replace(/\s+\S*$/, '')}…`;
}
