/*
 * Builds a graph from sample messages with the converter's own functions, opens it on a real
 * canvas and measures the boxes drawn there. The converter places nodes by estimated heights
 * before anything is drawn, so only the rendered sizes show whether the estimates leave enough
 * room.
 */
import { expect, test } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import { createEdgesFromNodesEmbedded, createNodesFromMessagesEmbedded } from './conversation-graph.js';
import type { ParsedMessage } from './parse-conversation.js';

const SENTENCE = 'The tide follows two main terms, which is why spring tides come every fortnight. ';
const CODE = `\`\`\`js\n${'tide(hour);\n'.repeat(12)}\`\`\``;
const LIST = '- Rope\n'.repeat(9);

const say = (speaker: string, content: string, rest: Partial<ParsedMessage> = {}): ParsedMessage => ({
  id: `${speaker}-${content.length}`,
  speaker,
  content,
  timestamp: '2026-10-02T08:00:00.000Z',
  model: 'gpt-5',
  ...rest,
});

test('on the canvas no message covers another', async () => {
  const messages = [
    say('user', 'Hi', { imageRefs: [{ name: 'tall.png', width: 40, height: 90 }] }),
    say('assistant', 'Hello'),
    say('assistant', SENTENCE.repeat(60)),
    say('assistant', LIST),
    say('assistant', `${SENTENCE}\n\n${CODE}\n\n${SENTENCE.repeat(4)}`),
    say('user', SENTENCE.repeat(60)),
    say('user', SENTENCE),
    say('assistant', ''),
  ];
  const nodes = await createNodesFromMessagesEmbedded(messages, {
    source: 'ChatGPT',
    projectId: 'p',
    // Answering the name counts as a copied picture; with undefined the picture would get no node.
    copyImage: async (name) => name,
  });
  const edges = createEdgesFromNodesEmbedded(nodes);
  const graph = { nodes, edges, viewport: { x: 0, y: 0, zoom: 0.35 } };
  // With keys, every answer offers to go on with another model.
  const providers = Object.fromEntries(CLOUD_PROVIDERS.map((id) => [id, { hasKey: true }]));
  const answers = { '/api/health/providers': () => ({ providers }) };
  const page = await openCanvas({ graphs: { trip: graph }, answers });
  await page.getByText('Rope').first().waitFor();
  const shown = page.locator('.react-flow__node .node-shell');
  // Eight messages and one picture make nine nodes, the empty answer included. Measuring before
  // all of them are drawn would leave some out of the comparison.
  await expect.poll(() => shown.count()).toBe(nodes.length);
  const boxes = await Promise.all((await shown.all()).map(async (node) => (await node.boundingBox())!));
  // Compares each box with those that start at the same height or lower, so a pair at different
  // heights is reported once. Touching is allowed: a box from 0 to 100 does not overlap one that
  // starts at 100.
  const overlaps = boxes.flatMap((a) =>
    boxes.filter(
      (b) => a !== b && a.x < b.x + b.width && b.x < a.x + a.width && a.y <= b.y && b.y < a.y + a.height,
    ),
  );
  expect(overlaps).toEqual([]);
});
