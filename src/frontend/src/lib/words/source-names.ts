import { ownValue } from '#shared/values/unknown-values.js';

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
  'lumora-global': 'Lumora chat',
  onenote: 'OneNote',
  other: 'Other',
};

export function sourceDisplayName(family: string): string {
  return (
    ownValue(SOURCE_DISPLAY_NAMES, family.toLowerCase()) ??
    family.replace(/(^|\s)\S/g, (beginning) => beginning.toUpperCase())
  );
}

export const DOCUMENTS_SOURCE = 'ingested-documents';

const FOLDER_NAMES: Record<string, string> = {
  [DOCUMENTS_SOURCE]: 'Documents',
  Keystone: 'Keystones',
  Summaries: 'Memos',
};

/** How the user reads the name of a source's folder. */
export function folderDisplayName(name: string): string {
  const words = name.replace(/[-_]+/g, ' ').trim();
  return (
    ownValue(FOLDER_NAMES, name) ??
    ownValue(SOURCE_DISPLAY_NAMES, name.toLowerCase()) ??
    sourceDisplayName(words)
  );
}
