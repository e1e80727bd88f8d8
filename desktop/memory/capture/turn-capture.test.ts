import { writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { CONTINUATION_SENTENCE } from '#shared/chat/continuation.js';
import { createTestStore } from '#store/test-store.js';
import { createProjectIndex } from '../../utils/canvas/projects/project-index.js';
import { openForgottenTurns } from '../forgotten-turns.js';
import { type ConversationTurn, createTurnCapture } from './turn-capture.js';

const stores = createTestStore();
const ANSWER = 'A tide table lists high and low water.';

async function openCapture() {
  const { memory, basePath, list } = await stores.open();
  const indexDir = dirname(basePath);
  const projects = [
    { id: 'p1', name: 'Harbour Notes' },
    { id: 'p2', name: '' },
  ];
  await writeFile(join(indexDir, 'projects_index.json'), JSON.stringify({ projects }));
  const clock = createTestClock(Date.UTC(2026, 4, 15, 12));
  const saveConversationTurn = createTurnCapture({
    debugLog() {},
    clock,
    memoryManager: memory,
    projectIndexUtils: createProjectIndex({ indexDir }),
  });
  return {
    list,
    memory,
    clock,
    async save(turn: Partial<ConversationTurn>) {
      await saveConversationTurn({
        userMessage: 'When is high water?',
        assistantMessage: ANSWER,
        provider: 'openai',
        ...turn,
      });
      return (await memory.getMemories()).filter(({ type }) => type === 'conversation');
    },
  };
}

test('a turn of a project is kept with its conversation, under the name of the project', async () => {
  const { save, list } = await openCapture();
  const turn = { model: 'gpt-5.4', projectId: 'p1', currentGraphId: 'graph-42-b', actor: 'external-ai' };
  expect(await save(turn)).toEqual([
    {
      id: expect.any(String),
      type: 'conversation',
      schemaVersion: 1,
      timestamp: '2026-05-15T12:00:00.000Z',
      content: `User: When is high water?\n\nAssistant: ${ANSWER}`,
      tags: [
        'source:kestrelbay',
        'provider:openai',
        'model:gpt-5.4',
        'project:p1',
        'conversation:graph-42-b',
        'title:Harbour Notes',
        'actor:external-ai',
      ],
    },
  ]);
  expect(await list()).toContain('Kestrelbay/conversations/harbour_notes__graph-42.jsonl');
});

test('a turn outside of conversations goes to the month', async () => {
  const { save, list } = await openCapture();
  const [entry] = await save({ provider: '' });
  expect(entry?.tags).toEqual(['source:kestrelbay', 'provider:unknown', 'model:unknown', 'project:global']);
  expect(await list()).toContain('global/2026-05.jsonl');
});

test.each([
  ['an answer of 9 letters', { assistantMessage: ' 123456789 \n' }, 0],
  ['an answer of 10 letters', { assistantMessage: '1234567890' }, 1],
  ['a turn that the store refuses', { projectId: '../../outside' }, 0],
])('%s', async (_case, turn, savedCount) => {
  const { save } = await openCapture();
  expect(await save(turn)).toHaveLength(savedCount);
});

const LOG = 'x'.repeat(3000);
const SAID = 'Why did it fail?';
const SENT = `[2026-05-15 12:00] ${SAID}`;
test.each([
  ['a note above it', `### File Context: log.txt\n\n${LOG}\n\n${SENT}`],
  [
    'files and pictures above it',
    [
      { type: 'text', text: `# File Attachments\n\n## log.txt\n${LOG}\n\n---\n\n` },
      { type: 'image', source: {} },
      { type: 'text', text: SENT },
    ],
  ],
])('of a message with %s, only what the user said is kept', async (_case, userMessage) => {
  const { save } = await openCapture();
  const [entry] = await save({ userMessage });
  expect(entry?.content).toBe(`User: ${SAID}\n\nAssistant: ${ANSWER}`);
});

test('long texts are cut, and pictures left out', async () => {
  const { save } = await openCapture();
  const parts = [
    { type: 'text', text: 'Look:' },
    { type: 'image', source: {} },
    { type: 'text', text: 'u'.repeat(3000) },
  ];
  const [entry] = await save({ userMessage: parts, assistantMessage: 'a'.repeat(10_000) });
  expect(entry?.content).toBe(`User: Look:\n${'u'.repeat(1994)}\n\nAssistant: ${'a'.repeat(6000)}`);
});

test('a picture without words still counts as said by the user', async () => {
  const { save } = await openCapture();
  const [entry] = await save({ userMessage: [{ type: 'image', source: {} }] });
  expect(entry?.content).toBe(`User: \n\nAssistant: ${ANSWER}`);
});

test('the words of a button are not remembered as those of the user', async () => {
  const { save } = await openCapture();
  const [entry] = await save({ userMessage: `You are GPT. ${CONTINUATION_SENTENCE} Go on.` });
  expect(entry?.content).toBe(`Assistant: ${ANSWER}`);
});

test('what ran on this machine is not labelled as sent to a provider', async () => {
  const { save } = await openCapture();
  const [entry] = await save({ provider: 'openai', model: 'local:small.gguf' });
  expect(entry?.tags).toContain('provider:local');
});

test.each([
  ['a project without a name', { projectId: 'p2', currentGraphId: 'g1' }, 'g1__g1'],
  ['an id that would lead to another folder', { currentGraphId: '/../../a' }, 'a__....a'],
])('the conversation file of %s stays beside the others', async (_case, turn, name) => {
  const { save, list } = await openCapture();
  await save(turn);
  expect((await list()).filter((path) => path.endsWith(`${name}.jsonl`))).toHaveLength(1);
  expect((await list()).filter((path) => !path.startsWith('Kestrelbay/conversations/'))).toEqual([]);
});

test('what was said while the disk was full is remembered once there is room, with its own time', async () => {
  const { save, memory, clock } = await openCapture();
  const fullDisk = Object.assign(new Error('ENOSPC: no space left on device, write'), { code: 'ENOSPC' });
  vi.spyOn(memory, 'addMemory').mockRejectedValueOnce(fullDisk);
  expect(await save({})).toEqual([]);
  await clock.advance(60_000);
  await vi.waitFor(async () =>
    expect(await memory.getMemories()).toMatchObject([{ timestamp: '2026-05-15T12:00:00.000Z' }]),
  );
});

test('an answer that is written anew takes the place of the earlier one, and the question stays', async () => {
  const { save, memory } = await openCapture();
  const turn = { currentGraphId: 'g1', mark: 'roundtable:1' };
  const [first] = await save({ ...turn, assistantMessage: 'At noon, says everybody.' });
  await memory.addTag(first!.id, 'for-user');
  const tags = ['source:kestrelbay', 'conversation:g1', 'speaker:user'];
  const timestamp = '2026-05-15T12:00:00.000Z';
  await memory.addMemory({ type: 'chat', content: 'When is high water?', timestamp, tags });
  const turns = await save({ ...turn, assistantMessage: 'At one, says everybody.', model: 'other' });
  expect(turns.map(({ content }) => content.split('Assistant: ')[1])).toEqual(['At one, says everybody.']);
  expect(turns[0]?.tags).toEqual(expect.arrayContaining(['model:other', 'for-user']));
  expect((await memory.getMemories()).filter(({ type }) => type === 'chat')).toHaveLength(1);
});

test('models may answer two questions alike: only what was asked is answered anew, also by who no longer knows it', async () => {
  const { save } = await openCapture();
  const turn = { currentGraphId: 'g1', mark: 'roundtable:yes' };
  await save({ ...turn, userMessage: 'Is 2 even?', assistantMessage: 'All say that 2 is.' });
  await save({ ...turn, currentGraphId: 'g2', userMessage: '', assistantMessage: 'All agree on it.' });
  await save({ ...turn, userMessage: '', assistantMessage: 'Everybody says so.' });
  const turns = await save({ ...turn, userMessage: 'Is 4 even?', assistantMessage: 'All say that 4 is.' });
  expect(turns.map(({ content }) => content).sort()).toEqual([
    'Assistant: All agree on it.',
    'User: Is 2 even?\n\nAssistant: Everybody says so.',
    'User: Is 4 even?\n\nAssistant: All say that 4 is.',
  ]);
});

test.each([
  [{ isStopped: true }, '[The user stopped this answer before its end.]'],
  [{ isBrokenOff: true }, '[This answer broke off before its end.]'],
])('half an answer is not remembered as a whole one: %j', async (end, note) => {
  const { save } = await openCapture();
  expect((await save(end))[0]?.content).toContain(`${ANSWER}\n\n${note}`);
});

test('an answer that ends after its question was deleted is told to nobody until the question is back', async () => {
  const { save, memory } = await openCapture();
  const turns = openForgottenTurns(memory);
  await turns.forget('sea', ['t1']);
  expect(await save({ currentGraphId: 'sea', turnId: 't1' })).toEqual([]);
  await turns.remember('sea', ['t1']);
  expect(
    await save({ currentGraphId: 'sea', turnId: 't2', assistantMessage: 'Never mind it.' }),
  ).toHaveLength(2);
});
