import type { NodeSize } from '../../../../shared/graph/graph-records.js';
import { randomId } from '../../../../shared/graph/random-id.js';
import { readStoredNumber, STORAGE_KEYS } from '../../lib/storage.js';
import type { CanvasOps, Point } from '../controller/canvas-ops.js';
import type { TurnChain } from './turn-chain.js';

const UNMEASURED_HEIGHT = 200;
const NARROWEST_INPUT = 330;
const LONGEST_ID = 60;

/** Named after the input node before it, but for names that would grow with each turn of a long conversation. */
export function nextInputId(inputNodeId: string): string {
  return `input_${inputNodeId.length > LONGEST_ID ? randomId(8) : inputNodeId}_${randomId(4)}`;
}

/**
 * As wide as there is room for beside the answer, which the user may still be reading. Where that is too little to write in,
 * the view moves once they begin.
 */
export function fitNextInput(canvas: CanvasOps, x: number, size: NodeSize): NodeSize {
  const room = Math.floor(canvas.getRoomBeside(x));
  return room >= NARROWEST_INPUT && room < size.width ? { ...size, width: room } : size;
}

/** Beside the end of the answer: there the user has read to, and the conversation stays a row. */
export function placeNextInput(
  canvas: CanvasOps,
  chain: Pick<TurnChain, 'y' | 'getLast'>,
  x: number,
  { width, height }: NodeSize,
): Point {
  const last = chain.getLast();
  const lastHeight = (last && canvas.measure(last.id)?.height) ?? UNMEASURED_HEIGHT;
  const end = (last?.position.y ?? chain.y) + lastHeight;
  return { x, y: canvas.findFreeY(x, Math.max(chain.y, end - height), width, height, 10) };
}

/**
 * Takes the keyboard to the next message, and in follow mode the view. The user reads the answer first, and who has sent
 * that message by then is further on. Otherwise the view has left room for it beside the answer, and stays as the user
 * wants it.
 */
export function followNextInput(canvas: CanvasOps, nodeId: string, reason: string): void {
  canvas.focusInput(nodeId);
  const delayMs = readStoredNumber(STORAGE_KEYS.followUpDelayMs) ?? 3000;
  setTimeout(() => {
    const node = canvas.getNode(nodeId);
    if (!node || node.data.userMessage || !canvas.isFollowing()) return;
    const { x, y } = node.position;
    canvas.followCenter(x + 180, y + 120, reason, nodeId);
  }, delayMs);
}
