import { type MemoryEntry, tagValue } from '../records/memory-entry.js';

/** The application's own conversations, on this computer, on the phone and with the assistant. */
const OWN_SOURCE = /^(kestrelbay|lumora)/;

/** Whether a memory was said or written outside of the application. */
export function isImported({ tags }: Pick<MemoryEntry, 'tags'>): boolean {
  const source = tagValue(tags, 'source:');
  return source !== undefined && !OWN_SOURCE.test(source);
}

/** Whether a memory is a message of a conversation with another assistant. Each importer has a type of its own for them. */
export function isImportedTalk(entry: Pick<MemoryEntry, 'tags' | 'type'>): boolean {
  if (entry.type.toLowerCase() === 'imported_conversation') return true;
  const isPost = entry.tags?.includes('source:twitter');
  return isImported(entry) && !isPost && tagValue(entry.tags, 'speaker:') !== undefined;
}
