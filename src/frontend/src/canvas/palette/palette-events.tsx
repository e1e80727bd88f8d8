import { useEffect } from 'react';
import type { CustomNodeList } from '../../../../shared/custom-nodes.js';
import { randomId } from '../../../../shared/graph/random-id.js';
import { isBuilt } from '../../lib/features.js';
import { showToast } from '../../lib/toast.js';
import { useAnswer } from '../../lib/use-answer.js';
import { useWindowEvent } from '../../lib/window-events.js';
import { useController } from '../controller/canvas-context.js';
import { tidyLayout } from '../layout/tidy-layout.js';
import { createNodeCreators } from './node-creators.js';
import { addInOpenPlace } from './open-place.js';

/** Listens to the palette and to the assistant, which add and arrange nodes from outside the canvas. */
export function PaletteEvents() {
  const { canvas, store } = useController();

  const { data } = useAnswer<CustomNodeList>(isBuilt('customNodes') ? '/api/custom-nodes/list' : null);
  useEffect(() => store.setState({ customNodes: data?.nodes ?? [] }), [store, data]);

  useWindowEvent('kestrelbay:add-custom-node', (detail) => {
    if (detail?.nodeId) createNodeCreators(canvas).addCustomNode(detail.nodeId);
  });

  useWindowEvent('kestrelbay:lumora-canvas-create-decision-point', (detail) => {
    const { nodeId, question, options, x, y, createdBy = 'lumora-orchestrator' } = detail ?? {};
    if (!nodeId || !question || !Array.isArray(options) || options.length < 2) return;
    const hasPlace = typeof x === 'number' && typeof y === 'number';
    const data = {
      label: 'Decision Point',
      question,
      options: options.map((label) => ({ id: randomId(4), label, votes: 0 })),
      status: 'pending',
      createdBy,
    };
    const node = {
      // The assistant may name a node that is there already.
      id: canvas.getNode(nodeId) ? `decision-${randomId(6)}` : nodeId,
      type: 'decisionPoint',
      position: hasPlace ? { x, y } : canvas.getViewCenter(),
      style: { width: 380, height: 250 },
      data,
    };
    if (hasPlace) canvas.setNodes((nodes) => [...nodes, node]);
    else addInOpenPlace(canvas, node);
    showToast('Lumora created a Decision Point', 2500);
  });

  useWindowEvent('kestrelbay:lumora-canvas-auto-layout', (detail) => {
    const direction = detail?.direction === 'TB' ? 'TB' : 'LR';
    tidyLayout(canvas, direction);
    showToast(`Lumora auto-laid out the canvas (${direction})`, 2500);
  });

  useWindowEvent('kestrelbay:lumora-canvas-clear', () => {
    canvas.setEdges(() => []);
    canvas.setNodes(() => []);
    showToast('Canvas cleared by Lumora', 3000);
  });

  return null;
}
