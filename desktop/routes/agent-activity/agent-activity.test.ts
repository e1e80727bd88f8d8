/*
 * Checks the setup texts for outside assistants, the partnership offer and the activity list,
 * mostly through one running test server. The server and its log are shared, so the order of the
 * tests matters: the offer test expects its own first visit to be the only entry. `visit` makes a
 * request that names its client in headers, and the tests then read what was recorded of it.
 */
import { existsSync } from 'node:fs';
import { expect, test } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { findConfigFile } from '../../utils/agents/assistant-configs/client-files.js';

const api = await startTestServer();
const visit = (clientId: string, source = 'external-mcp') =>
  api.request('/todos', {
    headers: {
      'x-kestrelbay-actor': 'external-ai',
      'x-kestrelbay-client-id': clientId,
      'x-kestrelbay-agent-source': source,
    },
  });
const readConfig = async (query: string) => (await api.get(`/external-mcp/config?${query}`)).body;

// The first row shows that upper case is accepted and that a blank name falls back to the default
// key. The last is a name that every plain object inherits, so a careless lookup would find
// something for it; it must count as an unknown client.
test.each([
  ['client=CLAUDE-DESKTOP&name=%20', 'claude-desktop', 'kestrelbay', true],
  ['client=claude-code', 'claude-code', 'kestrelbay-external', false],
  ['client=cursor', 'cursor', 'kestrelbay-external', true],
  ['client=constructor', 'constructor', 'kestrelbay-external', true],
])('%s gets what its user can paste', async (query, client, serverKey, allowFullFile) => {
  const config = await readConfig(query);
  expect(config).toMatchObject({ client, clientId: 'my-client', allowFullFile });
  // An install hint is given exactly when the full file is not offered, here for `claude-code`.
  expect(config.aiInstallHint !== '').toBe(!allowFullFile);
  const entry = JSON.parse(config.fullFileSnippet).mcpServers[serverKey];
  expect(entry).toMatchObject({ args: [config.bridgePath], env: { KESTRELBAY_MCP_CLIENT_ID: 'my-client' } });
  expect(existsSync(config.bridgePath)).toBe(true);
  // The entry snippet is a bare member for pasting into an existing file, so it needs braces to
  // parse. It must say the same as the full file.
  expect(JSON.parse(`{${config.entrySnippet}}`)).toEqual({ [serverKey]: entry });
  if (client !== 'constructor') expect(config.instructions).toContain(config.absoluteConfigPath);
});

/**
 * Platform and environment are passed in, so both systems' paths can be checked on any machine.
 */
const WINDOWS = { platform: 'win32', env: { USERPROFILE: 'C:\\Users\\ann' } } as const;
const MAC = { platform: 'darwin', env: { HOME: '/Users/ann' } } as const;
test.each([
  [
    'claude-desktop',
    WINDOWS,
    'C:\\Users\\ann\\AppData\\Roaming\\Claude\\claude_desktop_config.json',
    '%APPDATA%\\Claude\\claude_desktop_config.json',
  ],
  [
    'claude-desktop',
    MAC,
    '/Users/ann/Library/Application Support/Claude/claude_desktop_config.json',
    '~/Library/Application Support/Claude/claude_desktop_config.json',
  ],
  ['cursor', WINDOWS, 'C:\\Users\\ann\\.cursor\\mcp.json', '%USERPROFILE%\\.cursor\\mcp.json'],
  ['claude-code', MAC, '/Users/ann/.claude.json', '~/.claude.json'],
] as const)('%s keeps its configuration at %j', (client, machine, absoluteConfigPath, shorthandPath) => {
  expect(findConfigFile(client, machine)).toEqual({ absoluteConfigPath, shorthandPath });
});

test('a partnership is offered to an outside AI that comes, until the user has said no', async () => {
  const readNudge = async () => (await api.get('/partnerships/nudge-status')).body;
  // The application itself, which passes a question on to several models.
  await visit('assistant', 'async-query');
  // Polled, since the entry may arrive after the request has been answered. Waiting for it proves
  // that the visit was recorded and still causes no offer.
  await expect.poll(async () => (await api.get('/agent-activity/list')).body.entries.length).toBe(1);
  expect(await readNudge()).toEqual({ shouldNudge: false, reason: 'no-recent-external-ai' });
  // Three visits from two clients: each identifier is listed once, while the count is 3 and leaves
  // out the earlier visit by `assistant`.
  for (const clientId of ['laptop', 'phone', 'laptop']) await visit(clientId);
  await expect.poll(readNudge).toEqual({
    shouldNudge: true,
    reason: 'external-ai-without-partnership',
    activeProfile: 'tester',
    recentClientIds: ['laptop', 'phone'],
    recentActivityCount: 3,
  });

  // `tester` is the active profile and stands on the agent's side, so the partner reported is the
  // human, `ann`. The cast lets an incomplete record through the type check.
  await api.host.settings.saveSettings({
    partnerships: [{ id: 'p', human: 'ann', agent: 'tester' }] as never,
  });
  expect(await readNudge()).toEqual({ shouldNudge: false, reason: 'partnership-exists', partnerId: 'ann' });
  // The partnership is still stored, so the next answer shows that a dismissal is looked at first.
  await api.post('/partnerships/nudge-dismiss');
  expect(await readNudge()).toEqual({ shouldNudge: false, reason: 'dismissed' });
});

test('the user sees who came, and can clear the list', async () => {
  await visit('tablet');
  const list = async (query: string) => (await api.get(`/agent-activity/list?${query}`)).body;
  await expect
    .poll(async () => (await list('clientId=tablet')).entries)
    .toMatchObject([{ actor: 'external-ai', method: 'GET', path: '/api/todos', statusCode: 200 }]);
  // No entry has this actor, and a limit that is no number does not make the request fail.
  expect((await list('actor=llm-agent&limit=none')).entries).toEqual([]);
  expect((await list('')).summary.byClientLast24h.tablet).toBe(1);
  expect((await api.post('/agent-activity/clear')).body).toEqual({ success: true });
  // Clearing a list that is already empty succeeds as well.
  expect((await api.post('/agent-activity/clear')).body).toEqual({ success: true });
  expect((await list('')).entries).toEqual([]);
});
