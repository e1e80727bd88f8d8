import { afterAll, test } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../desktop/testing/browser.js';
import { startFakeProvider } from '../../../../desktop/testing/fake-provider.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
Object.assign(process.env, provider.env);
const server = await startTestServer();
await server.post('/projects/create', { projectName: 'Alpine trip' });
const page = await openInterface({ shell: server.host.shell, url: server.url });
test('real', { timeout: 120_000 }, async () => {
  page.setDefaultTimeout(30_000);
  page.on('pageerror', (e) => console.log('PAGEERROR', String(e)));
  try {
    await page.getByRole('button', { name: 'Flows', exact: true }).click();
    await page.getByRole('button', { name: 'Classic', exact: true }).click();
    await page.locator('textarea:focus').waitFor();
    await page.screenshot({ path: '/tmp/chat-view/real1.png' });
    await page.keyboard.type('Where shall we go in spring?');
    await page.keyboard.press('Enter');
    await page.getByLabel('Copy answer').waitFor();
    await page.keyboard.type('And by which train?');
    await page.keyboard.press('Enter');
    await page.getByText('And by which train?').nth(0).waitFor();
    await page.waitForTimeout(4000);
  } finally {
    await page.screenshot({ path: '/tmp/chat-view/real2.png' });
  }
  await page.getByRole('button', { name: 'Canvas', exact: true }).click();
  await page.waitForTimeout(2500);
  await page.screenshot({ path: '/tmp/chat-view/real3.png' });
  const { body } = await server.get('/graph/alpine-trip');
  console.log(body.graph.nodes.map((n: any) => [n.type, n.position.x, n.position.y, n.data.interactionState ?? n.data.streamStatus, n.data.label].join(' ')));
});
