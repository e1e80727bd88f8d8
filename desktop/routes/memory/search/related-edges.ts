import type { StoredEntry } from '../../../../src/backend/common/memory-entry.js';
import { isRecord } from '../../../../src/shared/unknown-values.js';

/** A link between two memories. */
type RelatedEdge = { fromId: string; toId: string; reason: unknown };

/** The links of a memory, in store order. */
export function findEdges(memories: StoredEntry[], id: string): RelatedEdge[] {
  const edges: RelatedEdge[] = [];
  for (const { type, content } of memories) {
    // A store holds several links for each memory, and parsing all of them would hold up the whole server.
    if (type !== 'related_edge' || !content.includes(id)) continue;
    const edge = parseEdge(content);
    if (edge && (edge.fromId === id || edge.toId === id)) edges.push(edge);
  }
  return edges;
}

/** The memories at the other ends, each once. */
export function findOtherEnds(
  memories: StoredEntry[],
  edges: RelatedEdge[],
  id: string,
  maxCount: number,
): StoredEntry[] {
  const otherIds = new Set(edges.map(({ fromId, toId }) => (fromId === id ? toId : fromId)));
  const found = new Map(memories.filter((entry) => otherIds.has(entry.id)).map((entry) => [entry.id, entry]));
  return [...otherIds]
    .flatMap((otherId) => found.get(otherId) ?? [])
    .filter(({ type }) => type !== 'related_edge')
    .slice(0, Math.max(0, maxCount));
}

function parseEdge(content: string): RelatedEdge | undefined {
  try {
    const edge: unknown = JSON.parse(content);
    if (!isRecord(edge)) return undefined;
    const { fromId, toId, reason } = edge;
    return typeof fromId === 'string' && typeof toId === 'string' ? { fromId, toId, reason } : undefined;
  } catch {
    return undefined;
  }
}
