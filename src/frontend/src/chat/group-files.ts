import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';

const FILE_TYPES = new Set(['file', 'fileContextBlock', 'imageContext']);

/** The files that go along with each message, by its id. */
export function groupFiles({
  nodes,
  edges,
}: {
  nodes: CanvasNode[];
  edges: CanvasEdge[];
}): ReadonlyMap<string, CanvasNode[]> {
  const files = new Map(nodes.filter(({ type = '' }) => FILE_TYPES.has(type)).map((node) => [node.id, node]));
  const byMessage = new Map<string, CanvasNode[]>();
  if (files.size === 0) return byMessage;
  for (const { source, target } of edges) {
    const file = files.get(source);
    if (file) byMessage.set(target, [...(byMessage.get(target) ?? []), file]);
  }
  // Several pictures of an imported message are a chain that leads to it.
  const listBefore = (id: string, seen: ReadonlySet<string>): CanvasNode[] =>
    (byMessage.get(id) ?? []).flatMap((file) =>
      seen.has(file.id) ? [] : [...listBefore(file.id, new Set([...seen, file.id])), file],
    );
  return new Map([...byMessage.keys()].map((id) => [id, listBefore(id, new Set([id]))]));
}
