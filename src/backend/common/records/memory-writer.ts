import { randomUUID } from 'node:crypto';
import { createWorkQueue } from '#base/files/work-queue.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { type ConversationContext, type FlowContext, getMemoryFilePath } from '../shards/shard-path.js';
import type { StoreCore } from '../store-core.js';
import { storeLog } from '../store-log.js';
import { isTooLate, refuseLateWriters, wasDeleted } from './late-writers.js';
import { type MemoryEntry, parseMemoryEntry, type StoredEntry } from './memory-entry.js';

/** A new memory with the options that decide where it is stored. An id is always assigned by the store. */
export type NewMemory = Pick<MemoryEntry, 'type' | 'content' | 'tags' | 'timestamp' | 'data'> & {
  projectId?: string;
  flowContext?: FlowContext;
  conversationId?: string;
  conversationTitle?: string;
  /** Stores without a look for duplicates or related records. `flushBulkImport` has to follow. */
  bulkImport?: boolean;
};

type WriterOptions = {
  core: StoreCore;
  linkLater: (entry: StoredEntry, projectId?: string) => void;
};

const PLAIN_SOURCE_TAGS = ['chatgpt_web', 'cursor', 'claude', 'gemini'];

export function createMemoryWriter({ core, linkLater }: WriterOptions) {
  const additions = createWorkQueue();
  const appends = createWorkQueue();
  const nameOf = (tag: string) => `${core.basePath}:${tag}`;

  /** Stores a memory, or answers the stored one that equals it; rejects when it could not be stored. */
  async function addMemory(input: NewMemory): Promise<StoredEntry> {
    const { type, content, tags, timestamp, data } = input;
    const given = parseMemoryEntry({ type, content, tags, timestamp, data });
    if (input.bulkImport) return store(buildEntry(given, input), input);
    // Equal ones wait for each other: the second must find the first stored.
    return additions.run(content, () => addUnlessStored(given, input));
  }

  async function addUnlessStored(given: MemoryEntry, input: NewMemory): Promise<StoredEntry> {
    const duplicate = await findDuplicate(core, given);
    if (duplicate) return duplicate;
    const entry = await store(buildEntry(given, input), input);
    if (entry.type !== 'related_edge') linkLater(entry, input.projectId);
    return entry;
  }

  async function store(
    entry: StoredEntry,
    { projectId, flowContext, bulkImport, ...input }: NewMemory,
  ): Promise<StoredEntry> {
    if (entry.tags?.some((tag) => isTooLate(nameOf(tag))))
      throw new Error('What this memory belongs to was deleted meanwhile');
    try {
      const path = getMemoryFilePath(
        projectId,
        entry.timestamp!,
        entry.type,
        entry.tags,
        flowContext,
        core.basePath,
        conversationOf(entry.tags!, { projectId, ...input }),
      );
      await appends.run(entry.id, () => core.append(path, [entry], { isFlushed: !bulkImport }));
      // An import would write thousands of lines that nobody reads.
      if (!bulkImport) storeLog.info(`Appended memory ${entry.id} to shard: ${path}`);
      return entry;
    } catch (error) {
      storeLog.error(`Error writing memory to shard for ID ${entry.id}:`, error);
      throw error;
    }
  }

  /** Resolves once all is stored that was not too late. */
  async function endTags(tags: readonly string[]): Promise<void> {
    for (const tag of tags) refuseLateWriters(nameOf(tag));
    await appends.drain();
  }

  return { addMemory, endTags, wasEnded: (tag: string) => wasDeleted(nameOf(tag)) };
}

/** The stored memory of the same type, content, time and tags, the first in load order when there are several. */
async function findDuplicate(core: StoreCore, given: MemoryEntry): Promise<StoredEntry | undefined> {
  const records = await core.current();
  const tags = given.tags?.join(',') ?? '';
  const time = Date.parse(given.timestamp ?? '');
  const equals = new Set<StoredEntry>();
  for (const { entries, lengths, times, latest } of await core.readKnown()) {
    // Passes over most parts, since what is said now is newer than all that they hold.
    if (latest !== undefined && time > latest) continue;
    for (let place = lengths.indexOf(given.content.length); place >= 0; ) {
      const entry = entries[place];
      const isEqual =
        (!times || Object.is(times[place], time)) &&
        entry?.content === given.content &&
        entry.type === given.type &&
        (entry.timestamp ?? '') === (given.timestamp ?? '') &&
        (entry.tags?.join(',') ?? '') === tags;
      if (isEqual) equals.add(entry);
      place = lengths.indexOf(given.content.length, place + 1);
    }
  }
  return equals.size > 1 ? records.all().find((entry) => equals.has(entry)) : [...equals][0];
}

function buildEntry(given: MemoryEntry, options: NewMemory): StoredEntry {
  const { type, content, tags = [], data } = given;
  const added = optionTags(options).filter((tag) => !tags.includes(tag));
  const timestamp = given.timestamp || new Date().toISOString();
  const entry = { id: randomUUID(), timestamp, type, content, tags: [...tags, ...added], schemaVersion: 1 };
  return data ? { ...entry, data } : entry;
}

function optionTags({ projectId, flowContext }: NewMemory): string[] {
  if (!flowContext) return projectId ? [`project:${projectId}`] : [];
  const { graphId, nodeId } = flowContext;
  if (!graphId) return [];
  return [`flow:graph:${graphId}`, ...(nodeId ? [`flow:node:${nodeId}`] : [])];
}

/** The conversation that a record belongs to, as far as its options or tags tell. */
function conversationOf(
  tags: readonly string[],
  { conversationId, conversationTitle, projectId }: Partial<NewMemory>,
): ConversationContext | undefined {
  const source = sourceOf(tags);
  if (conversationId || conversationTitle) return { source, title: conversationTitle, id: conversationId };
  if (!source) return undefined;
  if (source === 'cursor' && projectId) return { source, id: projectId };
  const id = tagValue(tags, 'conversation:');
  const title = tagValue(tags, 'title:') ?? id;
  return title === undefined ? undefined : { source, title, id };
}

function sourceOf(tags: readonly string[]): string | undefined {
  const named = tagValue(tags, 'source:');
  if (named !== undefined) return named.split(':')[0];
  const plain = tags.find((tag) => PLAIN_SOURCE_TAGS.includes(tag));
  return plain === 'chatgpt_web' ? 'chatgpt' : plain;
}
