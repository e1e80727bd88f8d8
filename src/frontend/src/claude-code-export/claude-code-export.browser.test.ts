import { appendFile, mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openPage } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';
import { servePage } from '#desktop/testing/serve-page.js';
import { writeIndexAtomic } from '#desktop/utils/knowledge/keystones/keystone-index.js';

const home = await mkdtemp(join(tmpdir(), 'home-'));
afterAll(() => rm(home, { recursive: true }));
vi.stubEnv('HOME', home);
vi.stubEnv('USERPROFILE', home);
const provider = await startFakeProvider();
afterAll(() => provider.stop());
Object.assign(process.env, provider.env);

const address = await servePage('src/frontend/src/app/testing/view-page.tsx');
const server = await startTestServer({
  settings: { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-4-6' },
});
const approve = (...texts: string[]) =>
  writeIndexAtomic(join(server.profileDir, 'memories'), {
    approved: texts.map((content) => ({ id: content, content, category: 'identity' })),
  });

test('edits of the text outlast the registration, and give way to a filter only when the user says so', async () => {
  await approve('Debts', 'Tea');
  await server.post('/export/claude-code/bundle', { content: 'x', targetPath: home });
  await approve('Debts');
  const page = await openPage();
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const text = page.getByRole('textbox');
  let register = () => {};
  const isTyped = new Promise<void>((resolve) => {
    register = resolve;
  });
  await page.route('**/api/**', async (route) => {
    const request = route.request();
    const { pathname } = new URL(request.url());
    if (pathname.endsWith('/install-mcp')) await isTyped;
    const { status, body } = await (request.method() === 'GET'
      ? server.get(pathname)
      : server.post(pathname, request.postDataJSON()));
    await route.fulfill({ status, json: body });
  });
  await page.goto(`${address}?view=exportClaudeCode`);
  await page
    .getByText('Last exported today. 1 fewer keystone. Re-export to bring Claude Code back in sync.')
    .waitFor();

  const reloaded = page.waitForResponse('**/preview');
  await button('Install MCP entry').click();
  await text.fill('My own words');
  register();
  await page.getByText(`kestrelbay-external registered in ${join(home, '.claude.json')}.`).waitFor();
  await (await reloaded).finished();
  await button('Refresh preview').and(page.locator(':enabled')).waitFor();
  await expect.poll(() => text.inputValue()).toBe('My own words');
  expect(await readFile(join(home, '.claude.json'), 'utf8')).toContain('kestrelbay-external');

  await button('Privacy filters').click();
  await expect.poll(() => button('Filters applied').isDisabled()).toBe(true);
  await page.getByLabel('Financial detail').check();
  // Until then, the text holds what the filter leaves out.
  await expect.poll(() => button('Save bundle to…').isDisabled()).toBe(true);
  await button('Apply privacy filters').click();
  await button('Cancel').click();
  await expect.poll(() => text.inputValue()).toBe('My own words');

  provider.fail(529);
  await button('Apply privacy filters').click();
  await button('Replace').click();
  await page.getByText("Couldn't load preview: The keystones could not be filtered").waitFor();
  await expect.poll(() => text.inputValue()).toBe('My own words');
  provider.reply('[{"id": "Debts", "tags": ["financial-detail"]}]');
  await button('Apply privacy filters').click();
  await button('Replace').click();
  await page.getByText('1 keystone filtered').waitFor();
  await expect.poll(() => text.inputValue()).not.toContain('Debts');

  await button('Save bundle to…').click();
  await page.getByText('Folder picker is only available in the desktop app.').waitFor();

  // The next visit begins as this one has ended, with all that is to be left out.
  await text.fill(`${await text.inputValue()}\nMy own line`);
  await page.reload();
  await page.getByText('1 keystone filtered').waitFor();
  await expect.poll(() => text.inputValue()).not.toContain('Debts');
  // A new block costs no line below it, and so nobody is asked.
  await button('Refresh preview').click();
  await button('Refresh preview').and(page.locator(':enabled')).waitFor();
  await expect.poll(() => text.inputValue()).toMatch(/END AUTO-GENERATED -->\n+My own line$/);

  await page.evaluate((folder) => {
    Object.assign(window, { kestrelbay: { selectDirectory: async () => folder } });
  }, home);
  await button('Save bundle to…').click();
  await page.getByText("Last export was today. Claude Code doesn't have it yet").waitFor();
  const bundle = (await readdir(home)).find((name) => name.startsWith('kestrelbay-export-'))!;
  await appendFile(join(home, bundle, 'claude/CLAUDE.md'), '\nBy hand');
  await page.reload();
  await page.getByText('1 keystone filtered').waitFor();
  await expect.poll(() => text.inputValue()).toMatch(/END AUTO-GENERATED -->\n+My own line\nBy hand$/);
});
