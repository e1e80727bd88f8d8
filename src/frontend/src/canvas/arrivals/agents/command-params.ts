import type { CanvasNode } from '#shared/graph/graph-records.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import type { CanvasOps, Point } from '../../controller/canvas-ops.js';

// Agents send what they like: what would break the graph ends in an error that tells them what is wrong.

export function requireNode(canvas: CanvasOps, nodeId: unknown, role = 'Node'): CanvasNode {
  const node = canvas.getNode(String(nodeId));
  if (!node) throw new Error(`${role} "${nodeId}" not found`);
  return node;
}

export function requirePoint(value: unknown): Point {
  if (isRecord(value) && Number.isFinite(value.x) && Number.isFinite(value.y)) {
    return { x: Number(value.x), y: Number(value.y) };
  }
  throw new Error('position must be {x, y} with two numbers');
}

export function numberIn(value: unknown): number | undefined {
  return Number.isFinite(value) ? Number(value) : undefined;
}

/** The fields of a node. Models also send them as the text of an object, of which nothing would arrive. */
export function requireData(data: unknown): JsonRecord {
  if (isRecord(data)) return data;
  throw new Error('data must be an object');
}
