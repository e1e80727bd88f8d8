import { tagValue } from '#shared/memory/tag-value.js';
import { addToGroup, groupBy } from '#shared/values/group-by.js';
import type { MemoryEntry, StoredEntry } from './memory-entry.js';
import { parseRecord } from './parse-record.js';
import { createIntake } from './record-index.js';

/** The links between memories, from both ends. */
export function createRelationIndex() {
  const related = new Map<string, string[]>();
  const { add, takeInAll, prepare } = createIntake((entries, count) => {
    for (let place = 0; place < count; place++) {
      for (const [from, to] of linksOf(entries[place]!)) addToGroup(related, from, to);
    }
  });

  function remove(entries: ReadonlySet<StoredEntry>) {
    takeInAll();
    for (const [from, to] of [...entries].flatMap(linksOf)) {
      const others = related.get(from)!;
      others.splice(others.indexOf(to), 1);
      if (others.length === 0) related.delete(from);
    }
  }

  function getMap(): ReadonlyMap<string, readonly string[]> {
    takeInAll();
    return related;
  }

  return { add, remove, prepare, getMap };
}

/** Both directions of the link that a related edge holds. */
function linksOf({ type, content }: StoredEntry): [string, string][] {
  if (type !== 'related_edge') return [];
  const { fromId, toId } = parseRecord(content) ?? {};
  if (typeof fromId !== 'string' || typeof toId !== 'string' || !fromId || !toId) return [];
  return [
    [fromId, toId],
    [toId, fromId],
  ];
}

type Split = ReadonlyMap<string | undefined, readonly StoredEntry[]>;

/** The records of each conversation, in the order of the store. */
export function createConversationIndex() {
  // The store's own lists: copies for a hundred thousand conversations would fill the memory.
  const lists = new Map<string, (readonly StoredEntry[])[]>();
  const splits = new WeakMap<readonly StoredEntry[], { length: number; groups: Split }>();
  const { add, takeInAll, prepare } = createIntake((entries) => {
    for (const conversation of listConversations(entries)) {
      lists.set(conversation, [...(lists.get(conversation) ?? []), entries]);
    }
  });

  function remove(entries: ReadonlySet<StoredEntry>) {
    takeInAll();
    for (const conversation of listConversations(entries)) {
      // A shard is forgotten as a whole, so the first record of a list tells for all of it.
      const rest = lists.get(conversation)!.filter(([first]) => !entries.has(first!));
      if (rest.length > 0) lists.set(conversation, rest);
      else lists.delete(conversation);
    }
  }

  /** The lists are those of whole shards: they hold other conversations too, and a shard that has grown stands there twice. */
  function get(conversation: string): StoredEntry[] {
    takeInAll();
    return [...new Set(lists.get(conversation)?.flatMap((list) => split(list).get(conversation) ?? []))];
  }

  /** Kept, since chats without a name share a shard: it would be gone through once for each of them. */
  function split(list: readonly StoredEntry[]): Split {
    const known = splits.get(list);
    if (known?.length === list.length) return known.groups;
    const groups = groupBy(list, conversationOf);
    splits.set(list, { length: list.length, groups });
    return groups;
  }

  /** Another object after each change of the conversation, by which to keep what was worked out of its records. */
  function getState(conversation: string): object | undefined {
    takeInAll();
    return lists.get(conversation);
  }

  /** Whether it lies in several shards. */
  function isSpread(conversation: string): boolean {
    takeInAll();
    return lists.get(conversation)!.length > 1;
  }

  return { add, remove, get, getState, isSpread, prepare };
}

/** The conversation that a record belongs to. Those of coding assistants are called sessions. */
export function conversationOf({ tags }: Pick<MemoryEntry, 'tags'>): string | undefined {
  return tagValue(tags, 'conversation:') ?? tagValue(tags, 'session:');
}

export function listConversations(entries: Iterable<StoredEntry>): Set<string> {
  const conversations = new Set<string>();
  let known: StoredEntry['tags'];
  for (const entry of entries) {
    // The same list of tags as the record before, which many share, tells nothing new.
    if (entry.tags === known) continue;
    known = entry.tags;
    const conversation = conversationOf(entry);
    if (conversation !== undefined) conversations.add(conversation);
  }
  return conversations;
}
