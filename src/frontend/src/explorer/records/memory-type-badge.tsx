import type { MemoryRecord } from '../../../../shared/memory-search.js';
import { ownValue } from '../../../../shared/unknown-values.js';
import { TintedBadge } from '../../lib/ui/tinted-badge.js';
import { tagValue } from './memory-record.js';

const COLORS: Record<string, string> = {
  memo: '#a855f7',
  notebook_page: '#3b82f6',
  conversation: '#22c55e',
  keystone: '#fbbf24',
  ingested_document: '#ec4899',
};
const OTHER_COLOR = '#94a3b8';

const SPOKEN_TYPES = ['conversation', 'chat', 'cursor_chat'];

const SPOKEN_SOURCES: Record<string, string> = {
  chatgpt: 'ChatGPT',
  claude: 'Claude',
  gemini: 'Gemini',
  cursor: 'Cursor',
  kestrelbay: 'Kestrelbay',
  lumora: 'Kestrelbay',
};

/** What kind of memory it is, and for what was said also where. */
export function MemoryTypeBadge({ record }: { record: MemoryRecord }) {
  return (
    <TintedBadge color={ownValue(COLORS, record.type) ?? OTHER_COLOR}>{describeType(record)}</TintedBadge>
  );
}

export function describeType({ type, tags }: Pick<MemoryRecord, 'type' | 'tags'>): string {
  if (type === 'ingested_document') return 'document';
  const tag = tagValue(tags, 'source:')?.toLowerCase() ?? '';
  const source = SPOKEN_TYPES.includes(type) && ownValue(SPOKEN_SOURCES, tag);
  return source ? `${type} (${source})` : type;
}
