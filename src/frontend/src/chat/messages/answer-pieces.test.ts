/*
 * A conversation with a tool call and a second model is turned into messages, and the copied text
 * of each answer is compared, using `isContinued` and `listAnswerTexts` together as the two halves
 * of one rule.
 */
import { expect, test } from 'vitest';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { chainToMessages } from '../../canvas/transcripts/linear-messages.js';
import { isContinued, listAnswerTexts } from './answer-pieces.js';

test('an answer is copied with what the model said after it had used a tool', () => {
  const turns: [type: string, data: NodeData][] = [
    ['claudeInput', { userMessage: 'When does it leave?' }],
    ['claudeResponse', { content: 'Let me look.' }],
    ['toolCall', { toolName: 'memory-search' }],
    ['claudeResponse', { content: 'At 21:45.' }],
    ['gptResponse', { content: 'At nine, I think.' }],
    ['claudeInput', { userMessage: 'Thanks' }],
    ['claudeResponse', { content: 'Bon voyage.' }],
  ];
  const nodes = turns.map(
    ([type, data], y): CanvasNode => ({ id: `n${y}`, type, data, position: { x: 0, y } }),
  );
  // `slice(1)` shifts the index by one, so `nodes[index]` is the node just before the target.
  const edges = nodes.slice(1).map(({ id }, index) => ({ id, source: nodes[index]!.id, target: id }));
  const ids = nodes.map(({ id }) => id);
  const messages = chainToMessages(nodes, edges, ids);
  // A question yields no texts, so its join is an empty string and `|| []` drops it. The second
  // Claude piece is skipped as continued, since its text was already collected from the first.
  const copied = messages.flatMap((_, index) =>
    isContinued(messages, index) ? [] : [...listAnswerTexts(messages, index)].join('\n\n') || [],
  );
  expect(copied).toEqual(['Let me look.\n\nAt 21:45.', 'At nine, I think.', 'Bon voyage.']);
});
