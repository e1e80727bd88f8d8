import { rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { InMemoryTransport } from '@modelcontextprotocol/sdk/inMemory.js';
import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import type { Tool } from '@modelcontextprotocol/sdk/types.js';
import type { Express, IRouter } from 'express';
import { afterAll, expect, test } from 'vitest';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { previewNode } from '#shared/graph/preview-node.js';
import type { TimelineListing } from '#shared/profile/timeline.js';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { MemoryManager } from '#store/memory-manager.js';
import { runAs } from '#store/privacy/audience.js';
import { readPrivacyMarks } from '#store/privacy/privacy-marks.js';
import { listToldPassages, notingPassages } from '#store/privacy/told-passages.js';
import { openMemorySearch } from '../../../src/backend/mcp-servers/memory-search/memory-search-server.js';
import type { RouteContext } from '../../server/route-context.js';
import { startTestServer } from '../../server/test-server.js';
import { TOOL_FAMILIES } from '../../utils/assistant/lumora-tools/tool-families.js';
import { importBackupAsProfile } from '../../utils/system/profiles/backup-extraction.js';
import { startFakeProvider } from '../fake-provider.js';
import { getPatienceMs } from '../patience.js';
import { findPrivateWords, type PlantedIds, plantPrivateThings, WORD } from './plant-private-things.js';

const AGENT = { 'x-kestrelbay-actor': 'external-ai' };
/** Streams of events never end by themselves. */
const STREAM_MS = 300;
const ROUTES_AT_ONCE = 6;

const provider = await startFakeProvider();
Object.assign(process.env, provider.env);
let services!: RouteContext;
const api = await startTestServer({
  settings: { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-4-6' },
  serviceLoaders: {
    async tools() {
      const tools = await import('../../utils/tools/catalogue/index.js');
      const createToolExecutor = (context: Parameters<typeof tools.createToolExecutor>[0]) => {
        // The one context, to which the others are added.
        services = context as RouteContext;
        return tools.createToolExecutor(context);
      };
      return { ...tools, createToolExecutor };
    },
  },
});
const { host, profileDir } = api;
const memoryPath = join(profileDir, 'memories');
const memory = new MemoryManager({ baseMemoryPath: memoryPath, skipMigrations: true });
const planted = await plantPrivateThings(api, memory, provider);
const everything = [...planted.private, planted.shared];
afterAll(() => provider.stop());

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
    nodeId: id,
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
    signal: AbortSignal.any([stopping.signal, AbortSignal.timeout(getPatienceMs())]),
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
  const kinds =
    'project category canvas early reply talk topic choice reason note folder title page event rule template'.split(
      ' ',
    );
  const words = [
    ...kinds.map((kind) => `zqzq${kind}`),
    'zqzqnewrule',
    'zqzqproposal',
    'zqzqinsight',
    'zqzqgonetalk',
  ];
  expect(Object.keys(await askAll(reads))).toEqual(expect.arrayContaining(words));
});

test('no route tells a program outside of it', async () => {
  expect(await askAll(reads, AGENT)).toEqual({});
});

test('nothing that is handed on tells of it, whoever asks', async () => {
  expect(await askAll(HANDED_ON)).toEqual({});
});

test('who asks for sensitive keystones hears of these, and of nothing else that is private', async () => {
  const find = async (query: string) => {
    const { body } = await api.get(`/wfp/search?q=${query}&limit=100&include_sensitive=1`);
    return body.results.map(({ snippet }: { snippet: string }) => snippet).join();
  };
  const told = findPrivateWords(
    (await Promise.all([WORD, 'zqzqrule', 'zqzqtalk', 'zqzqpage'].map(find))).join(),
  );
  expect(told).toContain('zqzqrule');
  expect(told.filter((word) => !/(?:rule|event)$/.test(word))).toEqual([]);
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
  expect(await readPrompts({})).toContain('zqzqrule');
  // Such a message may stand on the canvas as well, where its sender reads the answer.
  expect(await readPrompts({ 'x-kestrelbay-actor': 'external-mcp' })).toEqual([]);
  expect(JSON.stringify(provider.requests)).toContain(`The ${WORD} rule`);
});

test('what a model writes for a place that others read is made without it', async () => {
  await api.post('/profile', { kestrelbAY_profile: { core_profile: { name: 'Ada', profession: 'Sailor' } } });
  const sources = { includeKeystones: true, includeTimeline: true };
  const question = { questionId: 'other', prompt: `What of the ${WORD}?`, inputType: 'text' };
  const aboutMe = { writingType: 'blog', title: 'Sailing', useIdentityPrimer: true };
  const { piece } = (await api.post('/content/pieces', aboutMe)).body;
  const texts = {
    '/content/draft': { pieceId: piece.id },
    '/profile/guided/suggest': { ...question, ...sources },
    '/profile/propose-updates': {},
    '/generate-summary': { provider: 'anthropic', ...sources },
  };
  for (const [path, body] of Object.entries(texts)) {
    provider.reset();
    for (let call = 0; call < 5; call++) provider.reply('[]');
    await api.post(path, body);
    const asked = JSON.stringify(provider.requests);
    expect(asked, path).toContain(`The ${WORD} `);
    expect(findPrivateWords(asked), path).toEqual([]);
  }
});

test('a timeline for others begins with the events that are shared', async () => {
  const { events }: TimelineListing = (await api.get('/timeline/events')).body;
  const told = JSON.stringify(events.filter(({ isPrivate }) => !isPrivate));
  expect(findPrivateWords(told)).toEqual([]);
  expect(told).toContain(`The ${WORD} event`);
  expect(findPrivateWords(JSON.stringify(events))).toEqual(
    expect.arrayContaining(['zqzqevent', 'zqzqnoted']),
  );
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

/** Stands for a window that has the shared canvas open. */
async function openCanvas(): Promise<() => void> {
  const { graphId, projectId } = planted.shared;
  const { nodes }: { nodes: CanvasNode[] } = (await api.get(`/graph/${graphId}`)).body.graph;
  const state = nodes.map(({ data, ...node }) => ({ ...node, data: { preview: previewNode(data, 100) } }));
  const stopping = new AbortController();
  const { body } = await api.request('/command-channel/subscribe', { signal: stopping.signal });
  const readCommands = async () => {
    for await (const text of body!.pipeThrough(new TextDecoderStream())) {
      for (const [, message] of text.matchAll(/^data: (.+)$/gm)) {
        const { commandId, action, params } = JSON.parse(message!);
        const node = nodes.find(({ id }) => id === params?.nodeId);
        const results: JsonRecord = {
          'get-graph-state': { graphId, projectId, nodes: state, edges: [] },
          'get-node-data': { graphId, ...node },
        };
        const result = results[action] ?? {};
        if (commandId) void api.post('/command-channel/result', { commandId, success: true, result });
      }
    }
  };
  readCommands().catch(() => {});
  return () => stopping.abort();
}

test.each(['mcp-bridge', 'mcp-bridge-external'])('no tool of the %s tells of it', async (bridge) => {
  const closeCanvas = await openCanvas();
  const client = new Client({ name: 'assistant', version: '1.0.0' });
  const script = join(import.meta.dirname, '..', '..', bridge, 'index.js');
  const env = { KESTRELBAY_DATA_ROOT: host.dataRoot };
  await client.connect(new StdioClientTransport({ command: process.execPath, args: [script], env }));
  expect(await useTools(client)).toEqual({});
  await client.close();
  closeCanvas();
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

test('a backup of the memories alone tells the new profile what is private', async () => {
  const body = JSON.stringify({ categories: ['memories'] });
  const headers = { 'content-type': 'application/json' };
  const backup = await api.request('/data/export', { method: 'POST', headers, body });
  const archivePath = join(host.dataRoot, 'memories.zip');
  await writeFile(archivePath, Buffer.from(await backup.arrayBuffer()));
  const profileRoot = join(host.dataRoot, 'users', 'restored');
  await importBackupAsProfile({ archivePath, profileRoot });
  const baseMemoryPath = join(profileRoot, 'memories');
  const restored = new MemoryManager({ baseMemoryPath, skipMigrations: true });
  const told = JSON.stringify(await runAs('outside', () => restored.getMemories()));
  expect(findPrivateWords(told)).toEqual([]);
  expect(told).toContain(`The ${WORD} talk`);
  expect(findPrivateWords(JSON.stringify(await restored.getMemories()))).toContain('zqzqtalk');
});

test('a program outside can neither learn of it by changing it, nor take it from the user', async () => {
  // The list of changes forgets the oldest by itself.
  const lasting = reads.filter(({ path }) => !path.startsWith('/api/changes/'));
  const before = Object.keys(await askAll(lasting)).sort();
  expect(await askAll(writes, AGENT)).toEqual({});
  expect(Object.keys(await askAll(lasting))).toEqual(expect.arrayContaining(before));
});

/** What models may call in the application itself, so that a new tool cannot be missing. */
function listOwnTools() {
  const { createGlobalExecuteTool, lumoraTools, memoryManager, projectIndexUtils, resolvedPaths } = services;
  const execute = createGlobalExecuteTool(memoryManager, () => {}, projectIndexUtils, resolvedPaths);
  const shared = services.getBuiltInTools().map((tool) => ({
    ...tool,
    run: (args: JsonRecord) => execute(tool.name, args, { currentProjectId: planted.shared.projectId }),
  }));
  const views = new Set(TOOL_FAMILIES.map((createFamily) => createFamily(services).view));
  const own = [...views].flatMap((currentView) =>
    lumoraTools.getLumoraTools(currentView).map((tool) => ({
      ...tool,
      run(args: JsonRecord, { graphId }: PlantedIds) {
        const conversation = services.lumoraConversations.startConversation(currentView);
        const { signal } = new AbortController();
        const turn = { currentView, viewContext: { graphId }, conversation, signal, writeEvent() {} };
        const changeCanvas = async () => ({ applied: false });
        return lumoraTools.createSpecialTools({ ...turn, changeCanvas })(tool.name, args);
      },
    })),
  );
  return [...shared, ...own].filter(({ name }) => !name.startsWith('web-'));
}

test('what a tool tells a model of private things is known to be private', { timeout: 600_000 }, async () => {
  const { isShared } = await readPrivacyMarks(memoryPath);
  const unmarked: Record<string, string> = {};
  const heard = new Set<string>();
  for (const { name, parameters, run } of listOwnTools()) {
    const schema = parameters as Tool['inputSchema'];
    const questions = everything.flatMap((ids) =>
      ids.others.map((id) => ({ ids, args: fillIn(schema, nameValues(ids, id)) })),
    );
    // Many tools take no id, and would be asked the same again and again.
    const different = new Map(
      questions.map((each) => [`${each.ids.graphId} ${JSON.stringify(each.args)}`, each]),
    );
    for (const { ids, args } of different.values()) {
      await notingPassages(async () => {
        const told = findPrivateWords(JSON.stringify(await run(args, ids)) ?? '');
        const kept = listToldPassages().filter(({ marks }) => !isShared({ madeFrom: marks }));
        const known = kept.map(({ text }) => text).join();
        for (const word of told) {
          heard.add(word);
          if (!known.includes(word)) unmarked[word] = name;
        }
      });
    }
  }
  expect(unmarked).toEqual({});
  const kinds = 'project canvas talk choice page event rule insight todo gist'.split(' ');
  expect([...heard]).toEqual(expect.arrayContaining(kinds.map((kind) => `zqzq${kind}`)));
});

test('where nobody knows any more what is private, everything is', async () => {
  for (const index of ['projects_index.json', 'notebooks/domains.json', 'notebooks/content/domains.json']) {
    await rm(join(profileDir, index));
  }
  expect(await askAll(reads, AGENT)).toEqual({});
});
