/*
 * Tests the sync screen in a browser against a real sync server, with a simulated phone on the
 * other side. Server and page are shared by all tests, so they depend on their order: the first
 * ends with Wi-Fi sync turned off, which the second needs in order to find "Turn on". The locators
 * below are looked up anew at each use, so they still work after the page is reloaded.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { pairPhone, startSyncServer } from '#desktop/routes/sync/test-phone.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startSyncServer();
const page = await openInterface({ shell: server.host.shell, url: server.url });
await openMobileSync();

const wifi = page.getByRole('region', { name: 'Wi-Fi sync' });
const devices = page.getByRole('list', { name: 'Paired devices' });
const pairing = page.getByRole('region', { name: 'Pair a phone' });
const showCode = page.getByRole('button', { name: 'Show pairing code' });
/**
 * Reads a value by its label, as a person would who types it into the phone. `exact` keeps a label
 * from also matching longer ones that contain it.
 */
const shownAs = (label: string) => pairing.getByLabel(label, { exact: true }).innerText();

test('a phone is paired with what the screen shows, and unpaired', async () => {
  await page.getByText('No devices paired yet.').waitFor();
  // Wi-Fi sync is still off, and a code would be of no use.
  await expect.poll(() => showCode.isDisabled()).toBe(true);
  await wifi.getByRole('button', { name: 'Turn on' }).click();
  await wifi.getByText('Listening on port').waitFor();

  await showCode.click();
  await pairing.getByRole('img', { name: 'Pairing QR code' }).waitFor();
  const firstCode = await shownAs('Pairing code');
  await showCode.click();
  // Asking again brings a new code. The phone below must be paired with what is shown after this
  // change, so the test waits for it before it reads the fields.
  await expect.poll(() => shownAs('Pairing code')).not.toBe(firstCode);
  const phone = await pairPhone({
    port: Number(await shownAs('Port')),
    code: await shownAs('Pairing code'),
    syncKey: await shownAs('Sync key'),
    profileId: 'tester',
  });
  await devices.getByText('Pocket').waitFor();

  const unpair = devices.getByRole('button', { name: 'Unpair' });
  // Who hears the screen learns which phone it is about.
  const described = (await unpair.getAttribute('aria-describedby')) ?? '';
  expect(await page.locator(`[id="${described}"]`).textContent()).toBe('Pocket');
  await unpair.click();
  await devices.getByText('Pocket').waitFor({ state: 'detached' });
  // Unpairing must hold on the server too: the phone still has its credentials, but they are
  // refused.
  expect((await phone.request('/sync/manifest')).status).toBe(401);

  await wifi.getByRole('button', { name: 'Turn off' }).click();
  // Turning Wi-Fi off also hides the code that was on show, with its sync key.
  await pairing.getByText('Turn on Wi-Fi sync first.').waitFor();
  await expect.poll(() => pairing.getByText('Sync key').count()).toBe(0);
});

test('a port that another program keeps is told, and another one serves', async () => {
  const { mobileSyncPort } = server.host.settings.getSettings();
  const other = createServer();
  // Takes the port on all interfaces and waits until it is really held. If "Turn on" came earlier,
  // the sync server could get the port first.
  await new Promise<void>((resolve) => other.listen(mobileSyncPort, '0.0.0.0', resolve));
  await wifi.getByRole('button', { name: 'Turn on' }).click();
  await wifi.getByRole('alert').getByText(`Another program uses port ${mobileSyncPort}`).waitFor();
  await wifi.getByRole('button', { name: 'Use another port' }).click();
  await wifi.getByText('Listening on port').waitFor();
  await wifi.getByRole('alert').waitFor({ state: 'detached' });
  // Frees the port only after the sync has moved to another one, so the success cannot come from
  // the old port.
  other.close();
});

test('when both copies of the state are damaged, phones begin anew', async () => {
  const path = join(server.profileDir, 'sync', 'state.json');
  // Cut-off JSON in both files, so that neither the state nor its backup can be parsed. With the
  // `.bak` left whole, there would still be a copy to read.
  await Promise.all([path, `${path}.bak`].map((name) => writeFile(name, '{"version":')));
  await page.reload();
  await openMobileSync();
  await page.getByRole('alert').getByText('No phone can sync').waitFor();
  await page.getByRole('button', { name: 'Begin anew' }).click();
  await page.getByText('No phone can sync').waitFor({ state: 'detached' });
  // Beginning anew writes a readable state file again, with an epoch above 1.
  expect(JSON.parse(await readFile(path, 'utf8')).epoch).toBeGreaterThan(1);
});

async function openMobileSync(): Promise<void> {
  await page.getByRole('button', { name: 'Tools', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Mobile Sync' }).click();
}
