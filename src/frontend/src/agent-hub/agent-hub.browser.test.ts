import { mkdir, mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { createProfileRegistry } from '#desktop/utils/system/profiles/profile-registry.js';

// Where Claude Code is installed.
const home = await mkdtemp(join(tmpdir(), 'agent-hub-'));
await mkdir(join(home, '.claude'));
vi.stubEnv('HOME', home);
vi.stubEnv('USERPROFILE', home);
afterAll(() => rm(home, { recursive: true }));

const server = await startTestServer();
const asAgent = (actor: string, path: string) =>
  server.request(path, { headers: { 'x-kestrelbay-actor': actor, 'x-kestrelbay-client-id': 'laptop' } });
await asAgent('external-ai', '/todos?q=harbour');
await asAgent('llm-agent', '/ideas');
await server.post('/decisions/log', {
  topic: 'Name of the boat',
  choice: 'Tern\nOr Gull',
  rationale: 'Short',
});
await server.post('/decisions/log', { topic: 'Winter berth', choice: 'Inner harbour', rationale: 'Shelter' });
await server.post('/journal/append', {
  title: 'A quiet evening',
  body: '# A Quiet Evening!\n\nWe spoke of *tides*.',
  model: 'opus',
});
for (let count = 1; count <= 11; count++) {
  await server.post('/collaboration-profile/observe', { observation: `Likes lists, said ${count} times` });
}
await server.post('/scratchpad/write', { key: 'plan', content: 'Paint the hull' });

const page = await openInterface({ shell: server.host.shell, url: server.url });
const asked: URL[] = [];
page.on('request', (request) => asked.push(new URL(request.url())));
const askedFor = (path: string) => asked.filter(({ pathname }) => pathname === `/api/${path}`);
const openTab = (name: string) => page.getByRole('tab', { name }).click();

async function openHub(): Promise<void> {
  await page.getByRole('button', { name: 'Tools', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Agent Hub' }).click();
}

await openHub();

test('agents’ records are read, searched and deleted', async () => {
  const decisions = page.getByRole('grid', { name: 'Decisions' });
  await decisions.getByText('Name of the boat').waitFor();
  // A question for another profile would show its records, or create some there.
  const profiles = askedFor('decisions/list').map(({ searchParams }) => searchParams.get('profileId'));
  expect(new Set(profiles)).toEqual(new Set(['tester']));
  // The newest is open without a click.
  await page.getByText('Shelter').waitFor();
  await page.getByRole('button', { name: 'Edit the rationale' }).click();
  await page.getByRole('textbox', { name: 'Rationale' }).fill('No swell');
  await page.keyboard.press('Enter');
  await page.getByRole('article').getByText('No swell').waitFor();
  const search = page.getByRole('searchbox', { name: 'Search decisions' });
  await search.fill('boat');
  await search.press('Enter');
  await decisions.getByText('Winter berth').waitFor({ state: 'detached' });
  await page.getByText('Or Gull').waitFor();
  await page.getByRole('article').getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('No decision matches “boat”').waitFor();
  await search.fill('');
  await page.getByRole('button', { name: 'Search', exact: true }).click();
  await decisions.getByText('Winter berth').waitFor();

  await openTab('Journal');
  await page.getByText('We spoke of').waitFor();
  await expect.poll(() => page.getByText('A Quiet Evening!').count()).toBe(0);

  await openTab('Collaboration');
  await page.getByText('said 2 times').waitFor();
  await expect.poll(() => page.getByText('said 1 times').count()).toBe(0);
  await page.getByRole('button', { name: 'Show all 11' }).click();
  await page.getByText('said 1 times').waitFor();
});

test('once the last page holds nothing any more, the one before is shown', async () => {
  for (let count = 1; count <= 50; count++) {
    await server.post('/decisions/log', { topic: `Buoy ${count}`, choice: 'Red', rationale: 'Port' });
  }
  await openTab('Journal');
  await openTab('Decisions');
  await page.getByRole('button', { name: 'Next page' }).click();
  const decisions = page.getByRole('grid', { name: 'Decisions' });
  await decisions.getByText('Winter berth').waitFor();
  await page.getByRole('article').getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await decisions.getByText('Buoy 50').waitFor();
});

test('what an agent has noted is taken out, and comes back', async () => {
  await openTab('Collaboration');
  const wrong = page.getByText('Likes lists, said 3 times');
  await page.getByRole('button', { name: 'Delete Likes lists, said 3 times' }).click();
  await wrong.waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Undo' }).click();
  await wrong.waitFor();

  await openTab('Scratchpad');
  await page.getByText('Paint the hull').waitFor();
  await page.getByRole('article').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('No scratchpad entries.').waitFor();
  await page.getByRole('button', { name: 'Undo' }).click();
  await page.getByText('Paint the hull').waitFor();
});

test('the log tells in words what programs did, and a failure to clear it is told', async () => {
  await openTab('Activity');
  const row = page.getByRole('list', { name: 'Activity' }).getByRole('button', { name: /your to-dos/ });
  await row.click();
  await page.getByText('{"q":"harbour"}').waitFor();
  await page.getByText('All time').click();
  await page.getByText('Internal (Claude Code)').click();
  await row.waitFor({ state: 'detached' });
  expect(askedFor('agent-activity/list').at(-1)!.search).toBe('?actor=llm-agent&limit=500');

  await page.route('**/api/agent-activity/clear', (route) => route.fulfill({ json: { success: false } }));
  await page.getByRole('button', { name: 'Clear log' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Clear log' }).click();
  await page.getByText(/^Clear failed/).waitFor();
  await page
    .locator('[data-toast]')
    .filter({ hasText: 'Clear failed' })
    .getByRole('button', { name: 'Dismiss' })
    .click();
});

test('an outside AI is offered a profile of its own until the user has said no', async () => {
  await page.getByText(/^Set up an AI partnership\?1 request from an external AI/).waitFor();
  await page.getByRole('button', { name: 'Dismiss' }).first().click();
  await page.getByText('Set up an AI partnership?').waitFor({ state: 'detached' });
  await expect
    .poll(async () => (await server.get('/partnerships/nudge-status')).body.reason)
    .toBe('dismissed');
});

test('a client is connected by hand with what fits its file', async () => {
  await page.getByRole('button', { name: 'Connect an AI Client' }).click();
  const dialog = page.getByRole('dialog');
  const whole = dialog.getByRole('radio', { name: 'Full file (empty config)' });
  await whole.waitFor();
  asked.length = 0;
  await dialog.getByText('Claude Code', { exact: true }).click();
  await dialog.getByText('Easy install · recommended').waitFor();
  await dialog.getByText('"KESTRELBAY_MCP_CLIENT_ID": "claude-code-laptop"').first().waitFor();
  await dialog.getByText('Let it work on the canvas, too').waitFor();
  await expect.poll(() => whole.count()).toBe(0);
  await dialog.getByRole('button', { name: 'Connect now' }).click();
  await dialog.getByRole('button', { name: 'Connect again' }).waitFor();
  const { mcpServers } = JSON.parse(await readFile(join(home, '.claude.json'), 'utf8'));
  expect(mcpServers.kestrelbay.args[0]).toMatch(/mcp-bridge\/index\.js$/);
  await dialog.getByText('Claude Desktop', { exact: true }).click();
  await whole.waitFor();
  await expect.poll(() => whole.isChecked()).toBe(false);
  await dialog.getByLabel('Client name').fill('');
  await dialog.getByText('"KESTRELBAY_MCP_CLIENT_ID": "my-client"').waitFor();
  await dialog.getByRole('button', { name: 'Done' }).click();
  await dialog.waitFor({ state: 'detached' });
});

test('the journal holds what a partner has written in a profile of its own', async () => {
  const profilesRoot = join(server.host.dataRoot, 'users');
  createProfileRegistry({ profilesRoot }).create({ id: 'claude-code', name: 'Claude' });
  const partnership = { human: 'tester', agent: 'claude-code' };
  await server.post('/partnerships', { action: 'add', partnership });
  const entry = { title: 'A rough night', body: 'The anchor held.', model: 'opus' };
  await server.post('/journal/append', { ...entry, profileId: partnership.agent });
  await page.reload();
  await openHub();
  await openTab('Journal');
  await page.getByRole('row', { name: 'A quiet evening' }).waitFor();
  await page.getByRole('row', { name: 'A rough night' }).click();
  await page.getByText('The anchor held.').waitFor();
});
