import { NodeChangeset } from '@xyflow/react';
import { afterEach, expect, test, vi } from 'vitest';
import { useToasts } from '#lib/window/toast.js';
import { toggleBypass } from '../chrome/node-menu/node-actions.js';
import { addFileNode } from '../files/join-file.js';
import { tidyLayout } from '../layout/tidy-layout.js';
import { keepPlacesBeforeKeys, keepSize } from '../surface/keep-places.js';
import { createTestCanvas } from './test-canvas.js';
import { takeBackLast } from './way-back.js';

afterEach(() => vi.useRealTimers());

const at = (x: number) => ({ x, y: 0 });
const question = { id: 'q', type: 'claudeInput', position: at(500), data: {} };
const file = { id: 'f', type: 'file', position: at(0), data: { label: 'Plan' } };
const open = () => {
  const { canvas, toasts } = createTestCanvas({ nodes: [question] });
  return { canvas, toasts, ids: () => [...canvas.getNodes(), ...canvas.getEdges()].map(({ id }) => id) };
};

test('Ctrl+Z takes back one change after the other, and nothing that came since', () => {
  const { canvas, ids } = open();
  addFileNode(canvas, file);
  expect(ids()).toEqual(['q', 'f', 'edge-f-q']);
  toggleBypass(canvas, 'q');
  const { onResizeStart, onResizeEnd } = keepSize(canvas, 'q');
  onResizeStart();
  canvas.setNodes((nodes) => nodes.map((node) => (node.id === 'q' ? { ...node, width: 900 } : node)));
  onResizeEnd();
  canvas.updateNodeData('q', { inputText: 'Since' });

  takeBackLast(canvas);
  expect(canvas.getNode('q')).toMatchObject({ width: undefined, data: { bypassed: true } });
  takeBackLast(canvas);
  expect(canvas.getNode('q')!.data).toMatchObject({ bypassed: undefined, inputText: 'Since' });
  takeBackLast(canvas);
  expect(ids()).toEqual(['q']);
});

test('what was written into something new is not lost by Ctrl+Z', () => {
  const { canvas, ids } = open();
  addFileNode(canvas, file);
  canvas.updateNodeData('f', { label: 'My plan' });
  takeBackLast(canvas);
  const { action } = useToasts.getState().at(-1)!;
  action!.onClick();
  expect(ids()).toEqual(['q', 'f', 'edge-f-q']);
  expect(canvas.getNode('f')!.data.label).toBe('My plan');
});

test('after tidying, all nodes go back to their places, also those that have made room since', () => {
  const nodes = [question, { ...file, position: at(1234) }];
  const { canvas } = createTestCanvas({ nodes, edges: [{ id: 'fq', source: 'f', target: 'q' }] });
  const places = () => canvas.getNodes().map(({ position }) => position);
  const before = places();
  tidyLayout(canvas, { message: 'In order' });
  expect(places()).not.toEqual(before);
  canvas.setNodes((nodes) =>
    nodes.map((node) => ({ ...node, position: { ...node.position, y: node.position.y + 40 } })),
  );
  takeBackLast(canvas);
  expect(places()).toEqual(before);
});

test('a message that was answered since it was added stays', () => {
  const { canvas, toasts, ids } = open();
  addFileNode(canvas, { ...question, id: 'new' }, null);
  canvas.setNodes((nodes) => [...nodes, { ...file, id: 'a', type: 'claudeResponse' }]);
  canvas.setEdges((edges) => [...edges, { id: 'new-a', source: 'new', target: 'a' }]);
  const before = ids();
  takeBackLast(canvas);
  expect(ids()).toEqual(before);
  expect(toasts.at(-1)).toContain('stays');
});

test('Ctrl+Z takes back a whole move with the arrow keys, and not the one before a pause', () => {
  vi.useFakeTimers();
  const { canvas } = open();
  const keepPlaces = keepPlacesBeforeKeys(canvas);
  const press = (x: number) => {
    const changes = new NodeChangeset([{ type: 'position', id: 'q', position: at(x), dragging: false }]);
    keepPlaces(changes);
    canvas.setNodes((nodes) => changes.applyTo(nodes) as typeof nodes);
    vi.advanceTimersByTime(300);
  };
  for (const x of [505, 510, 515, 520, 525]) press(x);
  vi.advanceTimersByTime(3000);
  for (const x of [530, 535]) press(x);
  for (const x of [525, 500]) {
    takeBackLast(canvas);
    expect(canvas.getNode('q')!.position).toEqual(at(x));
  }
});
