/*
 * These tests run conversation texts through the analyzer and the two converters and look at the
 * files that come out. They share one test home, so a test that depends on the project list writes
 * it first. The first three take well-formed input with a few odd records in it: out of order,
 * torn, blank or without text. The last two take names that must reach no file and a project list
 * that cannot be parsed.
 */
import { expect, test } from 'vitest';
import { openTestHome, toJsonLines } from '../test-home.js';
import { analyzeConversations } from './conversation-analyzer.js';
import { convertConversationsToProjects } from './conversation-converter.js';
import { convertSingleFileToProject } from './single-file-converter.js';

const { readJson, read, write } = await openTestHome();
const INDEX = 'kestrelbay/projects_index.json';

/**
 * Builds one stored message whose id is the chat and the hour, so `sea` at 8 becomes `sea8`. Hours
 * count from local midnight of 1 January 2026, and 30 rolls over to 06:00 on the next day.
 */
function line(chat: string, speaker: string, hour: number, rest: object = {}) {
  const tags = [`conversation:${chat}`, `title:${chat}_trip`, `speaker:${speaker}`, 'model:gpt-5'];
  const timestamp = new Date(2026, 0, 1, hour).toISOString();
  return { id: `${chat}${hour}`, content: `${speaker} at ${hour}`, timestamp, tags, ...rest };
}

/**
 * The `sea` answer stands before its question, so order has to come from the timestamps. The
 * message with `content: 5` counts in the listing but gets no node, the record without tags
 * belongs to no conversation, and the torn last line must not spoil the rest.
 */
const LINES = `${toJsonLines([
  line('sea', 'assistant', 9),
  line('sea', 'user', 8),
  line('land', 'user', 1),
  line('sea', 'user', 30, { content: 5 }),
  { content: 'a memory of its own', tags: [] },
])}{"torn`;

test('conversations are listed, the longest first', () => {
  // Formatted by the machine's own locale and time zone, like the hours in `line`, so the
  // expectation holds wherever the test runs.
  const days = [new Date(2026, 0, 1), new Date(2026, 0, 2)].map((date) => date.toLocaleDateString());
  expect(analyzeConversations(LINES)).toEqual([
    {
      title: 'sea trip',
      conversationId: 'sea',
      messageCount: 3,
      dateRange: { start: days[0], end: days[1] },
      participants: ['assistant', 'user'],
    },
    expect.objectContaining({ conversationId: 'land', messageCount: 1 }),
  ]);
});

test('chosen conversations become projects with a canvas each, beside those of the same name', async () => {
  await write(INDEX, '{"projects": [{"id": "p", "folderName": "sea_trip"}], "theme": "dark"}');
  // The unknown id `none` yields no project and no error. `sea_trip` is taken by the entry `p`,
  // hence the ending `-2`.
  expect(await convertConversationsToProjects(LINES, ['sea', 'none'])).toEqual(['sea_trip-2']);
  const { projects, theme } = await readJson(INDEX);
  expect(theme).toBe('dark');
  expect(await readJson('kestrelbay/projects/sea_trip-2/project.json')).toEqual(projects[1]);
  const { nodes, edges } = await readJson(
    `kestrelbay/memories/flow/graphs/${projects[1].primaryGraphId}.json`,
  );
  // `toMatchObject` compares array lengths too, so two nodes here also prove that the third `sea`
  // message was left out.
  expect(nodes).toMatchObject([
    { id: 'sea8', type: 'lumoraInput', position: { x: 100, y: 0 }, data: { content: 'user at 8' } },
    { id: 'sea9', type: 'lumoraResponse', position: { x: 100, y: 272 }, data: { conversationId: 'sea' } },
  ]);
  expect(edges).toMatchObject([{ id: 'edge-0', source: 'sea8', target: 'sea9' }]);
});

test.each([
  [
    'boat_knots.jsonl',
    toJsonLines([{ role: 'user', text: 'Hi' }, { role: 'assistant', content: ' ' }, { message: 'Ahoy' }]),
    { title: 'boat knots', speakers: ['user', 'unknown'] },
  ],
  [
    'export.jsonl',
    toJsonLines([
      {
        title: '東京',
        mapping: {
          a: { message: { author: { role: 'tool' }, content: { parts: ['first', { image: 1 }] } } },
          b: { message: null },
          c: { message: { author: { role: 'user' }, content: { parts: ['second'] } } },
        },
      },
    ]),
    { title: '東京', speakers: ['tool', 'user'] },
  ],
  [
    'list.json',
    JSON.stringify([{ content: 'a' }, { content: '' }, { content: 'c' }]),
    { title: 'list', speakers: ['user', 'assistant', 'user'] },
  ],
])('%s becomes a project, each time a new one', async (filename, text, { title, speakers }) => {
  await write(INDEX, '{"projects": []}');
  await write(`kestrelbay/memories/ChatGPT/imported/${filename}`, text);
  const first = await convertSingleFileToProject('ChatGPT', 'imported', filename);
  expect(first).toMatchObject({ success: true, title, messageCount: speakers.length });
  // Removed from the list, a project still has its canvas.
  await write(INDEX, '{"projects": []}');
  const second = await convertSingleFileToProject('ChatGPT', 'imported', filename);
  // The list was emptied, so the only thing that can still occupy the name is the graph file of
  // the first run.
  expect(second.graphId).toBe(`${first.graphId}-2`);
  const { nodes } = await readJson(`kestrelbay/memories/ChatGPT/converted/${first.graphId}.json`);
  expect(nodes.map(({ data }: { data: { speaker: string } }) => data.speaker)).toEqual(speakers);
});

// Joined below `memories`, the first two would both arrive at `kestrelbay/secret.json`, which the
// test really creates. The third is simply absent, and all must fail with the same message.
test.each([
  ['..', '.', 'secret.json'],
  ['ChatGPT', '../..', 'secret.json'],
  ['a', 'b', 'c.json'],
])('%s, %s and %s lead to no file', async (source, subfolder, filename) => {
  await write('kestrelbay/secret.json', '[]');
  await expect(convertSingleFileToProject(source, subfolder, filename)).rejects.toThrow(
    'Source file not found',
  );
});

test('a damaged list of projects stays as it is', async () => {
  await write(INDEX, '{"projects": [{');
  await write('kestrelbay/memories/ChatGPT/imported/a.json', '[]');
  await expect(convertConversationsToProjects(LINES, ['sea'])).rejects.toThrow('damaged');
  await expect(convertSingleFileToProject('ChatGPT', 'imported', 'a.json')).rejects.toThrow('damaged');
  // Compared as raw text, because a converter that replaced the broken list with a new one would
  // lose the projects in it.
  expect(await read(INDEX)).toBe('{"projects": [{');
});
