import { TintedBadge } from '#lib/ui/tinted-badge.js';
import { kindOf } from '#shared/memory/memory-kind.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { ownValue } from '#shared/values/unknown-values.js';

const COLORS: Record<string, string> = {
  memo: '#a855f7',
  notebook_page: '#3b82f6',
  conversation: '#22c55e',
  keystone: '#fbbf24',
  ingested_document: '#ec4899',
};
const OTHER_COLOR = '#94a3b8';

const SPOKEN_SOURCES: Record<string, string> = {
  chatgpt: 'ChatGPT',
  claude: 'Claude',
  gemini: 'Gemini',
  grok: 'Grok',
  cursor: 'Cursor',
  'claude-code': 'Claude Code',
  kestrelbay: 'Kestrelbay',
  lumora: 'Kestrelbay',
  'lumora-global': 'Lumora',
};

/** What kind of memory it is, and for what was said also where. */
export function MemoryTypeBadge({ record }: { record: MemoryRecord }) {
  return (
    <TintedBadge color={ownValue(COLORS, record.type) ?? OTHER_COLOR}>{describeType(record)}</TintedBadge>
  );
}

export function describeType({ type, tags }: Pick<MemoryRecord, 'type' | 'tags'>): string {
  const name = kindOf({ type });
  const tag = tagValue(tags, 'source:')?.toLowerCase() ?? '';
  const source = name === 'conversation' && ownValue(SPOKEN_SOURCES, tag);
  return source ? `${name} (${source})` : name;
}
