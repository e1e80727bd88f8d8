import { expect, test } from 'vitest';
import { createTalkColumn, TALK_WIDTH, UNDRAWN_HEIGHT } from '#shared/graph/talk-column.js';
import { createTestCanvas } from '../canvas/controller/test-canvas.js';
import { addNextInput } from './next-message.js';

test('a new conversation stands beside an imported one that the canvas has never shown', () => {
  const takePlace = createTalkColumn(100);
  const { canvas } = createTestCanvas({
    nodes: [
      {
        id: 'question',
        type: 'claudeInput',
        position: takePlace(UNDRAWN_HEIGHT.question),
        data: { userMessage: 'Where to?', interactionState: 'sent' },
      },
      {
        id: 'answer',
        type: 'claudeResponse',
        position: takePlace(UNDRAWN_HEIGHT.answer),
        data: { content: 'Lisbon.' },
      },
    ],
  });
  const id = addNextInput(canvas, { provider: 'claude', end: null });
  expect(canvas.getNode(id)!.position.x).toBeGreaterThan(100 + TALK_WIDTH);
});
