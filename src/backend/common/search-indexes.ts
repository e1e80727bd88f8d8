import { isRecord } from '../../shared/records.js';
import type { StoredEntry } from './memory-entry.js';
import { createGroupIndex } from './record-index.js';

const MONTH_MS = 30 * 24 * 60 * 60 * 1000;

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
  try {
    const edge: unknown = JSON.parse(content);
    if (!isRecord(edge)) return [];
    const { fromId, toId } = edge;
    if (typeof fromId !== 'string' || typeof toId !== 'string' || !fromId || !toId) return [];
    return [
      [fromId, toId],
      [toId, fromId],
    ];
  } catch {
    return [];
  }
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
export function isRecent({ timestamp }: StoredEntry): boolean {
  return !timestamp || Date.parse(timestamp) >= Date.now() - MONTH_MS;
}
