import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { afterAll, expect, test } from 'vitest';

const dataRoot = await mkdtemp(join(tmpdir(), 'mcp-bridge-'));
const requests: Pick<IncomingMessage, 'url' | 'headers'>[] = [];
const api = createServer(({ url, headers }, res) => {
  requests.push({ url, headers });
  const long = `${'Rain. '.repeat(500)}We drink tea and eat cake.${' Snow.'.repeat(500)}`;
  const found = [{ id: 'a', type: 'chat', content: 'Tea at four' }, { content: long }];
  res.end(JSON.stringify(url === '/api/active-profile' ? { id: 'ann' } : found));
});
await new Promise<void>((resolve) => api.listen(0, '127.0.0.1', resolve));

const assistant = new Client({ name: 'assistant', version: '1.0.0' });
await assistant.connect(
  new StdioClientTransport({
    command: process.execPath,
    args: [join(import.meta.dirname, 'index.js')],
    env: { KESTRELBAY_DATA_ROOT: dataRoot },
  }),
);
afterAll(async () => {
  await assistant.close();
  api.close();
  await rm(dataRoot, { recursive: true });
});

const search = () =>
  assistant.callTool({ name: 'search-memories', arguments: { query: 'tea & cake', max: 3 } });

test('an assistant searches the memories of the running application, as an agent', async () => {
  expect(await search()).toMatchObject({ isError: true, content: [{ text: 'Kestrelbay is not running' }] });

  await mkdir(join(dataRoot, 'logs'));
  await writeFile(join(dataRoot, 'logs', 'server-port'), String((api.address() as AddressInfo).port));
  await writeFile(join(dataRoot, 'logs', 'server-auth'), 'secret-token');
  const { content } = await search();
  const [short, passage] = JSON.parse((content as [{ text: string }])[0].text);
  expect(short).toEqual({ type: 'chat', content: 'Tea at four' });
  expect(passage.content).toMatch(/^….*We drink tea and eat cake\..*…$/);
  expect(passage.content.length).toBeLessThan(1000);
  expect(requests).toMatchObject([
    { url: '/api/active-profile' },
    {
      url: '/api/memory-search?q=tea+%26+cake&max=3&profileId=ann',
      headers: {
        'x-kestrelbay-auth': 'secret-token',
        'x-kestrelbay-actor': 'llm-agent',
        'x-kestrelbay-agent-source': 'mcp-bridge',
      },
    },
  ]);
});
