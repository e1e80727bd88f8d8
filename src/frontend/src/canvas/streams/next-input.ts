import { readStoredNumber, STORAGE_KEYS } from '#lib/window/storage.js';
import { randomId } from '#shared/values/random-id.js';
import type { CanvasOps } from '../controller/canvas-ops.js';

const LONGEST_ID = 60;

/** Named after the input node before it, but for names that would grow with each turn of a long conversation. */
export function nextInputId(inputNodeId: string): string {
  return `input_${inputNodeId.length > LONGEST_ID ? randomId(8) : inputNodeId}_${randomId(4)}`;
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
