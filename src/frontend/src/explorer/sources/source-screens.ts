import { DOCUMENTS_SOURCE } from '#lib/words/source-names.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { ExplorerSource } from './memory-source.js';

const SCREENS: Record<string, string> = {
  [DOCUMENTS_SOURCE]: 'documents',
  Keystone: 'keystones',
  Timeline: 'timeline',
  Summaries: 'memos',
};
/** Their folders only part them by years. */
const WHOLE = new Set(['Summaries', DOCUMENTS_SOURCE]);

/** The screen that shows what lies in a source, where no folders divide it; undefined for those that are opened here. */
export function screenOf({ name, subfolders }: ExplorerSource): string | undefined {
  return subfolders.length === 0 || WHOLE.has(name) ? ownValue(SCREENS, name) : undefined;
}
