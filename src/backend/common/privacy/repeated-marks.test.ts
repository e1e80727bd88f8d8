import { writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { createTestStore } from '../test-store.js';
import { notePassage, noteToolResult, notingPassages } from './told-passages.js';

const stores = createTestStore();
const TALK = { type: 'chat', content: 'Doctor Weber says it is diabetes', tags: ['project:health'] };

async function openStore(talks: string[]) {
  const { memory, basePath } = await stores.open();
  const projects = [{ id: 'health', isPrivate: true }];
  await writeFile(join(dirname(basePath), 'projects_index.json'), JSON.stringify({ projects }));
  for (const content of [...talks, 'Water boils at sea level'])
    await memory.addMemory({ type: 'chat', content });
  await memory.addMemory(TALK);
  return memory;
}

test.each([
  ['What may I eat?', 'With your diabetes, rather not the cake.', ['project:health']],
  ['Who was that doctor?', 'Doctor Weber.', ['project:health']],
  // It says what the user has just said, or what everybody says.
  ['Is diabetes hereditary?', 'Diabetes is, in part.', []],
  ['Does it boil?', 'It boils, it says.', []],
])('"%s" "%s" is made from %j', async (question, answer, marks) => {
  const memory = await openStore([]);
  const { madeFrom } = await notingPassages(() => {
    notePassage(TALK.content, TALK);
    notePassage('Water boils at sea level', {});
    return memory.findRepetition({ question, answer });
  });
  expect(madeFrom).toEqual(marks);
});

test('what an AI asks may repeat private things, too', async () => {
  const memory = await openStore([]);
  const turn = { question: 'With your diabetes, rather not the cake.', answer: 'Good advice.' };
  const find = (isAskedByAi: boolean) =>
    notingPassages(() => {
      notePassage(TALK.content, TALK);
      return memory.findRepetition({ ...turn, isAskedByAi });
    });
  expect((await find(true)).madeFrom).toEqual(['project:health']);
  expect((await find(false)).madeFrom).toEqual([]);
});

test('what programs outside read everywhere tells nothing, and what a tool has found counts with all its texts', async () => {
  const memory = await openStore(Array.from({ length: 50 }, (_, day) => `Day ${day}: diabetes again`));
  const ask = (answer: string) =>
    notingPassages(() => {
      noteToolResult({ results: [{ tags: TALK.tags, exchange: [{ text: TALK.content }] }] });
      return memory.findRepetition({ question: '', answer });
    });
  expect((await ask('Your diabetes')).madeFrom).toEqual([]);
  expect((await ask('Mr Weber')).madeFrom).toEqual(['project:health']);
  expect((await memory.findRepetition({ question: '', answer: 'Mr Weber' })).madeFrom).toEqual([]);
});

test('what an earlier answer has repeated stays private when a later one says it again, and nothing else does', async () => {
  const memory = await openStore([]);
  const content = 'Ask Weber whether pancakes are allowed';
  const data = await notingPassages(() => {
    notePassage(TALK.content, TALK);
    return memory.findRepetition({ question: '', answer: content });
  });
  await memory.addMemory({ type: 'conversation', content, tags: ['conversation:c1'], data });
  const ask = async (answer: string, conversationId: string) =>
    (await memory.findRepetition({ question: '', answer, conversationId })).madeFrom;
  expect(await ask('Then call Weber', 'c1')).toEqual(['project:health']);
  expect(await ask('No pancakes', 'c1')).toEqual([]);
  expect(await ask('Then call Weber', 'c2')).toEqual([]);
});
