import type { CanvasOps } from '../controller/canvas-ops.js';

export const ATTACHMENT_TYPES: ReadonlySet<string> = new Set(['file', 'imageContext', 'imageGen']);

/**
 * What a node knows of: itself, everything that leads to it, nearest first, then the files and pictures that hang on
 * any of these, in whichever direction.
 */
export function collectConnectedNodeIds(
  canvas: Pick<CanvasOps, 'getNodes' | 'getEdges'>,
  nodeId: string,
): string[] {
  const edges = canvas.getEdges();
  const sources = new Map<string, string[]>();
  for (const { source, target } of edges) sources.set(target, [...(sources.get(target) ?? []), source]);

  const upstream = new Set<string>();
  const waiting = [nodeId];
  while (waiting.length > 0) {
    const id = waiting.pop()!;
    if (upstream.has(id)) continue;
    upstream.add(id);
    waiting.push(...(sources.get(id) ?? []).toReversed());
  }

  const touched = new Set(
    edges.flatMap(({ source, target }) => [
      ...(upstream.has(source) ? [target] : []),
      ...(upstream.has(target) ? [source] : []),
    ]),
  );
  const attached = canvas
    .getNodes()
    .filter(({ id, type }) => ATTACHMENT_TYPES.has(type ?? '') && touched.has(id) && !upstream.has(id))
    .map(({ id }) => id);
  return [...upstream, ...attached];
}
