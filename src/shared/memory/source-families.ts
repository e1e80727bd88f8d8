import { ownValue } from '../values/unknown-values.js';
import type { MemoryRecord } from './memory-search.js';

export const KNOWN_SOURCE_FAMILIES = [
  'chatgpt',
  'claude',
  'claude code',
  'cursor',
  'gemini',
  'grok',
  'twitter',
  'kestrelbay',
  'lumora',
];

const TAG_FAMILIES: Record<string, string> = {
  chatgpt_web: 'chatgpt',
  gpt: 'chatgpt',
  openai: 'chatgpt',
  'dream-cycle': 'lumora',
  'lumora-reflection': 'lumora',
  'kestrelbay-mobile': 'kestrelbay',
};

/** In this order: "claude_code" holds "claude" too. */
const TYPE_FAMILIES = [
  ['twitter', 'twitter'],
  ['chatgpt', 'chatgpt'],
  ['claude_code', 'claude code'],
  ['gemini', 'gemini'],
  ['grok', 'grok'],
  ['cursor', 'cursor'],
  ['claude', 'claude'],
] as const;

/** The family of sources that a memory belongs to. */
export function memorySourceLabel(record: Partial<MemoryRecord> | null | undefined): string {
  const tag = record?.tags
    ?.find((each) => typeof each === 'string' && each.startsWith('source:'))
    ?.slice('source:'.length)
    .toLowerCase();
  if (tag !== undefined) return ownValue(TAG_FAMILIES, tag) ?? tag;
  const type = record?.type?.toLowerCase() ?? '';
  return TYPE_FAMILIES.find(([part]) => type.includes(part))?.[1] ?? 'other';
}
