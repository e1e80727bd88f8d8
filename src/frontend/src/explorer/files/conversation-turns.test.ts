/*
 * Feeds small hand-made records through readConversationTurns and compares single fields of the
 * turns that come back. The cases cover who is named as speaker, how notes of an import are
 * rewritten, how one record is split into two turns, and which input gives null. Nearly all of
 * them build their text with the helper read, while the cases of a pretty-printed chat and of
 * broken or blank text pass it in directly.
 */
import { expect, test } from 'vitest';
import { readConversationTurns } from './conversation-turns.js';

/**
 * The empty line between records is skipped by the reader, so these tests cover that too.
 * JSON.stringify escapes line breaks inside a value, which keeps each record on one line.
 */
const read = (...lines: object[]) =>
  readConversationTurns(`${lines.map((line) => JSON.stringify(line)).join('\n\n')}\n`);

test('who speaks is told by the metadata, else by tags, else by the data', () => {
  const turns = read(
    { content: 'a', tags: ['speaker:user'] },
    { content: 'b', tags: ['speaker:user', 'model:gpt'], metadata: { messageRole: 'assistant' } },
    { content: 'c', data: { role: 'assistant', model: 'claude' } },
    { content: 'd' },
    { content: 'e', tags: ['speaker:tool', 'model:all'] },
    { content: 'f', type: 'claude_project_document' },
  );
  // Record b has a user tag, but its messageRole comes first, so it is named after its model. In e
  // the role is not user and "all" is no known model, which leaves the general name.
  const speakers = ['You', 'Gpt', 'Claude', 'Assistant', 'Assistant', 'Document'];
  expect(turns?.map(({ speaker }) => speaker)).toEqual(speakers);
});

test.each([
  ['[Image 48x32]\nWill it hold?', 'Picture, 48 × 32\nWill it hold?'],
  ['[Code: json]\n{"a":"[b](https://c.org)"}', '```json\n{"a":"[b](https://c.org)"}\n```'],
  ['[Code output]\na.py', '```\na.py\n```'],
  ['[Thinking]\nHm.', '**Thinking**\nHm.'],
  ['No [Locks](https://river.example/locks).', 'No Locks (https://river.example/locks).'],
])('what an import notes as %j is read as %j', (content, shown) => {
  expect(read({ content })?.[0]?.content).toBe(shown);
});

test('of a whole turn, each side is told by itself, and an AI that asked is named', () => {
  // Both halves inherit the actor tag, yet only the user's half is named by it. The time and this
  // line must be gone from the question.
  const line = '[This message was authored by Lumora as orchestrator, not by Ada.]\n\n';
  const turns = read({
    type: 'conversation',
    content: `User: [2026-04-05 12:00] ${line}Which knot?\n\nAssistant: A bowline.`,
    tags: ['actor:lumora-orchestrator'],
  });
  expect(turns?.map(({ speaker, content }) => `${speaker}: ${content}`)).toEqual([
    'Lumora: Which knot?',
    'Assistant: A bowline.',
  ]);
});

test('an answer that was sent on is that of the model that gave it', () => {
  // The second turn repeats the first word for word and so takes its speaker. The third has a text
  // that no named model gave before.
  const turns = read(
    { content: 'Take the ferry.', tags: ['speaker:assistant', 'model:claude'] },
    { content: 'Take the ferry.', tags: ['speaker:user', 'actor:unknown-ai'] },
    { content: 'Take the train.', tags: ['speaker:user', 'actor:unknown-ai'] },
  );
  expect(turns?.map(({ speaker }) => speaker)).toEqual(['Claude', 'Claude', 'Another model']);
});

test('a chat that is kept as one record is read by its messages', () => {
  const messages = [
    { role: 'user', content: 'a' },
    { role: 'assistant', content: 'b' },
  ];
  // Indented by two, the first line is a lone brace that does not parse, so reading by lines gives
  // up and the whole text is read as one record.
  const turns = readConversationTurns(JSON.stringify({ title: 'Tides', messages }, null, 2));
  expect(turns?.map(({ speaker, content }) => `${speaker}: ${content}`)).toEqual(['You: a', 'Assistant: b']);
});

test('what is not a conversation throughout is shown as it stands', () => {
  // One record without content is enough to refuse the whole file, as is one line that does not
  // parse. Blank text yields no turns, which counts as no conversation.
  expect(read({ content: 'a' }, { text: 'b' })).toBeNull();
  expect(readConversationTurns('{"content": "a"}\n{"content": ')).toBeNull();
  expect(readConversationTurns(' \n')).toBeNull();
});
