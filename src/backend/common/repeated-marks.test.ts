/*
 * Checks which marks findRepeatedMarks returns for an answer, given the passages told before it.
 * Each test fills a store, then notes passages and asks within the same notingPassages callback,
 * because passages noted there do not count outside it.
 */
import { writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { listMarks } from './marked-record.js';
import { createTestStore } from './test-store.js';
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

// With two memories in the store, one percent is 0.02, so a single memory elsewhere that holds a
// word makes it too common to tell anything.
test.each([
  ['What may I eat?', 'With your diabetes, rather not the cake.', ['project:health']],
  ['Who was that doctor?', 'Doctor Weber.', ['project:health']],
  // It says what the user has just said, or what everybody says.
  ['Is diabetes hereditary?', 'Diabetes is, in part.', []],
  ['Does it boil?', 'It boils, it says.', []],
])('"%s" "%s" is made from %j', async (question, answer, marks) => {
  const memory = await openStore([]);
  const found = await notingPassages(() => {
    notePassage(TALK.content, listMarks([TALK]));
    notePassage('Water boils at sea level', []);
    return memory.findRepeatedMarks({ question, answer });
  });
  expect(found).toEqual(marks);
});

test('what programs outside read everywhere tells nothing, and what a tool has found counts with all its texts', async () => {
  // Of 52 memories, 50 hold "diabetes" without the mark, far above the limit of 0.52. "Weber"
  // stands in TALK alone, which bears the mark itself and so is not counted as elsewhere.
  const memory = await openStore(Array.from({ length: 50 }, (_, day) => `Day ${day}: diabetes again`));
  const ask = (answer: string) =>
    notingPassages(() => {
      // The tags sit on the result but the text in its exchange, so the mark has to reach the
      // nested text.
      noteToolResult({ results: [{ tags: TALK.tags, exchange: [{ text: TALK.content }] }] });
      return memory.findRepeatedMarks({ question: '', answer });
    });
  expect(await ask('Your diabetes')).toEqual([]);
  expect(await ask('Mr Weber')).toEqual(['project:health']);
  expect(await memory.findRepeatedMarks({ question: '', answer: 'Mr Weber' })).toEqual([]);
});
