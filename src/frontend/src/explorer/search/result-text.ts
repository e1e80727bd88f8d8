import { cutAround, cutAtWord } from '#lib/words/cut-around.js';
import { plainMemory, withoutPictureNotes } from '#lib/words/readable-memory.js';
import { toPreview } from '#shared/markdown/plain-text.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { readTurn } from '#shared/memory/turn-text.js';
import { describeType } from '../records/memory-type-badge.js';
import { titleOf } from '../records/readable-record.js';

const SHOWN_LENGTH = 180;
const HEADING_LENGTH = 110;
/** The question stands above its answer, so only an AI that asked has to be named. */
const SPEAKERS = /^(?:You|Assistant):\s+/gm;
const FENCES = /^```[^`\n]*(?:\n|$)/gm;

/** What a result is called. All that was said in one conversation bears its name, so there the first words tell more. */
export function headingOf(record: MemoryRecord): string {
  if (!describeType(record).startsWith('conversation')) return titleOf(record);
  const text = spokenText(record).trim();
  // One short line needs no heading, which would only say the same.
  return text.length > HEADING_LENGTH || text.includes('\n')
    ? cutAtWord(text.split('\n')[0]!, HEADING_LENGTH)
    : '';
}

/** The part of a memory in which the words stand that were looked for. */
export function excerptOf(record: MemoryRecord, wanted: RegExp | null): string {
  return cutAround(
    toPreview(withoutTitle(spokenText(withoutQuestion(record)), headingOf(record))),
    wanted,
    SHOWN_LENGTH,
  );
}

export function spokenText({ content, tags }: MemoryRecord): string {
  // Beside words, a picture says nothing by its size.
  const words = withoutPictureNotes(content);
  return plainMemory({ content: words.trim() ? words : content, tags })
    .replace(FENCES, '')
    .replace(SPEAKERS, '');
}

/** The question is the heading of a whole turn. */
function withoutQuestion(record: MemoryRecord): MemoryRecord {
  return { ...record, content: readTurn(record.content)?.assistant ?? record.content };
}

/** What begins with its heading has it above already. */
function withoutTitle(text: string, title: string): string {
  const begun = text.trimStart().replace(/^• /, '');
  const start = title.replace(/…$/, '');
  return (start && begun.startsWith(start) && begun.slice(start.length).trim()) || text;
}
