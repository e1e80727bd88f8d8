import { expect, test } from 'vitest';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { readUpstream } from './read-upstream.js';

const node = (id: string, type: string, data: NodeData = {}): CanvasNode => ({
  ...{ id, type, data },
  position: { x: 0, y: 0 },
});
const edges = (...ids: string[]) =>
  ids.map((id) => ({ id, source: id.split('-')[0]!, target: id.split('-')[1]! }));

const profile = node('profile', 'contextProfile', { content: 'Ada', microRendering: 'Ada' });
const keystone = node('keystone', 'keystone', { content: 'Likes tea' });
const question = node('question', 'gptInput', { userMessage: 'Which way?' });

test('a model gets what was answered, the oldest first, and nothing of the profile', () => {
  const nodes = [
    profile,
    question,
    node('first', 'gptResponse', {
      content: 'North (file)',
      movedCode: [{ reference: '(file)', block: '`go(north)` ' }],
    }),
    node('hidden', 'geminiResponse', { content: 'Nowhere', bypassed: true }),
    node('table', 'enhancedLumoraResponse', {
      content: 'Both say south',
      roundtableResults: [{ model: 'm1', text: 'South' }, { response: 'Also south' }, { model: 'm3' }],
    }),
  ];
  const path = edges('profile-question', 'question-first', 'first-hidden', 'hidden-table', 'table-me');
  expect(readUpstream('me', { nodes, edges: path }).text).toBe(
    '[gptResponse] North `go(north)`\n\n---\n\n[enhancedLumoraResponse] Both say south\n\n' +
      '--- Roundtable Individual Responses ---\n\n[m1]: South\n\n[unknown model]: Also south',
  );
});

test.each([
  ['the nearest model', [question, node('a', 'claudeResponse')], ['question-a', 'a-me'], 'anthropic'],
  ['a circle', [node('a', 'memo'), node('b', 'toolCall')], ['a-b', 'b-a', 'a-me'], 'unknown'],
  ['a local model', [node('a', 'localChatResponse')], ['a-me'], 'local'],
  ['no model', [profile, keystone], ['profile-me', 'keystone-me'], 'unknown'],
])('who wrote it, with %s before the node', (_, nodes, path, genus) =>
  expect(readUpstream('me', { nodes, edges: edges(...path) })).toEqual({ text: '', genus }),
);
