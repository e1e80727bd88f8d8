/*
 * Checks on one small graph which messages get a model's name and which stay as they are. Each
 * input node stands for one case, and the authors are compared in node order.
 */
import { expect, test } from 'vitest';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { nameEarlyAuthors } from './name-early-authors.js';

const node = (id: string, type: string, data: NodeData): CanvasNode => ({
  id,
  type,
  position: { x: 0, y: 0 },
  data,
});
const edge = (source: string, target: string) => ({ id: `${source}-${target}`, source, target });

test('in an early graph, what was sent on gets the name of the model that said it', () => {
  const graph = {
    nodes: [
      node('ask', 'claudeInput', { userMessage: 'What do I need?' }),
      node('answer', 'claudeResponse', { content: 'Pack light.' }),
      node('sent-on', 'gptInput', { userMessage: 'Pack light.\n\n[Auto-forward context] The previous …' }),
      node('typed', 'gptInput', { userMessage: 'Pack what?' }),
      // The user may quote an answer to its model.
      node('quoted', 'claudeInput', { userMessage: 'Pack light.' }),
    ],
    edges: [edge('ask', 'answer'), edge('ask', 'sent-on'), edge('ask', 'typed'), edge('answer', 'quoted')],
  };
  const authors = nameEarlyAuthors(graph).nodes.map(({ data }) => data.source);
  // Only `sent-on` meets both conditions: an edge from another input node, and an answer's text
  // before the note. `typed` matches no answer, and `quoted` hangs below an answer instead of an
  // input node.
  expect(authors).toEqual([undefined, undefined, 'claude', undefined, undefined]);
});
