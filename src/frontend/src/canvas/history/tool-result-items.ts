import { fitText } from '#shared/texts/cut-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { dayOf } from '#shared/values/local-day.js';
import { isRecord, type JsonRecord, ownValue, textOf } from '#shared/values/unknown-values.js';

export const ITEM_LENGTH = 220;
const MOST_ITEMS = 6;
/** Of everything that is told of one tool call. */
const BLOCK_LENGTH = 1600;

const RESULT_TEXT_KEYS = ['content', 'text', 'snippet', 'excerpt', 'summary', 'aside', 'resultText', 'title'];

const RERUN_HINTS: Record<string, string> = {
  'memory-search': 'call read_memory with a result id (expand: true for the surrounding exchange)',
  search_self_memory: 're-run search_self_memory with id=<id>, or narrower filters (since / until / source)',
  read_memory: 'call read_memory with a larger window or a neighbouring id',
  'search-conversation-history': 're-run with a narrower query or a higher maxResults',
};

/** How the model gets what was left out. */
export function rerunHint(toolName: string): string {
  return ownValue(RERUN_HINTS, toolName) ?? `re-run ${toolName} with narrower filters`;
}

/** What an entry of a result says; empty when it says nothing. */
export function hitText(item: unknown): string {
  if (typeof item === 'string') return item.trim() && item;
  if (!isRecord(item)) return '';
  return RESULT_TEXT_KEYS.map((field) => textOf(item[field])).find((text) => text.trim()) ?? '';
}

/** On one line, with an ellipsis for what is over the limit. */
export function clipText(text: string, longest: number): string {
  return fitText(toLine(text), longest);
}

/** Id, date, source and author of an entry, as "[a1 | 2026-03-14 | chat] "; empty when it has none of them. */
export function hitHeader(item: JsonRecord): string {
  const parts = [
    item.id,
    dayOf(item.timestamp || item.createdAt || item.date),
    item.source || item.type,
    item.genus || item.authorModel || item.author || item.model,
  ].filter((part) => typeof part === 'number' || textOf(part).trim());
  return parts.length > 0 ? `[${parts.join(' | ')}] ` : '';
}

/** As many lines as may follow the header. */
export function fitLines(header: string, lines: string[]): string[] {
  let length = header.length;
  const tooMany = lines.findIndex((line, index) => {
    length += line.length + 1;
    return index >= MOST_ITEMS || length > BLOCK_LENGTH;
  });
  return tooMany < 0 ? lines : lines.slice(0, tooMany);
}
