import { appendFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createTestStore, toLines } from '../test-store.js';

const { open } = createTestStore();

test('a store of very many files reads the same as a small one, and finds what other programs add', async () => {
  const timestamp = '2025-03-04T10:00:00.000Z';
  const tags = ['source:chatgpt', 'speaker:user'];
  const records = [
    { id: 'plain', timestamp, type: 'chat', content: 'Café in the harbour', tags, schemaVersion: 1 },
    { id: 'wide', timestamp, type: 'chat', content: 'Поездка 🚂 в Казань', tags: ['speaker:user'] },
    { id: 'timeless', type: 'memo', content: '', data: { importance: 0.5 } },
  ];
  const files = Object.fromEntries(
    Array.from({ length: 1100 }, (_, number) => [
      `ChatGPT/imported/${String(number).padStart(4, '0')}.jsonl`,
      toLines({ id: `${number}`, type: 'chat', content: `Talk ${number}`, tags }),
    ]),
  );
  files['ChatGPT/imported/0500.jsonl'] = toLines(records[0], '{"torn', records[1], records[2]);
  const { memory, basePath } = await open(files);

  expect((await memory.getMemories()).slice(500, 503)).toEqual(records);
  expect(await memory.search('казань')).toEqual([records[1]]);
  expect(await memory.search('talk 7')).toHaveLength(20);
  const path = join(basePath, 'ChatGPT/imported/0007.jsonl');
  await appendFile(path, toLines({ id: 'new', type: 'chat', content: 'A lighthouse' }));
  memory.invalidateTypeCounts(path);
  expect(await memory.search('lighthouse')).toMatchObject([{ id: 'new' }]);
});
