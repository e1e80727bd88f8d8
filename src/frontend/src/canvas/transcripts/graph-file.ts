import type { CanvasEdge, CanvasNode, SavedGraph } from '#shared/graph/graph-records.js';
import { isRecord } from '#shared/values/unknown-values.js';

/** An exported canvas. Of a private project, an import makes another private one. */
export type GraphFile = SavedGraph & { isPrivate?: boolean };

/** Tells the user why a file is no graph; its message is meant to be shown as it is. */
export class InvalidGraphFile extends Error {}

/**
 * Reads the text of a graph file. Every node and edge is checked, since one that the canvas cannot draw would make a
 * project that cannot be opened.
 */
export function parseGraphFile(text: string): GraphFile {
  const file: unknown = JSON.parse(text);
  if (!isRecord(file) || !Array.isArray(file.nodes) || !Array.isArray(file.edges)) {
    throw new InvalidGraphFile('Invalid graph file (must contain nodes and edges arrays)');
  }
  const { nodes, edges } = file;
  requireAll(nodes, 'node', isNode);
  requireAll(edges, 'edge', isEdge);
  return { nodes, edges, isPrivate: file.isPrivate === true };
}

function requireAll<Item>(
  items: unknown[],
  kind: string,
  isValid: (item: unknown) => item is Item,
): asserts items is Item[] {
  const index = items.findIndex((item) => !isValid(item));
  if (index >= 0) throw new InvalidGraphFile(`Invalid graph file (${kind} ${index + 1} cannot be read)`);
}

function isNode(item: unknown): item is CanvasNode {
  if (!isRecord(item) || !isRecord(item.data) || !isRecord(item.position)) return false;
  const { id, type, position } = item;
  return (
    isId(id) &&
    (type === undefined || typeof type === 'string') &&
    Number.isFinite(position.x) &&
    Number.isFinite(position.y)
  );
}

function isEdge(item: unknown): item is CanvasEdge {
  return isRecord(item) && isId(item.id) && isId(item.source) && isId(item.target);
}

function isId(value: unknown): boolean {
  return typeof value === 'string' && value !== '';
}
