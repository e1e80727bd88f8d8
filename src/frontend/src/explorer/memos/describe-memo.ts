import { cutAtWord } from '#lib/words/cut-around.js';
import { toPreview } from '#shared/markdown/plain-text.js';
import type { Memo } from '#shared/memory/memos.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { timeOfRecord } from '../records/time-of-record.js';

const TITLE_LENGTH = 120;
const EXCERPT_LENGTH = 160;

/** How a memo is listed: by its first line, without the marks of headings and lists. */
export function describeMemo({ content, timestamp, tags }: Omit<Memo, 'id'>, titleLength = TITLE_LENGTH) {
  const text = content.trim();
  const end = text.includes('\n') ? text.indexOf('\n') : text.length;
  const firstLine = text
    .slice(0, end)
    .replace(/^[#\s]+/, '')
    // Two of them begin a bold word.
    .replace(/^(?:-|\*(?!\*))\s*/, '');
  const line = toPreview(firstLine);
  // Some memos are a single paragraph.
  const title = cutAtWord(line, titleLength);
  const rest = (title === line ? '' : line.slice(title.length - 1)) + text.slice(end);
  return {
    title: title || shortenText(text, titleLength),
    /** How it goes on. */
    excerpt: toPreview(rest, EXCERPT_LENGTH),
    day: timeOfRecord({ type: 'memo', timestamp, tags }),
  };
}
