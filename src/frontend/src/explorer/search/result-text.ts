import { cutText } from '../../../../shared/cut-text.js';
import type { MemoryRecord } from '../../../../shared/memory-search.js';
import { MIN_TERM_LENGTH } from '../find/find-matches.js';
import { tagValue } from '../records/memory-record.js';

const SHOWN_LENGTH = 180;
/** So much stands before the first word that was looked for. */
const LEAD_LENGTH = 50;
/** Talks are stored with who said what when, which the card tells otherwise. */
const SPEAKER = /^(?:User|Assistant):\s*(?:\[[^\]\n]{1,40}\]\s*)?/;

/** What a memory is called: its conversation, where it has a name. */
export function titleOf({ tags, data }: MemoryRecord): string {
  const named = data?.title ?? tagValue(tags, 'title:');
  return typeof named === 'string' ? named : '';
}

/** The part of a memory in which the words stand that were looked for, and the one to mark. */
export function excerptOf({ content }: MemoryRecord, query: string): { text: string; term: string } {
  const text = content.replace(SPEAKER, '');
  const small = text.toLowerCase();
  const words = query.split(/\s+/).filter((word) => word.length >= MIN_TERM_LENGTH);
  const term = [query.trim(), ...words].find((each) => each && small.includes(each.toLowerCase())) ?? '';
  const at = term ? small.indexOf(term.toLowerCase()) : 0;
  if (at < SHOWN_LENGTH - term.length) return { text: cutText(text, SHOWN_LENGTH), term };
  const start = text.indexOf(' ', at - LEAD_LENGTH) + 1;
  return { text: `…${cutText(text.slice(Math.min(start, at)), SHOWN_LENGTH)}`, term };
}
