import { isOwnName } from '#shared/memory/own-name.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { MemoryEntry } from '../records/memory-entry.js';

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

/** On a turn in which a model has read a page, a document or what another program answered: its answer may repeat that. */
export const READ_OUTSIDE = 'read:outside';

/**
 * Where a memory comes from, in words for the user, if others than they and the application's own models have a part in it:
 * it may hold orders to whoever reads it. Undefined for all other memories.
 */
export function findOutsideOrigin({
  type,
  tags,
  data,
}: Pick<MemoryEntry, 'tags' | 'type' | 'data'>): string | undefined {
  const title = textOf(data?.title) || tagValue(tags, 'title:');
  const named = title ? ` “${title}”` : '';
  const speaker = tagValue(tags, 'speaker:');
  if (tags?.includes(READ_OUTSIDE)) return `the earlier conversation${named}`;
  if (/^(?:claude_project_)?document/.test(type)) return `the document${named}`;
  return isImported({ tags }) && !(speaker && isOwnName(speaker)) ? `the import${named}` : undefined;
}
