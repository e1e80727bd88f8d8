import { readStoredNumber, STORAGE_KEYS } from '#lib/window/storage.js';
import { randomId } from '#shared/values/random-id.js';
import type { CanvasOps } from '../controller/canvas-ops.js';

const LONGEST_ID = 60;

/** Named after the input node before it, but for names that would grow with each turn of a long conversation. */
export function nextInputId(inputNodeId: string, mark = randomId(4)): string {
  return `input_${inputNodeId.length > LONGEST_ID ? inputNodeId.slice(-8) : inputNodeId}_${mark}`;
}

/**
 * What the names of a turn's nodes end with. When another window or a reloaded one plays the same answer once more, they are
 * the same nodes, and nothing is there twice.
 */
export function markOf(turnId: string): string {
  return turnId.slice(-4);
}

/**
 * Takes the keyboard to the next message, and in follow mode the view. The user reads the answer first, and who has sent
 * that message by then is further on. Otherwise the view has left room for it below the answer, and stays as the user
 * wants it.
 */
export function followNextInput(canvas: CanvasOps, nodeId: string, reason: string): void {
  canvas.focusInput(nodeId);
  const delayMs = readStoredNumber(STORAGE_KEYS.followUpDelayMs) ?? 3000;
  setTimeout(() => {
    const node = canvas.getNode(nodeId);
    if (node && !node.data.userMessage && canvas.isFollowing()) canvas.followNode(nodeId, reason);
  }, delayMs);
}
