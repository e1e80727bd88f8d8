/*
 * Keeps two lookup tables in step with the records: links between ids, and turns by conversation.
 * Both indexes are told of changes through add and remove, and removal takes for granted that the
 * same records were added before.
 */
import { type StoredEntry, tagValue } from './memory-entry.js';
import { parseRecord } from './parse-record.js';

/** The links between memories, from both ends. */
export function createRelationIndex() {
  const related = new Map<string, string[]>();

  function add(entries: readonly StoredEntry[]) {
    for (const [from, to] of entries.flatMap(linksOf)) {
      const others = related.get(from);
      if (others) others.push(to);
      else related.set(from, [to]);
    }
  }

  function remove(entries: ReadonlySet<StoredEntry>) {
    for (const [from, to] of [...entries].flatMap(linksOf)) {
      const others = related.get(from)!;
      // Takes out one occurrence: two edges between A and B give A the list B, B, and removing one
      // edge leaves the other B. For an absent id, indexOf gives -1 and splice would take the last
      // one instead.
      others.splice(others.indexOf(to), 1);
      if (others.length === 0) related.delete(from);
    }
  }

  // This is the live Map, read-only by its type alone, so later changes show in it.
  return { add, remove, map: related as ReadonlyMap<string, readonly string[]> };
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

/** The turns of each conversation that are stored as a whole, question and answer in one text. */
export function createTurnIndex() {
  const turns = new Map<string, StoredEntry[]>();

  function add(entries: readonly StoredEntry[]) {
    for (const entry of entries) {
      const conversation = conversationOf(entry);
      if (conversation === undefined) continue;
      const others = turns.get(conversation);
      if (others) others.push(entry);
      else turns.set(conversation, [entry]);
    }
  }

  function remove(entries: ReadonlySet<StoredEntry>) {
    // The Set makes each conversation come up once; a second round could find its list already
    // deleted and fail on filter. The empty array drops records without a conversation.
    for (const conversation of new Set([...entries].flatMap((entry) => conversationOf(entry) ?? []))) {
      const rest = turns.get(conversation)!.filter((entry) => !entries.has(entry));
      if (rest.length > 0) turns.set(conversation, rest);
      else turns.delete(conversation);
    }
  }

  return {
    add,
    remove,
    // Hands out the stored list itself: a later add extends it, while remove puts a new, shorter
    // list in its place.
    get: (conversation: string): readonly StoredEntry[] => turns.get(conversation) ?? [],
  };
}

function conversationOf({ type, tags }: StoredEntry): string | undefined {
  return type === 'conversation' ? tagValue(tags, 'conversation:') : undefined;
}
