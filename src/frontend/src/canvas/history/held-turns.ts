import { nameTurn } from '#shared/graph/find-turns.js';
import { CHAT_RESPONSE_TYPES } from '#shared/graph/node-families.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { collectConnectedNodes } from './connected-nodes.js';
import { listReplaced } from './memo/memo-turns.js';

/**
 * The turns that a message goes on from, also those that a memo stands for. Of its conversation, memory tells of no others:
 * they belong to other branches, or the user has left them out.
 */
export function listHeldTurns(canvas: CanvasOps, inputNodeId: string): string[] {
  const connected = collectConnectedNodes(canvas, inputNodeId);
  const inMemos = listReplaced(connected);
  const held = connected.filter(
    ({ id, type = '', data }) => CHAT_RESPONSE_TYPES.has(type) && (!data.bypassed || inMemos.has(id)),
  );
  return [...new Set(held.map(nameTurn))];
}
