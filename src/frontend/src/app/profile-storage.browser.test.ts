/*
 * Checks that interface settings and unsent texts belong to a profile and travel through the
 * server, rather than staying with one browser. The tests act on a page, reload it or open a fresh
 * one, and compare what the switches, the page's localStorage and the server hold. They share one
 * server, so values sent by one test are still there for the next.
 */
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
  // The second page starts with an empty storage, so the switched-off state can only have come
  // from the server.
  expect(await (await open()).isChecked()).toBe(false);

  // The browser still has what was switched on while nobody heard of it.
  await first.page().route('**/api/interface-storage', (route) => {
    // Only sending fails. Reading still works, so after the reload the page has the server's
    // values to weigh against its own, and the key it noted as unsent makes its own win.
    return route.request().method() === 'POST' ? route.abort() : route.continue();
  });
  // The wait begins together with the click, because a request that goes out at once could
  // otherwise be missed.
  await Promise.all([first.page().waitForRequest('**/api/interface-storage'), first.click()]);
  await first.page().reload();
  await first.page().getByRole('button', { name: 'Settings', exact: true }).click();
  await expect.poll(() => first.isChecked()).toBe(true);
});

test('"Classic" is still chosen after a reload', async () => {
  await server.post('/projects/create', { projectName: 'Trip' });
  const page = (await open()).page();
  const openFlows = async () => {
    await page.getByRole('button', { name: 'Workspace', exact: true }).click();
    await page.getByRole('menuitem', { name: 'Flows' }).click();
  };
  await openFlows();
  const classic = page.getByRole('button', { name: 'Classic', exact: true });
  await classic.click();
  await page.reload();
  await openFlows();
  await expect.poll(() => classic.getAttribute('aria-pressed')).toBe('true');
});

test('what all profiles had under one name stays with the one that was open last', async () => {
  const page = (await open()).page();
  // 'ben' was open last and gets what names no owner, while the draft names 'ana' itself.
  // 'vesk-graph-lost' has an unsaved mark beside it and is moved; 'vesk-graph-saved' has none,
  // counts as being on the server and is dropped.
  const old = {
    'kestrelbay-active-profile-id': 'ben',
    typewriterEffectEnabled: 'false',
    'vesk-graph-lost': 'unsaved',
    'vesk-unsaved-graph-lost': '1',
    'vesk-graph-saved': 'on the server',
    'kestrelbay-draft:ana/trip/n1': 'Hers',
  };
  await page.evaluate(`Object.assign(localStorage, ${JSON.stringify(old)})`);
  await page.reload();
  await page.getByRole('button', { name: 'Settings', exact: true }).click();
  await expect.poll(() => page.getByRole('switch', { name: 'Typewriter effect' }).isChecked()).toBe(true);
  const stored: Record<string, string> = await page.evaluate('({ ...localStorage })');
  // Leaves out what the open profile, 'tester', and the shared names have stored, so that the rest
  // can be compared exactly.
  const ofOthers = Object.entries(stored).filter(([key]) => !/^profile:tester|^kestrelbay-/.test(key));
  expect(Object.fromEntries(ofOthers)).toEqual({
    'profile:ben/typewriterEffectEnabled': 'false',
    'profile:ben/vesk-graph-lost': 'unsaved',
    'profile:ben/vesk-unsaved-graph-lost': '1',
    'profile:ana/kestrelbay-draft:ana/trip/n1': 'Hers',
  });
});

test('what was typed but not sent is there in a profile that was made from another one', async () => {
  // n1 exists only under the earlier id and is taken over. n2 exists under both, and the text
  // under the open profile's own id, 'Newer', wins.
  const values = {
    'kestrelbay-draft:earlier/trip/n1': 'Typed before the backup',
    'kestrelbay-draft:earlier/trip/n2': 'Older',
    'kestrelbay-draft:tester/trip/n2': 'Newer',
    'kestrelbay:notebook-page:earlier': 'page-1',
  };
  await server.post('/interface-storage', { values });
  await open();
  // Renamed keys reach the server from a timer, so it is asked until they have arrived and the old
  // names are gone.
  await vi.waitFor(async () => {
    const kept = Object.entries((await server.get('/interface-storage')).body.values);
    expect(Object.fromEntries(kept.filter(([key]) => /draft|page/.test(key)))).toEqual({
      'kestrelbay-draft:/trip/n1': 'Typed before the backup',
      'kestrelbay-draft:/trip/n2': 'Newer',
      'kestrelbay:notebook-page': 'page-1',
    });
  });
});
