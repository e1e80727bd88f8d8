/*
 * Checks, without a browser, the plain functions behind custom nodes: how properties are written
 * into the sandbox's script, how text is gathered from the nodes before a tool, and how form
 * entries become arguments. The tests share no state.
 */
import { expect, test } from 'vitest';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { createTestCanvas } from '../../controller/test-canvas.js';
import { readCustomNode } from './read-custom-node.js';
import { startValues, toToolArgs } from './run/execute-mapped-tool.js';
import { gatherUpstreamText } from './run/upstream-context.js';
import { serializeSandboxProps } from './sandbox/sandbox-props.js';

test('only data reaches a component, and none of it can end the script that it stands in', () => {
  const shared = { depth: 3n };
  // One object stands under two keys. The second place becomes `[circular]` although there is no
  // loop, since any object met before is replaced.
  const literal = serializeSandboxProps({
    a: shared,
    b: shared,
    c: () => 1,
    d: undefined,
    e: '</script>\u2028',
  });
  expect(literal).not.toMatch(/[<>\u2028]/);
  // Parsed twice, because the literal is a string that itself holds JSON.
  expect(JSON.parse(JSON.parse(literal))).toEqual({
    ...{ a: { depth: '3' }, b: '[circular]', c: null, d: null },
    e: '</script>\u2028',
  });
});

test('a tool is told what all nodes before it say, the farthest first', () => {
  const node = (id: string, type: string, data: object) => ({ id, type, data }) as CanvasNode;
  // The edge `tool-far` closes a loop, which the walk must survive. `near` has no type and a null
  // `content`, so it is named `node` and its `toolResult` is used; `empty` adds no block.
  const { canvas } = createTestCanvas({
    nodes: [
      node('far', 'gptResponse', {
        content: ' Once (file)',
        movedCode: [{ reference: '(file)', block: '`upon()`' }],
      }),
      node('near', '', { content: null, toolResult: { tide: 'high' } }),
      node('empty', 'memo', { text: '' }),
      node('tool', 'customNode-x', {}),
    ],
    edges: ['far-near', 'near-tool', 'empty-tool', 'tool-far'].map((id) => {
      // The ids are split at the hyphen, so the names of these nodes must not contain one.
      const [source, target] = id.split('-') as [string, string];
      return { id, source, target };
    }),
  });
  expect(gatherUpstreamText(canvas, 'tool')).toBe(
    '--- from gptResponse (far) ---\nOnce `upon()`\n\n--- from node (near) ---\n{\n  "tide": "high"\n}',
  );
});

test('what the user enters becomes arguments of the kinds that the manifest names', () => {
  // The last entry is no record with a name, so it is dropped and four fields remain.
  const fields = readCustomNode(
    {
      type: 'both',
      inputConfig: {
        fields: [
          { name: 'place', label: 'Place', required: true, default: 'Hull' },
          { name: 'days', type: 'number' },
          { name: 'depth', type: 'number' },
          { name: 'tides', type: 'boolean', required: true },
          'no field',
        ],
      },
    },
    '',
    'sea',
  ).fields!;
  const values = startValues(fields);
  // The comma counts as a decimal sign, an empty number stays an empty string, and `false`
  // satisfies a required field because its text is not empty.
  expect(toToolArgs(fields, { ...values, days: '1,5' })).toEqual({
    ...{ place: 'Hull', days: 1.5, depth: '', tides: false },
  });
  expect(() => toToolArgs(fields, { ...values, days: '3 or 4' })).toThrow('is no number');
  expect(() => toToolArgs(fields, { ...values, place: ' ' })).toThrow('Place is required.');
  // Whoever comes back finds what they last ran the tool with.
  expect(startValues(fields, { place: 'Kiel', other: 1 })).toEqual({ ...values, place: 'Kiel' });
});
