import { expect, test } from 'vitest';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { decorateNodes } from './decorate-nodes.js';

const node = (id: string, data: NodeData = {}, type = 'memo'): CanvasNode => ({
  id,
  type,
  position: { x: 0, y: 0 },
  data,
});

test('locked nodes stay in place, all behind a shut gate fade, and the rest is left as it is', () => {
  const nodes = [
    node('free'),
    node('gate', { enabled: false }, 'contextGate'),
    node('behind', { isLocked: true }),
    node('further'),
  ];
  const edges = ['free-gate', 'gate-behind', 'behind-further', 'further-behind'].map((id) => {
    const [source = '', target = ''] = id.split('-');
    return { id, source, target };
  });
  const [free, gate, behind, further] = decorateNodes(nodes, edges, new Set());
  expect(free).toBe(nodes[0]);
  expect(gate).toBe(nodes[1]);
  expect(behind).toMatchObject({
    className: 'node-locked node-blocked',
    draggable: false,
    data: { isBlocked: true },
  });
  expect(further).toMatchObject({ className: 'node-blocked', data: { isBlocked: true } });
  // The widget draws a node again for every new object.
  expect(decorateNodes([...nodes], edges, new Set())[3]).toBe(further);
});
