/*
 * Sends small memory files to the routes for conversations and checks both the answers and the
 * files written under the data folder. One server, started as the module loads, serves all the
 * tests, so what one test writes is still there for the next. Tests that depend on the list of
 * projects therefore write projects_index.json themselves first.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '../../server/test-server.js';

const api = await startTestServer();
const { dataRoot } = api.host;

const readJson = async (...path: string[]) => JSON.parse(await readFile(join(dataRoot, ...path), 'utf8'));

type Upload = { name?: string; selectedConversations?: string };

/**
 * Posts lines as a multipart form. Strings go in as they are, which is how a broken line gets into
 * the file, and other values as JSON. With null for lines the form has no file at all. Fields
 * other than name become form fields. The default name ends in capitals, so each ordinary upload
 * also shows that the ending is matched in any case.
 */
async function upload(
  path: string,
  lines: unknown[] | null,
  { name = 'notes.JSONL', ...fields }: Upload = {},
) {
  const form = new FormData();
  for (const [field, value] of Object.entries(fields)) form.append(field, String(value));
  const text = lines?.map((line) => (typeof line === 'string' ? line : JSON.stringify(line))).join('\n');
  if (text !== undefined) form.append('jsonlFile', new Blob([text]), name);
  const response = await api.request(path, { method: 'POST', body: form });
  return { status: response.status, body: await response.json() };
}

/**
 * Takes a single digit: 10 would give "08:010", which is no time.
 */
const at = (minute: number) => `2026-10-02T08:0${minute}:00.000Z`;
const line = (conversation: string, title: string | null, speaker: string, minute: number) => ({
  content: `${speaker} at ${minute}`,
  timestamp: at(minute),
  tags: [`conversation:${conversation}`, ...(title === null ? [] : [`title:${title}`]), `speaker:${speaker}`],
});

/**
 * Conversation a has three messages, out of order and one with an unreadable time; b shares its
 * title tag, and c has none. The other two lines belong to no conversation.
 */
const LINES = [
  line('a', 'road_trip', 'assistant', 2),
  'no JSON',
  { content: 'a memory of another kind', tags: ['keystone'] },
  { ...line('b', 'road_trip', 'user', 5), data: { title: 'Road trip' } },
  line('a', 'renamed', 'user', 1),
  { ...line('a', 'road_trip', 'user', 0), timestamp: 'soon' },
  line('c', null, 'user', 3),
];

test('the conversations of a memory file are listed', async () => {
  // Leaves out the line whose time is "soon", so a has the messages of minutes 2 and 1. Its title
  // comes from the line that is first in the file, not from the earliest one, with the underscore
  // turned into a space. For b, data.title wins over the tag. The list is compared whole, so c,
  // without a title, must be absent.
  const { status, body } = await upload('/analyze-conversations', LINES.toSpliced(5, 1));
  expect({ status, body }).toEqual({
    status: 200,
    body: {
      success: true,
      conversations: [
        {
          conversationId: 'a',
          title: 'road trip',
          messageCount: 2,
          participants: ['assistant', 'user'],
          dateRange: { start: at(1), end: at(2) },
          isPotentialFragment: true,
        },
        expect.objectContaining({
          conversationId: 'b',
          title: 'Road trip',
          dateRange: { start: at(5), end: at(5) },
        }),
      ],
    },
  });
});

test('each chosen conversation becomes a project, in the order in which it was held', async () => {
  // The theme has nothing to do with projects; it is there to show that the conversion keeps the
  // rest of the index.
  await writeFile(join(dataRoot, 'projects_index.json'), '{"projects":[],"theme":"dark"}');
  const selectedConversations = JSON.stringify(['a', 'b', 'c', 'missing']);
  const { body } = await upload('/convert-to-projects', LINES, { selectedConversations });
  // Titles a and b lead to the same name, so the second gets "-2". An id that is not in the file
  // yields neither a project nor an error.
  const createdProjects = ['road-trip', 'road-trip-2', 'untitled-conversation'];
  expect(body).toEqual({ success: true, createdProjects });

  const { projects, theme } = await readJson('projects_index.json');
  expect({ theme, names: projects.map(({ name }: { name: string }) => name) }).toEqual({
    theme: 'dark',
    names: createdProjects,
  });
  expect(await readJson('projects', 'road-trip', 'project.json')).toEqual(projects[0]);
  const { nodes, edges } = await readJson('memories/flow/graphs', `${projects[0].primaryGraphId}.json`);
  expect(nodes).toMatchObject([
    { type: 'lumoraInput', position: { x: 100, y: 0 }, data: { userMessage: 'user at 1' } },
    // Its time cannot be read, so it stays behind the message before it.
    { data: { userMessage: 'user at 0' } },
    { type: 'lumoraResponse', position: { x: 100, y: 544 }, data: { segments: [{ timestamp: at(2) }] } },
  ]);
  // Three messages make a chain of two edges, each leading to the later message.
  expect(edges.map(({ target }: { target: string }) => target)).toEqual([nodes[1].id, nodes[2].id]);
});

test('a damaged list of projects stays as it is', async () => {
  const path = join(dataRoot, 'projects_index.json');
  // Cut off in the middle, so it cannot be parsed. Starting afresh with an empty list would wipe
  // out whatever the user still has in it.
  await writeFile(path, '{"projects":');
  const answer = await upload('/convert-to-projects', LINES, { selectedConversations: '["a"]' });
  expect(answer.status).toBe(500);
  expect(await readFile(path, 'utf8')).toBe('{"projects":');
});

// A null stands for no file. The full LINES end the analysis with 500, while the first test,
// without the unreadable time, gets 200. The selection "[]" can be parsed and is refused with 400,
// but "[" already fails in the parser and so gives 500.
test.each([
  ['/analyze-conversations', null, {}, 400],
  ['/analyze-conversations', LINES, { name: 'notes.json' }, 400],
  ['/analyze-conversations', LINES, {}, 500],
  ['/convert-to-projects', LINES, {}, 400],
  ['/convert-to-projects', LINES, { selectedConversations: '[]' }, 400],
  ['/convert-to-projects', LINES, { selectedConversations: '[' }, 500],
])('%s refuses %j with %j', async (path, lines, fields, status) => {
  expect(await upload(path, lines, fields)).toMatchObject({ status, body: { error: expect.any(String) } });
});

// The first row leaves out all but the name, so set phrases fill the gaps, and its pattern ends
// before any additional context.
test.each([
  [
    { userName: 'Ann' },
    /^Ann - Software Developer and AI researcher\. .* building intelligent development tools\.$/,
  ],
  [
    { userName: 'Ann', profession: 'Baker', interests: 'rye', context: 'Up early' },
    /^Ann - Baker .* in rye\. Additional context: Up early$/,
  ],
])('a user who tells %j is described', async (facts, summary) => {
  expect((await api.post('/generate-custom-summary', facts)).body.summary).toMatch(summary);
});
