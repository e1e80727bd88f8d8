import { toPreview } from '#lib/markdown/plain-text.js';
import type { Memo } from '#shared/memory/memos.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { timeOfRecord } from '../records/time-of-record.js';

const TITLE_LENGTH = 80;
const EXCERPT_LENGTH = 160;

/** How a memo is listed: by its first line, without the marks of headings and lists. */
export function describeMemo({ content, timestamp, tags }: Omit<Memo, 'id'>) {
  const text = content.trim();
  const end = text.includes('\n') ? text.indexOf('\n') : text.length;
  const firstLine = text
    .slice(0, end)
    .replace(/^[#\s]+/, '')
    // Two of them begin a bold word.
    .replace(/^(?:-|\*(?!\*))\s*/, '');
  return {
    title: toPreview(firstLine) || shortenText(text, TITLE_LENGTH),
    /** How it goes on. */
    excerpt: toPreview(text.slice(end), EXCERPT_LENGTH),
    day: timeOfRecord({ type: 'memo', timestamp, tags }),
  };
}
