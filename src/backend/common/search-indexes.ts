import { DAY_MS } from '../base/clock/clock.js';
import type { StoredEntry } from './memory-entry.js';
import { parseRecord } from './parse-record.js';
import { createGroupIndex } from './record-index.js';

/** Older memories get no more links. */
export const RECENT_MS = 30 * DAY_MS;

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
      others.splice(others.indexOf(to), 1);
      if (others.length === 0) related.delete(from);
    }
  }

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

/** The memories that new ones are linked with, by type. What was old when it came here never gets recent again. */
export function createRecentIndex() {
  const { add, remove, get } = createGroupIndex(({ type }) => type);
  return {
    add: (entries: readonly StoredEntry[]) => add(entries.filter(isRecent)),
    remove,
    get,
  };
}

/** Also a memory without a time, or with one to come, counts as recent. */
function isRecent({ timestamp }: StoredEntry): boolean {
  return !timestamp || Date.parse(timestamp) >= Date.now() - RECENT_MS;
}
