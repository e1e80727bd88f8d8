import { expect, test } from 'vitest';
import { createTestCanvas } from '../controller/test-canvas.js';
import { connectNodes } from './connect-nodes.js';

test('the second connection from a node is a branch, and none is made twice', () => {
  const { canvas, toasts } = createTestCanvas({});
  const connect = (source: string, target: string) =>
    connectNodes(canvas)({ source, target, sourceHandle: null, targetHandle: null });
  connect('a', 'b');
  connect('a', 'c');
  connect('a', 'c');
  expect(toasts).toEqual(['Connection already exists']);
  const [plain, branch, ...more] = canvas.getEdges();
  expect(more).toEqual([]);
  expect(plain).toMatchObject({ source: 'a', target: 'b', data: { noAnimate: true } });
  expect(plain).not.toHaveProperty('isBranch');
  expect(branch).toMatchObject({
    isBranch: true,
    branchConfig: { enabled: true, label: 'Branch to c', tracks: { identity: true, tools: true } },
    style: { stroke: '#9333ea', strokeWidth: 2 },
  });
});
