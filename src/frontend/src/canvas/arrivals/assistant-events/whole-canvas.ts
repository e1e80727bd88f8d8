import { showToast } from '#lib/window/toast.js';
import type { WindowEvents } from '#lib/window/window-events.js';
import { randomId } from '#shared/values/random-id.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { removeNodes } from '../../controller/user-changes.js';
import { tidyLayout } from '../../layout/tidy-layout.js';
import { addPlaced, freeId } from './node-changes.js';

/** The assistant leaves a choice to the user. */
export function createDecisionPoint(
  canvas: CanvasOps,
  detail: WindowEvents['kestrelbay:lumora-canvas-create-decision-point'],
): void {
  const { nodeId = '', question = '', x, y, createdBy = 'lumora-orchestrator' } = detail;
  const options = listOf(detail.options).map(textOf).filter(Boolean);
  if (!question || options.length < 2) throw new Error('A decision point needs a question and two options.');
  const node = {
    id: freeId(canvas, nodeId, 'decision'),
    type: 'decisionPoint',
    style: { width: 380, height: 250 },
    data: {
      label: 'Decision Point',
      question,
      options: options.map((label) => ({ id: randomId(4), label, votes: 0 })),
      status: 'pending',
      createdBy,
    },
  };
  addPlaced(canvas, node, { x, y });
  showToast('Lumora created a Decision Point', 2500);
}

export function arrangeNodes(
  canvas: CanvasOps,
  detail: WindowEvents['kestrelbay:lumora-canvas-auto-layout'],
): void {
  const direction = detail.direction === 'TB' ? 'TB' : 'LR';
  tidyLayout(canvas, { direction, message: `Lumora auto-laid out the canvas (${direction})` });
}

export function clearCanvas(canvas: CanvasOps): void {
  const nodeIds = canvas.getNodes().map(({ id }) => id);
  removeNodes(canvas, nodeIds, { message: 'Canvas cleared by Lumora' });
}
