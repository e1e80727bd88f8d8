/*
 * Turns a memory's tags and type into a source family in small letters, and families or folder
 * names into what the user reads. `memorySourceLabel` gives the key that `sourceDisplayName`
 * takes; `folderDisplayName` starts from a folder's name and falls back on the same rule.
 */
import type { MemoryRecord } from '../../../../shared/memory-search.js';
import { ownValue } from '../../../../shared/unknown-values.js';
import { tagValue } from '../records/memory-record.js';

/** Where memories come from, by what their tags and folders say. */
export const SOURCE_DISPLAY_NAMES: Record<string, string> = {
  chatgpt: 'ChatGPT',
  claude: 'Claude',
  'claude code': 'Claude Code',
  gemini: 'Gemini',
  grok: 'Grok',
  cursor: 'Cursor',
  twitter: 'Twitter',
  kestrelbay: 'Kestrelbay',
  lumora: 'Lumora',
  onenote: 'OneNote',
  other: 'Other',
};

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

/**
 * Other spellings of a family. Keys must be in small letters, since the tag is lowered before it
 * is looked up.
 */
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
  const tag = tagValue(record?.tags, 'source:')?.toLowerCase();
  // A tag goes before the type, and an unknown one becomes a family of its own: "source:My Boat
  // Log" gives "my boat log".
  if (tag !== undefined) return ownValue(TAG_FAMILIES, tag) ?? tag;
  const type = record?.type?.toLowerCase() ?? '';
  return TYPE_FAMILIES.find(([part]) => type.includes(part))?.[1] ?? 'other';
}

/**
 * Unknown families get a capital at the start and after each blank, not after a hyphen.
 */
export function sourceDisplayName(family: string): string {
  return (
    ownValue(SOURCE_DISPLAY_NAMES, family) ??
    family.replace(/(^|\s)\S/g, (beginning) => beginning.toUpperCase())
  );
}

export const DOCUMENTS_SOURCE = 'ingested-documents';

/** How the user reads the name of a source's folder. */
export function folderDisplayName(name: string): string {
  // Must come before the hyphens are replaced, or it would read "Ingested Documents".
  if (name === DOCUMENTS_SOURCE) return 'Documents';
  const words = name.replace(/[-_]+/g, ' ').trim();
  return ownValue(SOURCE_DISPLAY_NAMES, words.toLowerCase()) ?? sourceDisplayName(words);
}
