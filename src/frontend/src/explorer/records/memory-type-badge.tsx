import { TintedBadge } from '#lib/ui/tinted-badge.js';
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

const TYPE_NAMES: Record<string, string> = {
  consolidation_memo: 'memo',
  cursor_chat: 'conversation',
  chat: 'conversation',
  imported_chatgpt_memory: 'conversation',
  imported_memory: 'conversation',
  imported_twitter_memory: 'post',
  timeline_event: 'timeline',
  ingested_document: 'document',
};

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

/** Such as "conversation", wherever that was held. */
export function kindOf({ type }: Pick<MemoryRecord, 'type'>): string {
  // Some importers name the service: `gemini_conversation`.
  const spoken = /^imported_\w+_memory$|_conversation$/.test(type) && 'conversation';
  return ownValue(TYPE_NAMES, type) ?? (spoken || type.replaceAll('_', ' '));
}

export function describeType({ type, tags }: Pick<MemoryRecord, 'type' | 'tags'>): string {
  const name = kindOf({ type });
  const tag = tagValue(tags, 'source:')?.toLowerCase() ?? '';
  const source = name === 'conversation' && ownValue(SPOKEN_SOURCES, tag);
  return source ? `${name} (${source})` : name;
}
