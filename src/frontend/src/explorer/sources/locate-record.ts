import { DOCUMENTS_SOURCE } from '#lib/words/source-names.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { memorySourceLabel } from '#shared/memory/source-families.js';
import { tagValue } from '#shared/memory/tag-value.js';
import type { ExplorerSource, SourceRay } from './memory-source.js';

/** Where the store keeps what is not said in a conversation. */
const FOLDERS_BY_TYPE: Record<string, string[]> = {
  keystone: ['Keystone', 'global'],
  self_note: ['Lumora', 'self-notes'],
  daily_insight: ['Lumora', 'insights'],
  reflection: ['Lumora', 'reflections'],
  identity_profile: ['Identity', 'profile'],
};

const CONVERSATION_FOLDERS = ['conversations', 'imported', 'source'];

/** The subfolder in which a memory most likely lies; null for what has none, such as notebook pages. */
export function locateRecord(record: MemoryRecord, sources: readonly ExplorerSource[]): SourceRay | null {
  const { type, tags, data } = record;
  if (type === 'notebook_page') return null;
  const document = tagValue(tags, 'source_document:') ?? (type === 'ingested_document' && data?.sourceName);
  const [folder, wanted] = document
    ? [DOCUMENTS_SOURCE, String(document)]
    : Object.hasOwn(FOLDERS_BY_TYPE, type)
      ? FOLDERS_BY_TYPE[type]!
      : [memorySourceLabel(record)];
  const source = sources.find(({ name }) => isAlike(name, folder!));
  if (!source) return null;
  const subfolder = wanted
    ? source.subfolders.find((name) => isAlike(name, wanted))
    : (CONVERSATION_FOLDERS.find((name) => source.subfolders.includes(name)) ?? source.subfolders[0]);
  return subfolder ? { source: source.name, subfolder } : null;
}

/** Names of folders are written in small letters, without blanks and marks. */
function isAlike(folder: string, name: string): boolean {
  const plain = (text: string) => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');
  return plain(folder) === plain(name);
}
