/*
 * Drives the chat routes of two builders, one that writes servers and one that writes custom
 * nodes, over HTTP, with a fake provider standing in for the model. A test usually queues the
 * model's replies, creates a chat, plays one message and then looks at the streamed events, the
 * requests the provider recorded, the stored turns or the files on disk. The provider is reset
 * before each test, but the server, its settings and its profile folder are shared, so chats of
 * earlier tests are still there in later ones.
 */
import { appendFile, mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import type { BuilderEvent, BuilderPath } from '#shared/graph/ai-builders.js';
import { readNdjson } from '#shared/values/ndjson.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { startManagementServer } from '../mcp-servers/test-management-server.js';

const provider = await startFakeProvider();
// The variables are set before the server starts, so they are in place at whatever moment its code
// reads them.
Object.assign(process.env, provider.env);
afterAll(() => provider.stop());
beforeEach(() => provider.reset());
const api = await startManagementServer({ anthropicApiKey: 'a' });

const SERVERS = 'mcp-server-builders';
const NODES = 'custom-node-builders';

/**
 * The name goes out under both keys, so that one helper serves both builders.
 */
async function createChat(path: BuilderPath, name?: string): Promise<string> {
  const { body } = await api.post(`/${path}/create`, { serverName: name, nodeName: name });
  return body.builderId;
}

/**
 * Resolves once the response begins, while its body may still be streaming. That is what lets a
 * test leave halfway through the signal.
 */
function send(path: BuilderPath, id: string, signal?: AbortSignal): Promise<Response> {
  return api.request(`/${path}/${id}/stream`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: '{"message":"Build it"}',
    signal,
  });
}

/**
 * Reads until the server closes the stream, so the run is over when this returns and the last
 * event is the outcome.
 */
async function play(path: BuilderPath, id: string): Promise<BuilderEvent[]> {
  const events = [];
  // The server's own events.
  for await (const event of readNdjson((await send(path, id)).body!)) events.push(event as BuilderEvent);
  return events;
}

async function readTurns(path: BuilderPath, id: string) {
  return (await api.get(`/${path}/${id}`)).body.turns;
}

/**
 * Reduces tool results to pairs of status and result. flatMap removes one level, so `[[status,
 * result]]` adds one pair and `[]` adds nothing for other events.
 */
const toolResults = (events: BuilderEvent[]) =>
  events.flatMap((event) => (event.type === 'tool-result' ? [[event.status, event.result]] : []));

test('a model writes a server, which loses the consent that was given to other code', async () => {
  // This is the folder that the chat name 'My Weather Server!' leads to: lower case, with hyphens
  // for the spaces and the exclamation mark. The builder therefore overwrites a server that has
  // consent already.
  await api.addFolder('my-weather-server-', {
    'mcp.json': { name: 'Weather', version: '1', entry: 'index.js' },
    'index.js': 'old',
  });
  await api.post('/mcp-server-consent/my-weather-server-');
  expect((await api.readServer('my-weather-server-')).consent).toBe('granted');

  const write = (args: JsonRecord) => ({ tool: 'mcp-write-file', arguments: args });
  // One reply holds a text and four tool calls, which must be answered in the same order. The
  // reply after it calls no tool, and that ends the run.
  provider.reply([
    'I write it.',
    write({ filename: 'index.js', content: 'ü' }),
    write({ filename: '../index.js', content: '' }),
    { tool: 'run_python', arguments: {} },
    { tool: 'fs-read', arguments: { path: 'a.txt' } },
  ]);
  provider.reply('There it is.');
  const id = await createChat(SERVERS, 'My Weather Server!');
  const events = await play(SERVERS, id);

  expect(events[0]).toEqual({ type: 'start', provider: 'anthropic', model: 'claude-opus-4-6' });
  // Only the write that leaves the folder has the status 'error'. An unknown tool and the read
  // count as 'success' and carry the error inside the result. The size is 1 for 'ü', which takes
  // two bytes in UTF-8, so characters are counted.
  expect(toolResults(events)).toEqual([
    [
      'success',
      {
        ...{ success: true, message: 'File written successfully: index.js', size: 1 },
        path: join(api.serversDir, 'my-weather-server-', 'index.js'),
      },
    ],
    ['error', { error: 'Invalid filename: directory traversal not allowed' }],
    ['success', { error: 'Unknown tool: run_python' }],
    ['success', { error: expect.any(String) }],
  ]);
  expect(events.at(-1)).toMatchObject({ type: 'done', result: { text: 'There it is.' } });
  expect(await readFile(join(api.serversDir, 'my-weather-server-', 'index.js'), 'utf8')).toBe('ü');
  expect((await api.readServer('my-weather-server-')).consent).toBe('none');
  // The text before the tool calls and the text after them are two turns, and the calls themselves
  // leave none. toMatchObject also compares the length of the list, so a fifth turn would fail
  // here.
  expect(await readTurns(SERVERS, id)).toMatchObject([
    { type: 'metadata', metadata: { serverName: 'My Weather Server!', builderId: id } },
    { type: 'user', content: 'Build it' },
    { type: 'assistant', content: 'I write it.' },
    { type: 'assistant', content: 'There it is.' },
  ]);
  // Polled, because the usage may be recorded only after the stream has ended.
  await vi.waitFor(async () => {
    const { body } = await api.get('/usage/list');
    expect(JSON.stringify(body)).toContain('mcp-server-builder');
  });
});

test('a node is written under its own name, in any language, and never from half an answer', async () => {
  const write = (filename: string) => ({
    tool: 'node-write-file',
    arguments: { filename, content: '{}' },
  });
  // Holds the paths of the written files. The same file name is written in each round, so two
  // paths can differ only by their folder.
  const folders = [];
  for (const name of ['Weather_Card!', '天气', '地图']) {
    provider.reply([write('src/Node Component.tsx'), write('..')]);
    // This reply is cut off at the token limit. The read still gets its result, but the write is
    // turned down, since its content may be incomplete.
    provider.reply([{ tool: 'read-reference-template', arguments: {} }, write('node.json')], {
      outOfTokens: true,
    });
    provider.reply('Done.');
    const [written, escaped, template, half] = toolResults(await play(NODES, await createChat(NODES, name)));
    expect(escaped).toEqual(['error', { error: 'Invalid filename - directory traversal detected' }]);
    expect(template).toMatchObject(['success', { success: true }]);
    expect(half).toEqual(['error', { error: expect.stringContaining('output limit') }]);
    folders.push((written![1] as { path: string }).path);
  }
  // The file lands directly in the node's folder: 'src/Node Component.tsx' loses both its folder
  // and its space.
  expect(folders[0]).toBe(join(api.profileDir, 'custom-nodes', 'weather-card-', 'NodeComponent.tsx'));
  // '天气' and '地图' have no Latin letter, yet they must not share a folder, where the second node
  // would overwrite the first.
  expect(new Set(folders).size).toBe(3);
});

// The template lies in docs below the root, and the search starts two or four folders down, so it
// has to climb at least four levels.
test.each(['a/b', 'a/b/c/d'])(
  "a user's own template is found from the folder %s below it",
  async (folder) => {
    const root = join(api.profileDir, 'own');
    await mkdir(join(root, 'docs'), { recursive: true });
    const path = join(root, 'docs', 'custom-node-reference-template.tsx');
    await writeFile(path, 'export default 1');
    await mkdir(join(root, folder), { recursive: true });
    provider.reply([{ tool: 'read-reference-template', arguments: {} }]);
    provider.reply('Done.');
    const id = await createChat(NODES);
    // The working folder belongs to the whole process. It is put back in finally, so that a failed
    // run does not leave later tests in the wrong place.
    const startFolder = process.cwd();
    process.chdir(join(root, folder));
    const results = await play(NODES, id)
      .then(toolResults)
      .finally(() => process.chdir(startFolder));
    expect(results).toMatchObject([['success', { path, content: 'export default 1' }]]);
  },
);

test('what was said and done before reaches the model, in the form that each builder is used to', async () => {
  const asked: unknown[] = [];
  for (const path of [SERVERS, NODES] as const) {
    const id = await createChat(path, 'Old');
    await api.post(`/${path}/${id}/append`, { turn: { type: 'user', content: 'Begin' } });
    // These turns cover what a history may hold besides plain talk: an empty answer, code without
    // a file name, and a type that the builders do not know.
    for (const turn of [
      { type: 'assistant', content: 'Yes.' },
      { type: 'assistant', content: '' },
      { type: 'code', code: 'let a;' },
      { type: 'note', content: 'of a later version' },
    ]) {
      await api.post(`/${path}/${id}/append`, { turn });
    }
    // Half a line without an end, as a write that was broken off would leave it. The chat must
    // still be answered, without this turn.
    await appendFile(join(api.profileDir, path, `${id}.jsonl`), '{"type":"user","cont');
    provider.reply('Go on.');
    await play(path, id);
    asked.push(provider.requests.at(-1)!.body.messages);
  }
  // The code turn names no file, hence 'unknown'. The builders differ in the language of the
  // fence.
  const file = (language: string) => `[Code file: unknown]\n\`\`\`${language}\nlet a;\n\`\`\``;
  const begin = { role: 'user', content: 'Begin' };
  const build = { role: 'user', content: 'Build it' };
  // The server builder sends each assistant turn as a message of its own, while the node builder
  // joins neighbouring ones with a blank line. The empty answer, the note and the torn line appear
  // in neither.
  expect(asked).toEqual([
    [
      begin,
      { role: 'assistant', content: 'Yes.' },
      { role: 'assistant', content: file('javascript') },
      build,
    ],
    [begin, { role: 'assistant', content: `Yes.\n\n${file('typescript')}` }, build],
  ]);
});

test.each([
  [SERVERS, 10],
  [NODES, 5],
] as const)('%s: a model that never comes to an end is stopped after %i calls', async (path, limit) => {
  // Queues one reply more than the limit, 11 for a limit of 10, so the run ends by the limit and
  // not for want of replies. The page changes so that no call repeats another; the next test shows
  // what repeats lead to.
  for (let page = 0; page <= limit; page++) provider.reply([{ tool: 'web-fetch', arguments: { page } }]);
  const events = await play(path, await createChat(path));
  expect(provider.requests).toHaveLength(limit);
  expect(toolResults(events)).toHaveLength(limit);
  expect(events.at(-1)?.type).toBe('done');
});

test('a model that writes the same file again and again has to come to an end', async () => {
  const write = { tool: 'mcp-write-file', arguments: { filename: 'index.js', content: 'ü' } };
  for (let reply = 0; reply < 3; reply++) provider.reply([write]);
  provider.reply('There it is.');
  const events = await play(SERVERS, await createChat(SERVERS, 'Again'));
  // Three identical writes are queued, but just the first yields a result.
  expect(toolResults(events)).toHaveLength(1);
  // With this choice the model may call no tool, so a text is all that it can answer.
  expect(provider.requests.at(-1)!.body.tool_choice).toEqual({ type: 'none' });
  expect(events.at(-1)).toMatchObject({ type: 'done', result: { text: 'There it is.' } });
});

test('without a key nothing is asked, and a provider that fails is named', async () => {
  // The settings outlive this test, so the key has to be put back below before a model can be
  // asked again.
  await api.host.settings.saveSettings({ anthropicApiKey: '' });
  const error = 'Anthropic API key required';
  const serverChat = await createChat(SERVERS);
  expect(await play(SERVERS, serverChat)).toEqual([{ type: 'error', error }]);
  // The server builder stops before it stores the message, so the chat keeps only the turn it
  // began with. The node builder has stored the message by then, which makes two.
  expect(await readTurns(SERVERS, serverChat)).toHaveLength(1);
  const nodeChat = await createChat(NODES);
  expect(await play(NODES, nodeChat)).toEqual([
    { type: 'start' },
    { type: 'error', error: `${error}. Set it in Settings.` },
  ]);
  expect(await readTurns(NODES, nodeChat)).toHaveLength(2);

  await api.host.settings.saveSettings({ anthropicApiKey: 'a' });
  provider.fail(529);
  expect((await play(NODES, nodeChat)).at(-1)).toEqual({
    type: 'error',
    error: expect.stringMatching(/^529 Overloaded \(Wait a few minutes/),
  });

  // However often it was sent, it was said once.
  provider.reply('Here it is.');
  // The same text goes to this chat for the third time: once without a key, once into the 529 and
  // once now. The stored turns are the first one, a single question and the answer.
  await play(NODES, nodeChat);
  expect(provider.requests.at(-1)!.body.messages).toEqual([{ role: 'user', content: 'Build it' }]);
  expect(await readTurns(NODES, nodeChat)).toHaveLength(3);
});

test('who leaves is not answered any more, and a deleted chat stays deleted', async () => {
  const id = await createChat(NODES, 'Left');
  const reader = new AbortController();
  // The delay is far longer than the waits below, so the request can only end in time by being
  // cancelled.
  provider.reply('Too late.', { delayMs: 60_000 });
  // Not play, which would wait for the end of the stream.
  await send(NODES, id, reader.signal);
  // The provider must have the request before the reader leaves, or there would be nothing to
  // cancel.
  await vi.waitFor(() => expect(provider.requests).toHaveLength(1));
  reader.abort();
  await vi.waitFor(() => expect(provider.requests[0]!.cancelled).toBe(true));

  expect((await api.delete(`/${NODES}/${id}`)).body).toEqual({ success: true, builderId: id });
  expect((await api.get(`/${NODES}/${id}`)).status).toBe(404);
});

test('what the user deletes while a builder works on it does not come back', async () => {
  const id = await createChat(NODES, 'Unwanted');
  const file = { filename: 'node.json', content: '{"name":"Unwanted"}' };
  const answer = provider.hold([{ tool: 'node-write-file', arguments: file }]);
  // Not awaited, because the chat has to be deleted while the model's answer is still held back.
  const building = play(NODES, id);
  await vi.waitFor(() => expect(provider.requests).toHaveLength(1));
  await api.delete(`/${NODES}/${id}`);
  answer();
  expect((await building).at(-1)).toEqual({ type: 'error', error: 'Builder chat not found' });
  expect((await api.get('/custom-nodes/unwanted')).body).toMatchObject({ notFound: true });
  // A second request would carry the result of the tool call. The run ends before that, as its
  // chat is gone.
  expect(provider.requests).toHaveLength(1);
});

test('chats are listed with the last written first, also those that have lost their name', async () => {
  const first = await createChat(SERVERS, 'First');
  await createChat(SERVERS, 'Second');
  const unnamed = { status: 200, body: { success: true } };
  // The server builder accepts a turn for an id that it does not know and starts a chat without a
  // name, listed as 'Untitled'. The node builder answers 404 to the same request.
  expect(await api.post(`/${SERVERS}/builder-x/append`, { turn: { type: 'code' } })).toEqual(unnamed);
  // The system may give files that are written at nearly the same moment the same time.
  await delay(20);
  await api.post(`/${SERVERS}/${first}/chat`, { message: 'Hello' });
  const { body } = await api.get(`/${SERVERS}/list`);
  const names = body.builders.map(({ serverName }: { serverName: string }) => serverName);
  // Writing to the first chat has moved it ahead of the two later ones. Chats of earlier tests
  // follow, hence the cut.
  expect(names.slice(0, 3)).toEqual(['First', 'Untitled', 'Second']);
});

// Express decodes %2F and %2e after it has matched the route, so an id can arrive as '../x' and
// has to be refused like an unknown chat. The node rows also show an order: a missing turn is
// noticed before the missing chat, a turn of the wrong type is not.
test.each([
  ['POST', `/${SERVERS}/..%2Fx/append`, { turn: {} }, 404, 'Builder chat not found'],
  ['POST', `/${SERVERS}/x/append`, { turn: 'text' }, 400, 'Turn object is required'],
  ['POST', `/${NODES}/gone/append`, { turn: 'text' }, 404, 'Builder chat not found'],
  ['POST', `/${NODES}/gone/append`, {}, 400, 'Turn is required'],
  ['POST', `/${SERVERS}/gone/stream`, { message: 'Hi' }, 404, 'Builder chat not found'],
  ['POST', `/${NODES}/gone/stream`, {}, 400, 'Message is required'],
  ['DELETE', `/${NODES}/%2e%2e%2fsettings`, {}, 404, 'Builder chat not found'],
])('%s %s with %j is refused', async (method, path, body, status, error) => {
  const response = await api.request(path, {
    method,
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
  expect([response.status, await response.json()]).toEqual([status, { success: false, error }]);
});
