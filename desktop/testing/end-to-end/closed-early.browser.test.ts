import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { openPage } from '../browser.js';
import { startFakeProvider } from '../fake-provider.js';
import { type BuiltApplication, moveInto, startBuiltApplication } from './built-application.js';

const folder = await mkdtemp(join(tmpdir(), 'closed-'));
const home = await moveInto(folder);
const provider = await startFakeProvider();
await mkdir(join(home.dataRoot, 'users', 'alice'), { recursive: true });
const settings = {
  ...{ activeProfileId: 'alice', setupCompleted: true, configurationComplete: true },
  ...{ lumoraChatOpenOnStartup: false, autoProcessOnStartup: false, anthropicApiKey: 'sk-ant-test' },
};
await writeFile(join(home.userDataDir, 'settings.json'), JSON.stringify(settings));
let application: BuiltApplication | undefined;
afterAll(async () => {
  await application?.pullThePlug();
  await provider.stop();
  await rm(folder, { recursive: true, maxRetries: 3 });
});

/** Of a minute, at fifty words a second. */
const STORY = Array.from({ length: 3000 }, (_, index) => `word${index} `).join('');

async function open(screen: RegExp): Promise<Page> {
  await application?.pullThePlug();
  application = startBuiltApplication(home, provider.env);
  const page = await openPage();
  await page.goto(await application.findWindow());
  await page.getByRole('button', { name: 'Content', exact: true }).click();
  await page.getByRole('menuitem', { name: screen }).click();
  return page;
}

test.each([
  {
    text: 'draft',
    screen: /Writing/,
    feature: 'content-writing-draft',
    async begin(page: Page) {
      await page.getByRole('button', { name: 'New blog post', exact: true }).click();
      await page.getByRole('textbox', { name: 'Title' }).fill('Lighthouses');
      await page.getByRole('button', { name: 'Draft', exact: true }).click();
    },
    find: (page: Page) => page.getByText('Lighthouses').first().click(),
  },
  {
    text: 'bio',
    screen: /Bio/,
    feature: 'bio-generate',
    async begin(page: Page) {
      await page.getByRole('button', { name: 'New bio', exact: true }).click();
      await page.getByRole('button', { name: 'Generate' }).click();
    },
    find: (page: Page) => page.getByRole('button', { name: 'About Page', exact: true }).click(),
  },
])(
  'a $text that a power cut ends keeps its beginning, and no window waits for the rest',
  async ({ screen, feature, begin, find }) => {
    const old = await open(screen);
    provider.reply(`# Lighthouses\n\n${STORY}`, { pauseMs: 20 });
    await begin(old);
    await old.getByText('word199 ').waitFor();
    await application!.pullThePlug();
    await old
      .getByText(/closed before this was finished/)
      .first()
      .waitFor();
    expect(await old.getByText('word199 ').isVisible()).toBe(true);

    // Nobody looks at it before the next start.
    await open(screen);
    const page = await open(screen);
    await find(page);
    const draft = page.getByRole('textbox', { name: 'Draft' });
    await draft.getByText('word49 ').waitFor();
    await page.getByText(/closed before this was finished. Its beginning is kept/).waitFor();
    await expect.poll(() => draft.innerText()).not.toContain('word2999');

    // The provider has counted these words, too.
    const api = await application!.connect();
    const { entries } = await (await api('/usage/list')).json();
    expect(entries[0]).toMatchObject({ provider: 'anthropic', isByHand: true, feature });
    expect(entries[0].usage.outputTokens).toBeGreaterThan(100);
  },
);
