import type { NodeSize } from '../../../../shared/graph/graph-records.js';
import type { CanvasOps, Point } from '../controller/canvas-ops.js';
import { readStoredNumber } from '../history/stored-number.js';
import type { TurnChain } from './turn-chain.js';

const UNMEASURED_HEIGHT = 200;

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

/** The user reads the answer first. Whoever has sent the next message by then is further on. */
export function followNextInput(canvas: CanvasOps, nodeId: string, reason: string): void {
  const delayMs = readStoredNumber('followupDelayMs') ?? 3000;
  setTimeout(() => {
    const node = canvas.getNode(nodeId);
    if (!node || node.data.userMessage) return;
    const { x, y } = node.position;
    canvas.followCenter(x + 180, y + 120, reason, nodeId);
  }, delayMs);
}
