/*
 * Checks that a store with more shards than `MANY_SHARDS` gives the same records, searches and
 * learned authors as a small one. The first two tests go through a whole store opened on 1100 or
 * more files; the last two drive the text index directly, with facts that fail or arrive late. In
 * those, the order of calls is the point: buffers are given away before indexing, and a record is
 * removed before its facts resolve.
 */
import { appendFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { learnedBy } from '../records/learned.js';
import { createTestStore, toLines } from '../test-store.js';
import { createTextIndex } from '../words/text-index.js';
import { createFactsReader, type RecordFacts } from '../words/text-part.js';
import { listBuffers, storeJobs } from '../workers/store-jobs.js';

const { open } = createTestStore();

test('a store of very many files reads the same as a small one, and finds what other programs add', async () => {
  const timestamp = '2025-03-04T10:00:00.000Z';
  const tags = ['source:chatgpt', 'speaker:user'];
  const records = [
    { id: 'plain', timestamp, type: 'chat', content: 'Café in the harbour', tags, schemaVersion: 1 },
    { id: 'wide', timestamp, type: 'chat', content: 'Поездка 🚂 в Казань', tags: ['speaker:user'] },
    { id: 'timeless', type: 'memo', content: '', data: { importance: 0.5 } },
  ];
  // 1100 files lie above the limit of 1000. The padding makes the order of names that of the
  // numbers: "0007" sorts before "0010", while "7" would sort after "10".
  const files = Object.fromEntries(
    Array.from({ length: 1100 }, (_, number) => [
      `ChatGPT/imported/${String(number).padStart(4, '0')}.jsonl`,
      toLines({ id: `${number}`, type: 'chat', content: `Talk ${number}`, tags }),
    ]),
  );
  // Files 0000 to 0499 hold one record each, so these three take the places 500 to 502. The torn
  // line between them must cost neither its neighbours nor a place.
  files['ChatGPT/imported/0500.jsonl'] = toLines(records[0], '{"torn', records[1], records[2]);
  const { memory, basePath } = await open(files);

  expect((await memory.getMemories()).slice(500, 503)).toEqual(records);
  expect(await memory.search('казань')).toEqual([records[1]]);
  // "Talk 7" begins 1 + 10 + 100 = 111 of the contents (7, 70 to 79, 700 to 799), yet 20 results
  // are expected.
  expect(await memory.search('talk 7')).toHaveLength(20);
  const path = join(basePath, 'ChatGPT/imported/0007.jsonl');
  await appendFile(path, toLines({ id: 'new', type: 'chat', content: 'A lighthouse' }));
  // With so many files a search may not look for outside changes by itself, so the changed path is
  // named first.
  memory.invalidateTypeCounts(path);
  expect(await memory.search('lighthouse')).toMatchObject([{ id: 'new' }]);
});

test('in very many files, records learn from each other who has asked, also where a conversation lies in two', async () => {
  const timestamp = '2025-03-04T10:00:00.000Z';
  const talk = (id: string) => {
    const tags = ['source:kestrelbay', 'project:p', `conversation:${id}`];
    const turn = {
      ...{ id: `${id}-turn`, timestamp, type: 'conversation', tags: [...tags, 'actor:external-mcp'] },
      content: 'User: Where do the herons sleep?\n\nAssistant: In the reeds behind the old harbour.',
    };
    // The question has no actor tag of its own; it shares the conversation tag and the user's
    // words with the turn.
    const question = { id: `${id}-question`, timestamp, type: 'chat', content: 'Where do the herons sleep?' };
    return [turn, { ...question, tags: [...tags, 'speaker:user'] }];
  };
  const [turn, question] = talk('spread');
  const files = Object.fromEntries(
    Array.from({ length: 1100 }, (_, number) => [
      `ChatGPT/imported/${String(number).padStart(4, '0')}.jsonl`,
      toLines({ id: `${number}`, type: 'chat', content: `Talk ${number}` }),
    ]),
  );
  const { memory } = await open({
    ...files,
    'Kestrelbay/conversations/whole.jsonl': toLines(...talk('whole')),
    'Kestrelbay/conversations/spread.jsonl': toLines(turn),
    'global/2025-03.jsonl': toLines(question),
  });
  for (const id of ['whole-question', 'spread-question']) {
    expect(learnedBy((await memory.getMemory(id))!).author).toBe('external-mcp');
  }
});

test('a worker that fails with the records it took over costs no search any of them', async () => {
  const { basePath } = await open({
    'global/2025-03.jsonl': toLines({ id: 'a', type: 'chat', content: 'Herons' }),
  });
  const paths = [join(basePath, 'global/2025-03.jsonl')];
  const { shards } = await storeJobs.readShards(paths);
  const entry = { id: 'a', type: 'chat', content: 'Herons' };
  const index = createTextIndex();
  // Transferring detaches the buffers in this thread, as handing them to a worker does, so the job
  // below starts with emptied ones. The clone itself is not needed.
  structuredClone(shards, { transfer: listBuffers(shards) });
  index.addWithFacts(storeJobs.indexShards({ basePath, paths, shards }), () => index.add([entry]));
  // The words have to come from the record that the callback added.
  expect(await index.readParts()).toMatchObject([{ entries: [entry], words: { words: '\nherons' } }]);
});

test('while workers still look at words, records are known already, and one that is deleted stays away', async () => {
  const [herons, owls] = ['Herons', 'Owls'].map((content) => ({ id: content, type: 'chat', content }));
  const index = createTextIndex();
  const reader = createFactsReader();
  for (const entry of [herons!, owls!]) reader.add(entry);
  let endWork = () => {};
  // The executor runs at once, so `endWork` is already the real function when the index gets the
  // promise.
  const facts = new Promise<RecordFacts>((resolve) => {
    endWork = () => resolve(reader.finish());
  });
  index.addWithFacts(facts, () => index.add([herons!, owls!]));
  index.remove(new Set([owls!]));
  // The facts are still pending here: if `readKnown` waited for them, `endWork` would never be
  // reached. The removed record leaves a hole, which later counts as one gap.
  expect(await index.readKnown()).toMatchObject([{ entries: [herons, undefined] }]);
  endWork();
  expect(await index.readParts()).toMatchObject([{ entries: [herons, undefined], gaps: 1 }]);
});
