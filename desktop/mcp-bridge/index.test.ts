import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { afterAll, expect, test } from 'vitest';

const dataRoot = await mkdtemp(join(tmpdir(), 'mcp-bridge-'));
let openProfile = 'ann';
const requests: Pick<IncomingMessage, 'url' | 'headers'>[] = [];
const EMPTY = { label: 'Your turn...', preview: 'Your turn...' };
/** Forty talks of twenty messages each, of which the last is still to be written. */
const canvas = {
  nodeCount: 800,
  nodes: Array.from({ length: 800 }, (_, place) => ({
    id: `n${place}`,
    type: 'claudeInput',
    position: { x: 0, y: place * 300 },
    data:
      place % 20 === 19
        ? EMPTY
        : { preview: `What message ${place} says about the tides, which are late again today` },
  })),
  edges: Array.from({ length: 800 }, (_, place) => place)
    .filter((place) => place % 20 > 0)
    .map((place) => ({ id: `e${place}`, source: `n${place - 1}`, target: `n${place}`, data: {} })),
};
const api = createServer(({ url, headers }, res) => {
  requests.push({ url, headers });
  const long = `${'Rain. '.repeat(500)}We drink tea and eat cake.${' Snow.'.repeat(500)}`;
  const session = 'Session: 7f\nMessages: 2 (1 user, 1 assistant)\n\nOpening: Who brings the cake?';
  const found = [
    { id: 'a', type: 'chat', timestamp: '2027-01-06T23:30:00.000Z', content: 'Tea at four' },
    { content: long },
    { content: 'User: Who brings the cake?\n\nAssistant: Ben does.' },
    { type: 'conversation_summary', content: session },
  ];
  const answers: Record<string, object> = {
    '/api/active-profile': { id: openProfile },
    '/api/command-channel/execute': { success: true, result: canvas },
    '/api/changes/since': {
      changes: [
        { timestamp: '10:01', category: 'cc-import' },
        { timestamp: '10:02', category: 'notebook', detail: 'Created page' },
        { timestamp: '10:03', category: 'cc-import' },
      ],
    },
  };
  res.end(JSON.stringify(answers[url!] ?? found));
});
await new Promise<void>((resolve) => api.listen(0, '127.0.0.1', resolve));

const assistant = new Client({ name: 'assistant', version: '1.0.0' });
await assistant.connect(
  new StdioClientTransport({
    command: process.execPath,
    args: [join(import.meta.dirname, 'index.js')],
    env: { KESTRELBAY_DATA_ROOT: dataRoot, TZ: 'Pacific/Auckland' },
  }),
);
afterAll(async () => {
  await assistant.close();
  api.close();
  await rm(dataRoot, { recursive: true });
});

const call = (name: string, args: object) => assistant.callTool({ name, arguments: { ...args } });
const search = () => call('search-memories', { query: 'tea & cake', max: 3 });
const textOf = ({ content }: Awaited<ReturnType<typeof call>>) => (content as [{ text: string }])[0].text;

test('an assistant searches the memories of the running application, as an agent', async () => {
  expect(textOf(await search())).toMatch(/^Kestrelbay is not running/);

  await mkdir(join(dataRoot, 'logs'));
  await writeFile(join(dataRoot, 'logs', 'server-port'), String((api.address() as AddressInfo).port));
  await writeFile(join(dataRoot, 'logs', 'server-auth'), 'secret-token');
  // Some assistants refuse a list.
  const { results } = JSON.parse(textOf(await search()));
  const [short, passage, talk] = results;
  expect(short).toEqual({ type: 'chat', day: '2027-01-07', content: 'Tea at four' });
  expect(talk).toEqual({ content: 'User: Who brings the cake?\n\nAssistant: Ben does.' });
  expect(results).toHaveLength(3);
  expect(passage.content).toMatch(/^….*We drink tea and eat cake\..*…$/);
  expect(passage.content.length).toBeLessThan(1000);
  const [first, ...others] = requests;
  // The assistant's own question whose notebook it is comes after that of the bridge.
  expect(first?.url).toBe('/api/active-profile');
  expect(others).toMatchObject([
    { url: '/api/active-profile' },
    {
      url: '/api/memory-search?q=tea+%26+cake&max=3&profileId=ann',
      headers: {
        'x-kestrelbay-auth': 'secret-token',
        'x-kestrelbay-actor': 'llm-agent',
        'x-kestrelbay-agent-source': 'mcp-bridge',
        'x-kestrelbay-client-id': 'assistant',
      },
    },
  ]);

  openProfile = 'ben';
  await search();
  // The application refuses it then.
  expect(requests.at(-1)?.headers['kestrelbay-profile']).toBe('ann');
  openProfile = 'ann';
});

test('an assistant that nobody has told anything learns what to begin with, and what each tool can do', async () => {
  const { tools } = await assistant.listTools();
  const effects = new Map(tools.map(({ name, annotations }) => [name, annotations]));
  for (const [name] of assistant.getInstructions()!.matchAll(/kestrelbay_\w+/g))
    expect([...effects.keys()]).toContain(name);
  // What is not told counts as true.
  expect(effects.get('kestrelbay_session_brief')).toEqual({ readOnlyHint: true, openWorldHint: false });
  expect(effects.get('kestrelbay_log_decision')).toMatchObject({
    destructiveHint: false,
    openWorldHint: false,
  });
  expect(effects.get('kestrelbay_clear_canvas')).toMatchObject({
    readOnlyHint: false,
    destructiveHint: true,
  });
  expect(effects.get('kestrelbay_ask_models')).toMatchObject({ readOnlyHint: false, openWorldHint: true });
});

test('what has changed a thousand times is told once, with its last time', async () => {
  expect(textOf(await call('kestrelbay_get_changes', {}))).toBe(
    '- 10:02 notebook: Created page\n- 10:03 cc-import (2 times)',
  );
});

test('of a canvas that is too large for one answer, an assistant sees the talks, and each of them whole', async () => {
  const look = async (args: object) => textOf(await call('kestrelbay_get_graph_state', args));
  const overview = await look({});
  expect(overview.length).toBeLessThan(20_000);
  const { groups, nodeCount } = JSON.parse(overview);
  expect([nodeCount, groups.length]).toEqual([800, 40]);
  expect(groups[3]).toEqual({
    nodeId: 'n60',
    type: 'claudeInput',
    nodeCount: 20,
    begins: canvas.nodes[60]!.data.preview,
    ends: canvas.nodes[78]!.data.preview,
  });
  const { nodes, edges } = JSON.parse(await look({ nodeId: 'n65' }));
  expect([nodes[0].id, nodes.length, edges.length]).toEqual(['n65', 20, 19]);
  const last = nodes.find(({ id }: { id: string }) => id === 'n79');
  expect(last).toEqual({ id: 'n79', type: 'claudeInput', position: { x: 0, y: 23_700 }, title: EMPTY.label });
  expect(await look({ nodeId: 'gone' })).toBe('Node "gone" not found');
});

test.each(['.', './api', '..'])(
  'nothing is kept for a repository at "%s", as each is there',
  async (path) => {
    const decision = { topic: 'Broker', choice: 'Kafka', rationale: 'Replay', projectId: path };
    expect(textOf(await call('kestrelbay_log_decision', decision))).toContain('Give the full path');
  },
);
