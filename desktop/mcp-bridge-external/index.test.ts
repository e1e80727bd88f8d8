import { mkdir, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { afterAll, expect, test } from 'vitest';
import { EMBEDDING_MODEL } from '#store/embeddings/embedding-model.js';
import { tinyModelFiles } from '#store/embeddings/tiny-model.js';
import { MemoryManager } from '#store/memory-manager.js';
import { startTestServer } from '../server/test-server.js';
import { createProfileRegistry } from '../utils/system/profiles/profile-registry.js';

const api = await startTestServer();

/** Starts the bridge as an outside program would: from the configuration that its user has pasted. */
const { fullFileSnippet } = (await api.get('/external-mcp/config?client=cursor&name=Zoë’s%20laptop')).body;
const entryPoint = JSON.parse(fullFileSnippet).mcpServers['kestrelbay-external'];
const outsider = new Client({ name: 'outsider', version: '1.0.0' });
await outsider.connect(new StdioClientTransport(entryPoint));
afterAll(() => outsider.close());

async function call(name: string, args: object = {}) {
  const { content, isError } = await outsider.callTool({
    name: `kestrelbay_${name}`,
    arguments: { ...args },
  });
  const [{ text }] = content as [{ text: string }];
  return isError ? `Error: ${text}` : text;
}

test('the tools are those that the instructions promise', async () => {
  const { instructions } = (await api.get('/external-mcp/config?client=other')).body;
  const { tools } = await outsider.listTools();
  expect(tools.map(({ name }) => name).sort()).toEqual(instructions.match(/kestrelbay_\w+/g).sort());
  expect(tools.filter(({ annotations }) => !annotations?.readOnlyHint)).toMatchObject([
    { name: 'kestrelbay_write_journal_entry' },
  ]);
});

test('an outside AI learns who the user is and what is known', async () => {
  const rule = { content: 'Never deploy on a Friday', category: 'rule' };
  const { added } = (await api.post('/keystone2/propose', rule)).body;
  await api.post('/keystone2/approve', { id: added.id });
  await api.post('/timeline/events', {
    content: 'Moved to Oslo',
    eventDate: '2024-05',
    eventPrecision: 'month',
  });
  const decision = '---\ntopic: storage\n---\n\n## Choice\nSQLite\n\n## Rationale\nOne file to copy';
  const page = { profileId: 'tester', domain: 'Decisions', title: 'Storage', content: decision };
  const { id: pageId } = (await api.post('/notebook/pages', page)).body;

  expect(await call('get_wayfold')).toContain('- [rule] Never deploy on a Friday');
  expect(await call('knowledge_search', { query: 'May I deploy today?' })).toContain('- [rule] Never deploy');
  expect(await call('knowledge_search', { query: 'Why did we choose SQLite?' })).toMatch(
    /storage: SQLite\. Why: One file to copy \(pageId \w+\)/,
  );
  expect(await call('get_timeline', { from: '2024' })).toBe('- 2024-05: Moved to Oslo');
  expect(await call('get_timeline', { from: 'yesterday' })).toContain('Give it such as 2024');
  expect(await call('list_notebook_pages', { query: 'stor' })).toContain(`pageId ${pageId}`);
  expect(await call('read_notebook_page', { pageId })).toContain('One file to copy');
  expect(await call('read_notebook_page', { pageId: 'gone' })).toContain('Page not found');
  expect(JSON.parse(await call('memory_stats')).by_type).toEqual({ timeline_event: 1 });
});

test('a long document comes in parts that clients can take', async () => {
  const content = `${'🌊 '.repeat(25_000)}The end.`;
  await api.post('/ingest-document', { sourceName: 'Tides.txt', content, contentNature: 'reference' });
  expect(await call('list_documents')).toContain('- Tides.txt (');
  for (const part of [1, 2, 3]) {
    const text = await call('read_document', { name: 'Tides.txt', part });
    expect(text).toMatch(part < 3 ? /^\[Part . of 3\]/ : /The end\.$/);
    // Half a character.
    expect(text).not.toMatch(/\p{Cs}/u);
  }
  expect(await call('read_document', { name: 'Gone.txt' })).toBe('Error: There is no document "Gone.txt"');
});

test('an entry of the journal names its writer, is found again, and every request is on record', async () => {
  const entry = { title: 'A calm day', content: 'We spoke of boats.', model: 'some-model' };
  const { pageId, clientId } = JSON.parse(await call('write_journal_entry', entry));
  expect(clientId).toBe('Zoë?s laptop');
  expect(await call('read_notebook_page', { pageId })).toMatch(
    /We spoke of boats\.\n\n---\n.*\n\*Author model: some-model\*\n\*Client ID: Zoë\?s laptop\*\n/,
  );
  const { body } = await api.get('/agent-activity/list?actor=external-ai&limit=500');
  expect(body.entries).toContainEqual(
    expect.objectContaining({ method: 'POST', path: '/api/external-journal/append', clientId }),
  );
  expect((await api.post('/external-journal/append', entry)).status).toBe(403);
});

test("a partner's entries lie in the partner's own notebook, where they can be read as well", async () => {
  const profilesRoot = join(api.host.dataRoot, 'users');
  await createProfileRegistry({ profilesRoot }).create({ id: 'claude-code', name: 'Claude' });
  const partnership = { human: 'tester', agent: 'claude-code' };
  await api.post('/partnerships', { action: 'add', partnership });
  const entry = { title: 'A stormy day', content: 'We reefed the sails.', model: 'some-model' };
  expect(JSON.parse(await call('write_journal_entry', entry)).profileId).toBe('claude-code');
  expect(await call('list_notebook_pages', { domain: 'Journal' })).toContain('Journal: A stormy day');

  // The same partner, at work on the user's files.
  const insider = new Client({ name: 'insider', version: '1.0.0' });
  const bridge = join(import.meta.dirname, '../mcp-bridge/index.js');
  await insider.connect(new StdioClientTransport({ ...entryPoint, args: [bridge] }));
  const inside = { title: 'A calm night', body: 'We lay at anchor.', model: 'some-model' };
  await insider.callTool({ name: 'kestrelbay_write_journal', arguments: inside });
  const ask = async (name: string, args: object) => {
    const { content } = await insider.callTool({ name, arguments: { ...args } });
    return (content as [{ text: string }])[0].text;
  };
  const question = { query: 'Which file do we copy for storage?' };
  const { results } = JSON.parse(await ask('search-memories', question));
  const { pageId } = results.find(({ type }: { type: string }) => type === 'notebook_page');
  expect(await ask('kestrelbay_read_notebook_page', { pageId })).toContain('One file to copy');
  // Another assistant may have left there what is still to do.
  const note = { key: 'next', content: 'Oil the hinge' };
  const { updatedAt } = JSON.parse(await ask('kestrelbay_write_scratchpad', note));
  expect(await ask('kestrelbay_write_scratchpad', { ...note, content: 'Done' })).toContain('Read it');
  await ask('kestrelbay_replace_scratchpad', { ...note, content: 'Done', ifUpdatedAt: updatedAt });
  expect(await ask('kestrelbay_session_brief', {})).toContain('- next: Done *(scratchpad)*');
  await insider.close();
  const { entries } = (await api.get('/journal/list?profileId=claude-code')).body;
  expect(entries.map(({ title }: { title: string }) => title)).toEqual(['A calm night', 'A stormy day']);

  await rm(join(profilesRoot, 'claude-code'), { recursive: true });
  expect(await call('list_notebook_pages', { query: 'storage' })).toContain('Decisions: Storage');
});

test('an outside AI hears nothing that has to do with something else', async () => {
  for (const [name, content] of Object.entries(tinyModelFiles)) {
    const path = join(api.profileDir, 'cache', 'transformers', EMBEDDING_MODEL, name);
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, content);
  }
  const memory = new MemoryManager({
    baseMemoryPath: join(api.profileDir, 'memories'),
    skipMigrations: true,
  });
  for (const content of ['garden garden garden garden', 'tea tea tea tea tea garden']) {
    await memory.indexMemoryNow((await memory.addMemory({ type: 'conversation', content }))!);
  }
  for (const content of ['I love my garden', 'I owe a friend tea tea tea tea']) {
    const { added } = (await api.post('/keystone2/propose', { content, category: 'identity' })).body;
    await api.post('/keystone2/approve', { id: added.id });
    await memory.indexMemoryNow((await memory.addMemory({ type: 'keystone', content }))!);
  }
  for (const tool of ['memory_search', 'knowledge_search']) {
    const told = await call(tool, { query: 'gardens' });
    expect(told, tool).toContain('garden');
    expect(told, tool).not.toContain('tea');
  }
});
