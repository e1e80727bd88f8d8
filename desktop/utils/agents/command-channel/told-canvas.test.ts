/*
 * Checks that a program outside gets the text of a found answer as the node tells it, not as the
 * canvas sent it. A stub plays the canvas, while the memory of a test store decides what may be
 * told.
 */
import { expect, test } from 'vitest';
import { runAs } from '#store/privacy/audience.js';
import { createTestStore } from '#store/test-store.js';
import { createToldCanvas } from './told-canvas.js';

const stores = createTestStore();

test('another program reads an answer only where the user shares it', async () => {
  const { memory, write } = await stores.open();
  await write('../projects_index.json', JSON.stringify({ projects: [] }));
  const answers: Record<string, object> = {
    open: { content: 'Take the ferry.' },
    kept: { content: 'Take the pills.', madeFrom: ['for-user'] },
  };
  const canvas = createToldCanvas(
    {
      execute: async (_id, action, params) => {
        const { nodeId: id = '', inputNodeId = '' } = params as Record<string, string>;
        const node = { graphId: 'trip', id, type: 'claudeResponse', data: answers[id] };
        // This text must show up in neither result: it would mean that the canvas's own answer had
        // been passed on.
        const found = { found: true, responseNodeId: inputNodeId, text: 'As it stands there' };
        return { success: true, result: action === 'get-node-data' ? node : found };
      },
    },
    memory,
  );
  const read = (inputNodeId: string) => canvas('c', 'find-response-node', { inputNodeId });
  // Without the outside audience the canvas's answer would come back unchanged, and nothing would
  // be tested.
  const told = await runAs('outside', () => Promise.all([read('open'), read('kept')]));
  expect(told).toMatchObject([
    { result: { found: true, text: 'Take the ferry.' } },
    { result: { found: true, text: 'The user keeps this from other programs.' } },
  ]);
});
