import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { readNdjson } from '#shared/values/ndjson.js';
import { startTestServer } from '../../../server/test-server.js';
import { startFakeProvider } from '../../../testing/fake-provider.js';
import { createMcpConsentStore } from '../mcp-servers/consent-store.js';
import { startMcpServer } from '../mcp-servers/index.js';
import { stopUserMcpServer } from '../mcp-servers/run-server.js';

const MCP_SERVER = join(import.meta.dirname, '..', '..', '..', 'testing', 'fake-mcp-server.js');

const provider = await startFakeProvider();
Object.assign(process.env, provider.env);
// The store tells of every record that it writes.
vi.spyOn(console, 'error').mockImplementation(() => {});
vi.spyOn(console, 'warn').mockImplementation(() => {});

const { host, profileDir, post, request } = await startTestServer({
  settings: {
    anthropicApiKey: 'a',
    openaiApiKey: 'o',
    googleApiKey: 'g',
    xaiApiKey: 'x',
    preferredModel: 'claude-sonnet-4-6',
  },
});
afterAll(async () => {
  for (const handle of host.state.userMcpServers.values()) stopUserMcpServer(handle);
  await provider.stop();
});

const manifest = {
  name: 'Harbour',
  version: '1',
  transport: 'command',
  command: 'node',
  args: [MCP_SERVER],
};
const serverDir = join(profileDir, 'mcp-servers', 'harbour');
await mkdir(serverDir, { recursive: true });
await writeFile(join(serverDir, 'mcp.json'), JSON.stringify(manifest));
await createMcpConsentStore({ settingsManager: host.settings }).grant('harbour', manifest);
await startMcpServer(host);
const memory = { id: 'm1', type: 'chat', content: 'We keep the boat in Hull.' };
await mkdir(join(profileDir, 'memories', 'global'), { recursive: true });
await writeFile(join(profileDir, 'memories', 'global', '2026-05.jsonl'), `${JSON.stringify(memory)}\n`);
const { body: project } = await post('/projects/create', { projectName: 'Atlas' });

const SURFACES = ['chat', 'claude-chat', 'gpt-chat', 'gemini-chat', 'grok-chat'];

test.each(SURFACES)(
  'in one conversation by %s a model recalls, uses files and asks a server of the user',
  async (surface) => {
    provider.reset();
    const file = { filePath: 'tides.md', content: 'Hull: high water at noon' };
    const calls = [
      { tool: 'memory-search', arguments: { query: 'boat' } },
      { tool: 'tide-table', arguments: { harbours: ['Hull'] } },
      { tool: 'write_file_content', arguments: file },
      { tool: 'read_file_content', arguments: { filePath: 'tides.md' } },
    ];
    for (const call of calls) provider.reply([call]);
    provider.reply('High water is at noon.');
    const response = await request(`/${surface}/stream`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({
        messages: [{ role: 'user', content: 'When can we sail?' }],
        currentProjectId: project.id,
      }),
    });
    // biome-ignore lint/suspicious/noExplicitAny: the test knows its stream
    const events: any[] = [];
    for await (const event of readNdjson(response.body!)) events.push(event);

    const results = events.filter(({ type }) => type === 'tool-result');
    expect(results.map(({ tool, status }) => [tool.name, status])).toEqual(
      calls.map(({ tool }) => [tool, 'success']),
    );
    expect(results.map(({ result }) => result)).toMatchObject([
      { results: [{ id: 'm1', content: memory.content }] },
      { result: file.content },
      { success: true },
      { content: file.content },
    ]);
    expect(events.at(-1)).toMatchObject({ type: 'done', result: { text: 'High water is at noon.' } });

    // Each provider has a form of its own for them.
    const tools = JSON.stringify(provider.requests[0]!.body.tools);
    const offered = [...tools.matchAll(/"name":"([^"]+)"/g)].map(([, name]) => name);
    expect(offered).toEqual(expect.arrayContaining([...calls.map(({ tool }) => tool), 'web-search']));
    expect(offered).not.toContain('run_command');
    expect(tools).toContain('Harbours go by their English names.');
    // By its own name, the built-in search would be asked.
    expect(offered).toContain('harbour_web_search');
    expect(offered).not.toContain('web_search');
  },
);
