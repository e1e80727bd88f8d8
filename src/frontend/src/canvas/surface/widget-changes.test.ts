import { expect, test, vi } from 'vitest';
import type { GraphController } from '../controller/graph-controller.js';
import { createTestCanvas } from '../controller/test-canvas.js';
import { keepViewport } from './widget-changes.js';

test('a view that the buttons have changed is kept; opening a graph changes nothing', () => {
  const { store } = createTestCanvas({});
  const noteChange = vi.fn();
  const onMoveEnd = keepViewport({ store, noteChange } as unknown as GraphController);
  onMoveEnd(null, { x: 40, y: 184, zoom: 1 });
  expect(noteChange).not.toHaveBeenCalled();
  onMoveEnd(null, { x: 20, y: 150, zoom: 1.2 });
  expect(noteChange).toHaveBeenCalledOnce();
  expect(store.getState().viewport?.zoom).toBe(1.2);
});
