import { expect, test } from 'vitest';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { toWidgetNode } from './widget-items.js';

const PLAIN = { width: 520, stroke: 'rgb(1 2 3 / 50%)', strokeDasharray: '8,4', fill: 'var(--color-ink)' };

test.each([
  'url(https://example.org/?q=secret)',
  'url(//example.org/)',
  'url("/\t/example.org/")',
  '\\75rl(\\2f\\2f example.org)',
  'image-set("https:example.org" 1x)',
  ['url(https://example.org/)'],
])('of a node with a background of %j, the widget gets only what it can draw by itself', (address) => {
  const node = {
    id: 'a',
    type: 'constructor',
    style: { ...PLAIN, backgroundImage: address },
    markerEnd: { type: 'arrow', color: address },
    domAttributes: { style: { backgroundImage: address } },
    handles: 5,
    measured: { width: 5, height: '100%' },
    height: '100%',
    width: 5,
    data: { content: address },
  };
  const shown = toWidgetNode(node as unknown as CanvasNode);
  expect(shown).toEqual({
    id: 'a',
    ariaLabel: expect.any(String),
    style: PLAIN,
    markerEnd: { type: 'arrow' },
    width: 5,
    data: node.data,
  });
  // The widget draws a node again for every new object.
  expect(toWidgetNode(node as unknown as CanvasNode)).toBe(shown);
});
