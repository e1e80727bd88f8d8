import { readableMemory } from '#lib/words/readable-memory.js';
import { toTypedPreview } from '#shared/markdown/plain-text.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { htmlToMarkdownLite } from '#shared/texts/html-to-markdown-lite.js';
import { textOf } from '#shared/values/unknown-values.js';
import { describeMemo } from '../memos/describe-memo.js';

/** What a memory is called: its conversation, page or document, where it has a name. */
export function titleOf({ type, content, tags, data = {} }: MemoryRecord): string {
  if (type === 'memo' || type === 'consolidation_memo') return describeMemo({ content }).title;
  const named = [data.title, data.notebookTitle, data.sourceName, tagValue(tags, 'title:')];
  return toTypedPreview(named.map(textOf).find(Boolean) ?? '');
}

const HTML = /^\s*</;
/** What some writers put above a page for themselves. */
const FIELDS = /^---\n[\s\S]*?\n---\n+/;
/** A quotation that is slanted as a whole, which no reader here shows. */
const SLANTED = /^(> )_(.+)_$/gm;

/** All that a memory says, in Markdown: of a page, the search sends an excerpt as its content. */
export function wholeTextOf(record: MemoryRecord): string {
  const { type, data } = record;
  const page = type === 'notebook_page' ? textOf(data?.notebookContent) : '';
  if (!page) return readableMemory(record);
  return HTML.test(page) ? htmlToMarkdownLite(page) : page.replace(FIELDS, '').replace(SLANTED, '$1$2');
}
