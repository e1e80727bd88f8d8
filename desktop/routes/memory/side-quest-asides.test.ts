/*
 * Posts asides to the route through a test server, then looks at both places where they end up: a
 * JSON file next to the memory folder, and the reflection memories of the store. Each test calls
 * openAsides for its own route and server, and reads back through the helpers it returns.
 */
import { readFile, stat, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { createTestStore } from '#store/test-store.js';
import { startTestServer } from '../../server/test-server.js';
import { createSideQuestAsideRoute } from './side-quest-asides.js';

const stores = createTestStore();
const NOTE = {
  aside: 'They both meant the tide.',
  nodeId: 'n1',
  timestamp: '2026-05-15T12:00:00.000Z',
  genus: 'anthropic',
  includeLayer1: true,
  authorModel: 'claude-opus-5',
};

async function openAsides() {
  const { memory, basePath } = await stores.open();
  // The route derives the file's folder in the same way, as the parent of memoryPath.
  const path = join(dirname(basePath), 'side-quest-asides.json');
  const resolvedPaths = { memoryPath: basePath, projectsPath: '', codebasePath: '' };
  const routes = createSideQuestAsideRoute({ debugLog() {}, memoryManager: memory, resolvedPaths });
  const api = await startTestServer(routes);
  return {
    path,
    post: (body?: object) => api.post('/side-quest-asides', body),
    // Here readFile is still the import of node:fs, as a property name hides nothing; tests that
    // destructure this helper do hide the import.
    readFile: async () => JSON.parse(await readFile(path, 'utf8')),
    readMemories: async () => (await memory.getMemories()).filter(({ type }) => type === 'reflection'),
  };
}

test('an aside is kept in the file and as a memory; the same one twice is one memory', async () => {
  const { post, path, readFile, readMemories } = await openAsides();
  expect(await post(NOTE)).toEqual({ status: 200, body: { ok: true, count: 1 } });
  const { ino } = await stat(path);
  // The same moment in another notation: the route turns both into one ISO time. So the file gets
  // two equal entries, while the store ends up with a single memory.
  expect(await post({ ...NOTE, timestamp: '15 May 2026 12:00 UTC' })).toMatchObject({ body: { count: 2 } });
  expect(await readFile()).toMatchObject([NOTE, NOTE]);
  // A new file took the place of the old one, so that a crash leaves one of them whole.
  expect((await stat(path)).ino).not.toBe(ino);
  expect(await readMemories()).toMatchObject([
    {
      type: 'reflection',
      content: NOTE.aside,
      timestamp: NOTE.timestamp,
      tags: [
        'type:reflection',
        'source:lumora-reflection',
        'genus:anthropic',
        'model:claude-opus-5',
        'node:n1',
        'layer1:included',
      ],
    },
  ]);
});

test.each([undefined, 'soon', 2026])(
  'an aside with the time %j gets that of now, in both places',
  async (timestamp) => {
    // The number 2026 must not be taken as a time: as milliseconds it would lie two seconds after
    // the start of 1970.
    const { post, readFile, readMemories } = await openAsides();
    const before = new Date().toISOString();
    await post({ aside: 'x', timestamp });
    const [entry] = await readFile();
    expect(entry).toEqual({
      aside: 'x',
      madeFrom: [],
      nodeId: null,
      timestamp: expect.any(String),
      genus: null,
      includeLayer1: false,
      authorModel: null,
    });
    // ISO times in UTC of the same length sort as text in the order of time.
    expect(entry.timestamp >= before).toBe(true);
    expect((await readMemories())[0]?.timestamp).toBe(entry.timestamp);
  },
);

test('the file keeps the latest 100 of asides that arrive together, memory all of them', async () => {
  const { post, readFile, readMemories } = await openAsides();
  // One aside more than the file holds, all sent at once. A hundred different asides in the file
  // show that no update overwrote the work of another; which one dropped out depends on the order
  // of arrival.
  const answers = await Promise.all(
    Array.from({ length: 101 }, (_, number) => post({ aside: `Note ${number}` })),
  );
  expect(Math.max(...answers.map(({ body }) => body.count))).toBe(100);
  expect(new Set((await readFile()).map(({ aside }: { aside: string }) => aside)).size).toBe(100);
  expect(await readMemories()).toHaveLength(101);
});

test('a damaged file fails the request and stays as it is', async () => {
  const { post, path, readMemories } = await openAsides();
  // The first text is torn JSON, the second is valid JSON but no list.
  for (const text of ['[{"aside": "The first', '{}']) {
    await writeFile(path, text);
    expect(await post(NOTE)).toEqual({ status: 500, body: { error: expect.stringMatching(/./) } });
    expect(await readFile(path, 'utf8')).toBe(text);
  }
  // The file is updated before the memory is added, so a failure there leaves no memory behind.
  expect(await readMemories()).toEqual([]);
});

test.each([undefined, {}, { aside: '' }, { aside: 5 }])('%j is no aside', async (body) => {
  const { post } = await openAsides();
  expect(await post(body)).toEqual({ status: 400, body: { error: 'Missing aside text' } });
});
