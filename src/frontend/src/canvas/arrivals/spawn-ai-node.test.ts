import { expect, test } from 'vitest';
import { createTestCanvas } from '../controller/test-canvas.js';
import { createSpawnAINode } from './spawn-ai-node.js';

test('a conversation goes on with another model below the answer, and never on top of another node', () => {
  const answer = {
    id: 'answer',
    type: 'gptResponse',
    position: { x: 100, y: 200 },
    style: { width: 600 },
    data: {},
  };
  const { canvas, toasts } = createTestCanvas({ nodes: [answer] });
  const { spawnAINode } = createSpawnAINode(canvas);
  spawnAINode('answer', 'claude');
  spawnAINode('answer', 'local');
  spawnAINode('answer', 'oracle');
  spawnAINode('gone', 'claude');
  expect(canvas.getNodes().slice(1)).toMatchObject([
    { type: 'claudeInput', position: { x: 100, y: 512 }, data: { label: 'Continue with Claude...' } },
    { type: 'localChatInput', position: { x: 804, y: 512 }, data: { label: 'Continue with Local AI...' } },
  ]);
  expect(canvas.getEdges()).toMatchObject([{ source: 'answer' }, { source: 'answer' }]);
  expect(toasts).toEqual([
    'Continue with Claude spawned!',
    'Continue with Local AI spawned!',
    'Error: Cannot find source node for chain continuation',
  ]);
});
