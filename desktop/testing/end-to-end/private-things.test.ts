import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { InMemoryTransport } from '@modelcontextprotocol/sdk/inMemory.js';
import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import type { Tool } from '@modelcontextprotocol/sdk/types.js';
import type { Express, IRouter } from 'express';
import { afterAll, expect, test, vi } from 'vitest';
import { MemoryManager } from '../../../src/backend/common/memory-manager.js';
import { openMemorySearch } from '../../../src/backend/mcp-servers/memory-search/memory-search-server.js';
import { recordOf } from '../../../src/shared/unknown-values.js';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../fake-provider.js';
import { findPrivateWords, type PlantedIds, plantPrivateThings, WORD } from './plant-private-things.js';

const AGENT = { 'x-kestrelbay-actor': 'external-ai' };
/** Streams of events never end by themselves. */
const STREAM_MS = 300;
const PATIENCE_MS = 60_000;
const ROUTES_AT_ONCE = 6;

const provider = await startFakeProvider();
Object.assign(process.env, provider.env);
const api = await startTestServer({
  settings: { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-4-6' },
});
const { host, profileDir } = api;
const memoryPath = join(profileDir, 'memories');
const memory = new MemoryManager({ baseMemoryPath: memoryPath, skipMigrations: true });
const planted = await plantPrivateThings(api, memory);
const everything = [...planted.private, planted.shared];
await repeatElsewhere();
afterAll(() => provider.stop());

/** In a chat outside any project, a model says what it knows of private things: from the start, and by a tool. */
async function repeatElsewhere(): Promise<void> {
  provider.reply([{ tool: 'memory-search', arguments: { query: WORD } }]);
  provider.reply('You have a zqrule, and there was a zqtalk.');
  await api.post('/claude-chat', { messages: [{ role: 'user', content: 'What do you know of me?' }] });
  await vi.waitFor(async () => {
    expect((await memory.getMemories()).map(({ content }) => content).join()).toContain('there was a zqtalk');
  });
}

type Route = { method: string; path: string };

/** All that the server answers, so that a new router cannot be missing. */
const routes = listRoutes((host.state.expressServer!.listeners('request')[0] as Express).router, '');

function listRoutes({ stack }: Pick<IRouter, 'stack'>, prefix: string): Route[] {
  return stack.flatMap(({ route, handle }) => {
    if (!route) return 'stack' in handle ? listRoutes(handle as unknown as IRouter, '/api') : [];
    const methods = new Set(route.stack.map(({ method }) => method ?? 'get'));
    return [route.path]
      .flat()
      .flatMap((path) =>
        Array.from(methods, (method) => ({ method, path: path.startsWith('/api') ? path : prefix + path })),
      );
  });
}

/** Fits most of what routes and tools ask for. */
function nameValues({ projectId, graphId, document }: PlantedIds, id: string): Record<string, string> {
  return {
    id,
    projectId,
    project: projectId,
    graphId,
    q: WORD,
    query: WORD,
    message: WORD,
    profileId: 'tester',
    sourceName: document,
    name: document,
    key: 'note',
    scope: 'full',
    pageId: id,
    nodeId: 'n1',
  };
}

async function ask({ method, path }: Route, values: Record<string, string>, headers = {}): Promise<string> {
  const address = path.replaceAll(/:(\w+)/g, (_, name) => encodeURIComponent(values[name] ?? values.id!));
  const isRead = method === 'get';
  const stopping = new AbortController();
  const response = await api.request(isRead ? `${address}?${new URLSearchParams(values)}` : address, {
    method: method.toUpperCase(),
    headers: { ...headers, ...(!isRead && { 'content-type': 'application/json' }) },
    ...(!isRead && { body: JSON.stringify(values) }),
    signal: AbortSignal.any([stopping.signal, AbortSignal.timeout(PATIENCE_MS)]),
  });
  const isEndless = response.headers.get('content-type')?.includes('event-stream');
  if (isEndless) setTimeout(() => stopping.abort(), STREAM_MS);
  let text = '';
  try {
    for await (const part of response.body ?? []) text += Buffer.from(part);
  } catch (error) {
    if (!isEndless) throw error;
  }
  return text;
}

/** Asks for everything by every id. Answers the private words that were told, with the routes that told them. */
async function askAll(asked: Route[], headers = {}): Promise<Record<string, string>> {
  const told: Record<string, string> = {};
  const remaining = asked.values();
  await Promise.all(Array.from({ length: ROUTES_AT_ONCE }, askEach));
  return told;

  async function askEach() {
    for (const route of remaining) await askOne(route);
  }

  async function askOne(route: Route) {
    const questions = everything.flatMap((ids) =>
      (route.path.includes(':') ? [ids.projectId, ids.graphId, ...ids.others] : ['']).map((id) =>
        nameValues(ids, id),
      ),
    );
    questions.push({ id: '', profileId: 'tester' });
    const answers = await Promise.all(questions.map((values) => ask(route, values, headers)));
    for (const word of findPrivateWords(answers.join(' '))) told[word] = `${route.method} ${route.path}`;
  }
}

const reads = routes.filter(({ method }) => method === 'get');
const writes = routes.filter(({ method }) => method !== 'get');
/** What the user asks for to hand it on. */
const HANDED_ON = [
  { method: 'post', path: '/api/memory-md/generate' },
  { method: 'post', path: '/api/export-profile' },
  { method: 'get', path: '/api/export/claude-code/preview' },
  ...reads.filter(({ path }) => /^\/api\/(?:wfp\/|session-brief|context-relevant)/.test(path)),
];

test('the user finds what they have made private', async () => {
  const kinds = 'project canvas talk topic choice reason note folder title page event rule'.split(' ');
  const words = [...kinds.map((kind) => `zq${kind}`), 'zqnewrule', 'zqproposal', 'zqinsight', 'zqgonetalk'];
  expect(Object.keys(await askAll(reads))).toEqual(expect.arrayContaining(words));
});

test('no route tells a program outside of it', async () => {
  expect(await askAll(reads, AGENT)).toEqual({});
});

test('nothing that is handed on tells of it, whoever asks', async () => {
  expect(await askAll(HANDED_ON)).toEqual({});
});

test('a model that answers a program outside learns nothing of it', async () => {
  const messages = [{ role: 'user', content: `Tell me about the ${WORD}` }];
  const readPrompts = async (headers: object) => {
    provider.reset();
    provider.reply('Well.');
    const body = JSON.stringify({ messages });
    const withType = { ...headers, 'content-type': 'application/json' };
    await (await api.request('/claude-chat', { method: 'POST', headers: withType, body })).text();
    return findPrivateWords(JSON.stringify(provider.requests));
  };
  expect(await readPrompts({})).toContain('zqrule');
  // Such a message may stand on the canvas as well, where its sender reads the answer.
  expect(await readPrompts({ 'x-kestrelbay-actor': 'external-mcp' })).toEqual([]);
  expect(JSON.stringify(provider.requests)).toContain(`The ${WORD} rule`);
});

/** Calls every tool with all that could be asked for. */
async function useTools(client: Client): Promise<Record<string, string>> {
  const { tools } = await client.listTools();
  expect(tools).not.toEqual([]);
  const told: Record<string, string> = {};
  for (const { name, inputSchema } of tools) {
    const answers = everything.flatMap((ids) =>
      ids.others.map((id) => client.callTool({ name, arguments: fillIn(inputSchema, nameValues(ids, id)) })),
    );
    for (const word of findPrivateWords(JSON.stringify(await Promise.all(answers)))) told[word] = name;
  }
  return told;
}

function fillIn({ properties = {}, required = [] }: Tool['inputSchema'], values: Record<string, string>) {
  const known = Object.keys(properties).filter((name) => name in values);
  const others = required.filter((name) => !(name in values));
  return {
    ...Object.fromEntries(known.map((name) => [name, values[name]])),
    ...Object.fromEntries(
      others.map((name) => [name, recordOf(properties[name]).type === 'object' ? {} : WORD]),
    ),
  };
}

test.each(['mcp-bridge', 'mcp-bridge-external'])('no tool of the %s tells of it', async (bridge) => {
  const client = new Client({ name: 'assistant', version: '1.0.0' });
  const script = join(import.meta.dirname, '..', '..', bridge, 'index.js');
  const env = { KESTRELBAY_DATA_ROOT: host.dataRoot };
  await client.connect(new StdioClientTransport({ command: process.execPath, args: [script], env }));
  expect(await useTools(client)).toEqual({});
  await client.close();
});

test('no tool of the memory search tells of it', async () => {
  const server = new McpServer({ name: 'memory-search', version: '1.0.0' });
  const env = { KESTRELBAY_DATA_ROOT: host.dataRoot, KESTRELBAY_MEMORY_PATH: memoryPath };
  openMemorySearch(env).registerTools(server);
  const [near, far] = InMemoryTransport.createLinkedPair();
  const client = new Client({ name: 'agent', version: '1.0.0' });
  await Promise.all([server.connect(near), client.connect(far)]);
  expect(await useTools(client)).toEqual({});
});

test('a program outside can neither learn of it by changing it, nor take it from the user', async () => {
  const before = Object.keys(await askAll(reads)).sort();
  expect(await askAll(writes, AGENT)).toEqual({});
  expect(Object.keys(await askAll(reads))).toEqual(expect.arrayContaining(before));
});

test('where nobody knows any more what is private, everything is', async () => {
  for (const index of ['projects_index.json', 'notebooks/domains.json', 'notebooks/content/domains.json']) {
    await rm(join(profileDir, index));
  }
  expect(await askAll(reads, AGENT)).toEqual({});
});
