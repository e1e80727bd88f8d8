import type { MemoryRecord } from '../../../../shared/memory-search.js';
import { textOf } from '../../../../shared/unknown-values.js';
import { describeMemo } from '../memos/describe-memo.js';
import { tagValue } from './memory-record.js';

/** What a memory is called: its conversation, page or document, where it has a name. */
export function titleOf({ type, content, tags, data = {} }: MemoryRecord): string {
  if (type === 'memo' || type === 'consolidation_memo') return describeMemo({ content }).title;
  const named = [data.title, data.notebookTitle, data.sourceName, tagValue(tags, 'title:')];
  return named.map(textOf).find(Boolean) ?? '';
}
