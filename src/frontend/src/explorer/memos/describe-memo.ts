import { cutText } from '../../../../shared/cut-text.js';
import type { Memo } from '../../../../shared/memos.js';
import { formatDay } from '../../lib/format-times.js';

const TITLE_LENGTH = 80;

/** How a memo is listed: by its first line, without the marks of headings and lists. */
export function describeMemo({ content, timestamp }: Pick<Memo, 'content' | 'timestamp'>) {
  const firstLine = content.split('\n')[0]!;
  const title = firstLine
    .replace(/^[#\s]+/, '')
    .replace(/^[-*]\s*/, '')
    .trim();
  return {
    title: title || cutText(content, TITLE_LENGTH),
    day: formatDay(timestamp),
  };
}
