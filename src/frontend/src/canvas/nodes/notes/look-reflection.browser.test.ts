import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, test } from 'vitest';
import { startTestServer } from '../../../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../../../desktop/testing/browser.js';
import { startFakeProvider } from '../../../../../../desktop/testing/fake-provider.js';

const provider = await startFakeProvider();
Object.assign(process.env, provider.env);
afterAll(() => provider.stop());
const server = await startTestServer({ settings: { anthropicApiKey: 'a' } });
const page = await openInterface({ shell: server.host.shell, url: server.url });
test('e2e', { timeout: 300_000 }, async () => {
  page.setDefaultTimeout(20000);
  page.on('console', (m) => m.type() === 'error' && console.log(m.text().slice(0, 300)));
  const shot = (n: string) => page.screenshot({ path: `/tmp/21-nodes/${n}.png` });
  try {
    await page.getByRole('button', { name: /Flows|Canvas/ }).first().click();
    provider.reply('Go north, along the old road.');
    const box = page.getByPlaceholder(/^Type your message/).last();
    await box.fill('Which way?');
    await box.press('Enter');
    await page.locator('.react-flow__node').filter({ hasText: 'along the old road' }).waitFor();
    await page.waitForTimeout(1500);
    await page.getByRole('tab', { name: 'Creative' }).click();
    await page.getByRole('button', { name: '+ Reflection' }).click();
    await page.waitForTimeout(1500);
    await page.getByRole('button', { name: /fit/i }).first().click();
    await page.waitForTimeout(1500);
    await shot('e1');
    const from = page.locator('.react-flow__node-claudeResponse .react-flow__handle.source').last();
    const to = page.locator('.react-flow__node-sideQuest .react-flow__handle.target');
    const a = (await from.boundingBox())!, b = (await to.boundingBox())!;
    await page.mouse.move(a.x + a.width / 2, a.y + a.height / 2);
    await page.mouse.down();
    await page.mouse.move(b.x + 30, b.y - 20, { steps: 10 });
    await page.mouse.move(b.x + b.width / 2, b.y + b.height / 2, { steps: 10 });
    await page.mouse.up();
    await page.getByText(/tokens upstream/).waitFor();
    provider.reply('The old road came up before the *question* did.');
    await page.getByRole('button', { name: 'Explore' }).click();
    await page.getByText('The old road came up').waitFor();
    await page.waitForTimeout(1000);
    const last = provider.requests.at(-1)!;
    console.log(JSON.stringify(last.body).slice(0, 6000));
    console.log(JSON.stringify(await (await server.get('/lumora/identity/stats' as never))).slice(0, 600));
  } finally {
    await shot('e2');
  }
});
void readFile; void join;
