import { filterInSlices } from '#base/processes/work-slices.js';
import { isRecord } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '#store/records/memory-entry.js';

/** A link between two memories. */
type RelatedEdge = { fromId: string; toId: string; reason: unknown };

/** The links of a memory, in store order. */
export async function findEdges(memories: readonly StoredEntry[], id: string): Promise<RelatedEdge[]> {
  // A store holds several links for each memory, and parsing all of them would take long.
  const isLinked = ({ type, content }: StoredEntry) => type === 'related_edge' && content.includes(id);
  const linked = await filterInSlices(memories, isLinked, { pauseMs: 0 });
  return linked.flatMap(({ content }) => {
    const edge = parseEdge(content);
    return edge && (edge.fromId === id || edge.toId === id) ? [edge] : [];
  });
}

/** The memories at the other ends, each once. */
export async function findOtherEnds(
  memories: readonly StoredEntry[],
  edges: RelatedEdge[],
  id: string,
  maxCount: number,
): Promise<StoredEntry[]> {
  const otherIds = new Set(edges.map(({ fromId, toId }) => (fromId === id ? toId : fromId)));
  const others = await filterInSlices(memories, (entry) => otherIds.has(entry.id), { pauseMs: 0 });
  const found = new Map(others.map((entry) => [entry.id, entry]));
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
