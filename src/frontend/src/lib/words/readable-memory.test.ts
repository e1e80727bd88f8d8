import { expect, test } from 'vitest';
import { plainMemory, readableMemory } from './readable-memory.js';

const LINE = '[This message was authored by Lumora as orchestrator, not by Ada.]\n\n';

test.each([
  ['actor:mobile-dev_1a2b', 'User: Which knot?\n\nAssistant: A bowline.', 'You: Which knot?'],
  [
    'actor:lumora-orchestrator',
    `User: [2026-04-05 12:00] ${LINE}- Which?\n\nAssistant: Both.`,
    'Lumora:\n- Which?',
  ],
  [
    'actor:external-ai',
    'User: Which knot?\n\nAssistant: For whom?\n\nUser: Mia',
    'Outside agent: Which knot?',
  ],
])('by its tag %s, %j begins with who has asked', (tag, content, beginning) => {
  const [question, answer, reply] = readableMemory({ content, tags: [tag] }).split('\n\n');
  expect(question).toBe(beginning);
  expect(answer).toMatch(/^Assistant: /);
  // Whatever follows an answer, the user has said.
  if (reply) expect(reply).toBe('You: Mia');
});

test('what the user has typed keeps its signs, and an answer does without', () => {
  const content = 'User: Is __4711__ mine?\n\n# 12\n\nAssistant: It is **yours**.';
  expect(plainMemory({ content })).toBe('You: Is __4711__ mine?\n\n# 12\n\nAssistant: It is yours.');
});
