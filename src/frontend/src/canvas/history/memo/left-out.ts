import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { CHAT_INPUT_TYPES } from '#shared/graph/node-families.js';
import { listOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { createConnectionFinder } from '../connected-nodes.js';
import { listReplaced } from './memo-turns.js';

const NONE: ReadonlySet<string> = new Set();

/** Whether a model is told, by this message, of what leads to it: once it is sent, or right now, until the answer is there. */
export function isTelling({ type = '', data }: CanvasNode): boolean {
  return CHAT_INPUT_TYPES.has(type) && data.interactionState !== 'sent';
}

/** The turns that are bypassed for the sake of a memo, and that a message elsewhere still tells its model. */
export function findStillTold(nodes: CanvasNode[], edges: CanvasEdge[]): ReadonlySet<string> {
  const inMemos = listReplaced(nodes);
  const asleep = nodes.filter(({ id, data }) => data.bypassed && inMemos.has(id));
  if (asleep.length === 0) return NONE;
  const memos = nodes.filter(({ data }) => listOf(data.replacesNodes).length > 0);
  const findConnected = createConnectionFinder({ getNodes: () => nodes, getEdges: () => edges });
  const stillTold = new Set<string>();
  for (const message of nodes.filter(isTelling)) {
    const connected = new Set(findConnected(message.id));
    const inMemosHere = listReplaced(memos.filter(({ id }) => connected.has(id)));
    for (const { id } of asleep) if (connected.has(id) && !inMemosHere.has(id)) stillTold.add(id);
  }
  return stillTold;
}

/** Whether no model is told of a node any more. */
export function isLeftOut(canvas: CanvasOps, { id, data }: CanvasNode): boolean {
  return Boolean(data.bypassed) && !findStillTold(canvas.getNodes(), canvas.getEdges()).has(id);
}
