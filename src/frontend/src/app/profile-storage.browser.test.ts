import { expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer();
const open = async () => {
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  await page.getByRole('button', { name: 'Settings', exact: true }).click();
  return page.getByRole('switch', { name: 'Typewriter effect' });
};

/** Each page has a storage of its own, as one of another port has. */
test('what the interface keeps follows the profile, whatever the browser has', async () => {
  const first = await open();
  await first.click();
  await vi.waitFor(async () => {
    const { values } = (await server.get('/interface-storage')).body;
    expect(values).toMatchObject({ typewriterEffectEnabled: 'false' });
  });
  expect(await (await open()).isChecked()).toBe(false);

  // The browser still has what was switched on while nobody heard of it.
  await first.page().route('**/api/interface-storage', (route) => {
    return route.request().method() === 'POST' ? route.abort() : route.continue();
  });
  await first.click();
  await first.page().waitForRequest('**/api/interface-storage');
  await first.page().reload();
  await first.page().getByRole('button', { name: 'Settings', exact: true }).click();
  expect(await first.isChecked()).toBe(true);
});
