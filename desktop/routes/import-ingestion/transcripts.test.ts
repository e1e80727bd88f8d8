/*
 * Runs the transcript routes against a real memory store in a temporary profile, and reads the
 * files they write. Lines get there in two ways: appended as a turn ends, or made from a saved
 * canvas when a chat has no transcript yet. The tests follow how both agree on the file, what is
 * left out, and what happens when they meet. The store and the server are shared by the whole
 * file, so the tests use graph ids of their own and compare counts with those taken before.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { CONTINUATION_SENTENCE } from '#shared/chat/continuation.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { createTestStore } from '#store/test-store.js';
import { startTestServer } from '../../server/test-server.js';
import type { ProjectIndexUtils } from '../../utils/canvas/projects/project-index-utils.js';
import { createTranscriptRoutes } from './transcripts.js';

/**
 * Opened once for the whole file; what one test stores is still there in the next.
 */
const { memory, basePath, read } = await createTestStore().open();

/**
 * The three differ in what a file can be named after: a name, a folder name without a name, and a
 * name with a dot.
 */
const PROJECTS: Record<string, ProjectEntry> = {
  proj_1: { id: 'proj_1', name: 'Time with Lumora' },
  proj_2: { id: 'proj_2', name: '', folderName: 'research-notes' },
  proj_3: { id: 'proj_3', name: 'Notes v2.1', folderName: 'notes-v21' },
};

const api = await startTestServer(
  createTranscriptRoutes({
    debugLog: () => {},
    memoryManager: memory,
    resolvedPaths: { memoryPath: basePath, projectsPath: '', codebasePath: '' },
    projectIndexUtils: { getProjectById: async (id: string) => PROJECTS[id] ?? null } as ProjectIndexUtils,
  }),
);

const append = (body: object) => api.post('/transcripts/append', body);
const ensure = (body: object) => api.post('/transcripts/ensure-from-graph', body);

/**
 * Blank lines are dropped, so an empty transcript gives an empty list instead of a parse error.
 */
async function readLines(name: string) {
  const text = await read(`Kestrelbay/conversations/${name}`);
  return text
    .split('\n')
    .filter(Boolean)
    .map((line) => JSON.parse(line));
}

test('a finished turn is appended and can be found in the memory store', async () => {
  const known = await memory.countByType('chat');
  const { status, body } = await append({
    projectId: 'proj_1',
    graphId: 'graph_1712345678901',
    lines: [
      { text: 'Hello', timestamp: '2026-01-02T03:04:05.000Z' },
      { text: 'Good day', speaker: 'Assistant', provider: 'openai' },
      { text: 'A memo', entryType: 'memo', extraTags: ['memo', 5], stylePreset: 'brief', model: 'gpt' },
      'plain',
    ],
  });
  // The title in lower case with underscores, then the first eight characters of the graph id:
  // graph_1712345678901 gives graph_17.
  const filePath = join(basePath, 'Kestrelbay', 'conversations', 'time_with_lumora__graph_17.jsonl');
  expect({ status, body }).toEqual({ status: 200, body: { success: true, filePath, madeFrom: [] } });

  const lines = await readLines('time_with_lumora__graph_17.jsonl');
  expect(lines[0]).toEqual({
    id: expect.stringMatching(/^[\da-f-]{36}$/),
    content: 'Hello',
    timestamp: '2026-01-02T03:04:05.000Z',
    type: 'chat',
    tags: [
      'conversation:graph_1712345678901',
      'title:Time with Lumora',
      'speaker:user',
      'source:kestrelbay',
      'type:chat',
      'project:proj_1',
    ],
    metadata: {
      conversationTitle: 'Time with Lumora',
      conversationIds: ['graph_1712345678901'],
      messageRole: 'user',
    },
  });
  // The speaker's letter case is evened out, and an answer sent without a model is tagged as
  // unknown.
  expect(lines[1].tags).toEqual(expect.arrayContaining(['speaker:assistant', 'model:unknown']));
  expect(lines[2]).toMatchObject({ type: 'memo', metadata: { memoStylePreset: 'brief', model: 'gpt' } });
  // The extra tags come last, and the number 5 among them is dropped because it is no text.
  expect(lines[2].tags.slice(-3)).toEqual(['type:memo', 'project:proj_1', 'memo']);
  expect(lines[3]).toMatchObject({ content: 'plain', metadata: { messageRole: 'user' } });
  // A text that is an object gets the request refused, and nothing of it is stored.
  const odd = { graphId: 'graph_1712345678901', lines: [{ text: { words: 'Hello' } }] };
  expect(await append(odd)).toMatchObject({ status: 400 });
  // Three of the four lines count as chat; the memo has a type of its own.
  expect(await memory.countByType('chat')).toBe(known + 3);
});

test('turns that the store captures itself reach the same file', async () => {
  // Both rows use the same graph id, but their titles lead to different files, so each file ends
  // up with two lines. Without a project the graph id serves as the title.
  for (const [projectId, title, name] of [
    ['proj_3', 'Notes v2.1', 'notes_v2-1__abc123.jsonl'],
    [undefined, 'abc123', 'abc123__abc123.jsonl'],
  ]) {
    await append({ projectId, graphId: 'abc123', lines: ['from the canvas'] });
    const tags = ['source:kestrelbay', 'conversation:abc123', `title:${title}`];
    // The store has to work out the same file name from the tags and the project as the route did
    // from its request.
    await memory.addMemory({ type: 'conversation', content: 'captured', tags, projectId });
    expect((await readLines(name!)).map(({ content }) => content)).toEqual(['from the canvas', 'captured']);
  }
  // A project without a name lends its folder name to the file, while the title tag falls back to
  // the graph id. The empty line is stored as well.
  const { body } = await append({ projectId: 'proj_2', graphId: 'abc', lines: [''] });
  expect(body.filePath).toMatch(/research-notes__abc\.jsonl$/);
  expect((await readLines('research-notes__abc.jsonl'))[0].tags).toContain('title:abc');
  // Without a graph id the file gets a generated name of proj_ and digits.
  expect((await append({ lines: ['x'] })).body.filePath).toMatch(/proj_\d+\.jsonl$/);
});

const chat = (type: string, y: number | undefined, data: object) => ({ type, position: { y }, data });

test('an older chat gets its transcript from the canvas, with the answers of every provider', async () => {
  // Listed out of order on purpose, as the transcript follows the height on the canvas: 10, 20, 30
  // and so on. Of the eight nodes six become lines; the profile context and the empty answer are
  // left out.
  const nodes = [
    chat('grokInput', 30, { userMessage: 'and you?' }),
    chat('claudeResponse', 20, { content: 'From Claude' }),
    chat('orchestratorInput', 10, { userMessage: 'Hi', source: 'user' }),
    chat('profileContext', undefined, { content: 'private' }),
    chat('grokResponse', 40, { content: 'From Grok' }),
    chat('localChatResponse', 50, { content: 'From here' }),
    chat('lumoraResponse', 60, { content: 'From Lumora' }),
    chat('gptResponse', 70, { content: '' }),
  ];
  await memory.saveGraphDefinition('older', { nodes, edges: [] });
  const { body } = await ensure({ graphId: 'older', projectId: 'proj_1' });
  expect(body).toMatchObject({ success: true, status: 'created_from_graph', count: 6 });
  const lines = await readLines('time_with_lumora__older.jsonl');
  expect(lines.map(({ content, metadata }) => [content, metadata.model])).toEqual([
    ['Hi', undefined],
    ['From Claude', 'claude'],
    ['and you?', undefined],
    ['From Grok', 'grok'],
    ['From here', 'local'],
    ['From Lumora', 'lumora-orchestrator'],
  ]);
  // An existing transcript is left alone, not made a second time.
  expect((await ensure({ graphId: 'older', projectId: 'proj_1' })).body.status).toBe('exists');
  // Also when the project has another name by now, and with it another file.
  expect((await ensure({ graphId: 'older', projectId: 'proj_3' })).body.status).toBe('exists');
  expect(await readLines('time_with_lumora__older.jsonl')).toEqual(lines);
});

test('going on with an old chat keeps its times, and stores nothing twice that was imported', async () => {
  const timestamp = '2023-04-05T06:07:00.000Z';
  // The tags and the time are those of an imported message, which the canvas below shows again
  // under the id it has in the store.
  const imported = { type: 'claude_conversation', tags: ['source:claude', 'conversation:c1'], timestamp };
  const known = await memory.addMemory({ ...imported, content: 'My knee hurts' });
  const erased = await memory.addMemory({ ...imported, content: 'A secret' });
  // Deleted before the transcript is made, so the canvas is the one place that still holds the
  // text.
  await memory.deleteEntriesBatch([erased.id]);
  const sent = (id: string, y: number, data: object) => ({ ...chat('claudeInput', y, data), id });
  await memory.saveGraphDefinition('knee', {
    nodes: [
      sent(known.id, 1, { userMessage: 'My knee hurts', timestamp }),
      sent(erased.id, 2, { userMessage: 'A secret', timestamp }),
      sent('n3', 3, { userMessage: 'And the other one', timestamp }),
      sent('n4', 4, { userMessage: 'Since when?' }),
      sent('n5', 5, { userMessage: 'On its way', timestamp, interactionState: 'processing' }),
    ],
  });
  // Two of five: the first was imported, the second was imported and then deleted, and the last is
  // still being processed.
  expect((await ensure({ graphId: 'knee' })).body).toMatchObject({ count: 2 });
  // The node n4 has no time of its own and takes that of its neighbours instead of the present.
  expect(await readLines('knee__knee.jsonl')).toMatchObject([
    { content: 'And the other one', timestamp },
    { content: 'Since when?', timestamp },
  ]);
});

test('what was deleted does not come back from the canvas', async () => {
  await memory.saveGraphDefinition('erased', { nodes: [chat('gptInput', 0, { userMessage: 'A secret' })] });
  await ensure({ graphId: 'erased' });
  const [line] = await readLines('erased__erased.jsonl');
  await memory.deleteEntriesBatch([line.id]);
  // The emptied file still counts as a transcript. If it did not, the text would be written anew
  // from the canvas.
  expect((await ensure({ graphId: 'erased' })).body.status).toBe('exists');
  expect(await readLines('erased__erased.jsonl')).toEqual([]);
  // Its file is named after the project, which may have another name by now.
  expect((await ensure({ graphId: 'erased', projectId: 'proj_1' })).body.status).toBe('exists');
});

test('what a button says in the place of the user is not kept as their words', async () => {
  // The sentence stands in the middle of other words, so comparing the whole text with it would
  // not be enough.
  const userMessage = `You are GPT. ${CONTINUATION_SENTENCE} Please build upon the prior context.`;
  await memory.saveGraphDefinition('went-on', { nodes: [chat('gptInput', 0, { userMessage })] });
  expect((await ensure({ graphId: 'went-on' })).body).toMatchObject({ count: 0 });
  // The same text is left out when it arrives as a finished turn, while the answer beside it is
  // stored.
  await append({
    graphId: 'went-on',
    lines: [{ text: userMessage }, { text: 'I agree.', speaker: 'assistant' }],
  });
  expect((await readLines('went-on__went-on.jsonl')).map(({ content }) => content)).toEqual(['I agree.']);
});

test('writing a transcript from the canvas replaces no line that arrives meanwhile', async () => {
  await memory.saveGraphDefinition('busy', { nodes: [chat('gptInput', 0, { userMessage: 'old' })] });
  // Puts the append in the middle of the work: the route has begun to make the transcript and
  // waits for the canvas.
  const load = vi.spyOn(memory, 'loadGraphDefinition').mockImplementationOnce(async () => {
    // Not awaited, because its line is expected after those of the transcript, which cannot be
    // written before this function returns.
    void append({ graphId: 'busy', lines: ['new'] });
    // Gives the request time to reach the server while the canvas is still loading.
    await new Promise((resolve) => setTimeout(resolve, 50));
    return { nodes: [chat('gptInput', 0, { userMessage: 'old' })] };
  });
  await ensure({ graphId: 'busy' });
  load.mockRestore();
  // Nothing holds the promise of the append, so the file is read again until its line is there.
  await vi.waitFor(async () => {
    expect((await readLines('busy__busy.jsonl')).map(({ content }) => content)).toEqual(['old', 'new']);
  });
});

test('a graph that was never saved has an empty transcript, and a damaged one is reported', async () => {
  // A missing graph gives created_empty, whereas a saved one without nodes gives
  // created_from_graph with a count of 0, as at the end of this test.
  expect((await ensure({ graphId: 'unknown' })).body).toMatchObject({ status: 'created_empty' });
  expect(await read('Kestrelbay/conversations/unknown__unknown.jsonl')).toBe('');
  const early = join(basePath, 'graphs', 'early.json');
  // Without the recursive option this throws if the folder exists, so no earlier step may create
  // it.
  await mkdir(dirname(early));
  await writeFile(early, '{"nodes": [');
  expect(await ensure({ graphId: 'early' })).toMatchObject({
    status: 500,
    body: { error: 'Failed to ensure transcript' },
  });
  // The failure must leave no transcript behind, or this call would answer that one exists.
  await writeFile(early, JSON.stringify({ nodes: [] }));
  expect((await ensure({ graphId: 'early' })).body).toMatchObject({ status: 'created_from_graph', count: 0 });
});

const INVALID = 'Invalid graph ID: expected a safe filename identifier.';

// The id ../a would lead out of the folder, and nul is a reserved device name on Windows.
test.each([
  ['append', { graphId: 'a' }, 'lines array required'],
  ['append', { graphId: '../a', lines: ['x'] }, INVALID],
  ['ensure-from-graph', {}, 'graphId required'],
  ['ensure-from-graph', { graphId: 'nul' }, INVALID],
])('%s refuses %j', async (action, request, error) => {
  expect(await api.post(`/transcripts/${action}`, request)).toEqual({ status: 400, body: { error } });
});
