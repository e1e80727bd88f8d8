/*
 * Opens the ikigai view in a real browser against a test server and a fake provider, and leaves
 * screenshots of its empty, drawing and finished states under /tmp. No picture is compared with a
 * stored one, so a run fails through a text or button that does not turn up in time, or a call
 * that throws. The setup runs once at module level and in a fixed order: provider, environment,
 * server, page. The test then works on that one page from state to state, so its steps cannot be
 * rearranged.
 */
import { afterAll, test, vi } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../desktop/testing/browser.js';
import { startFakeProvider } from '../../../../desktop/testing/fake-provider.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
// Has to come before startTestServer, so that the provider addresses are in the environment by the
// time the server starts.
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const server = await startTestServer({ settings: { anthropicApiKey: 'a', openaiApiKey: 'b' } });
const page = await openInterface({ shell: server.host.shell, url: server.url });
page.setDefaultTimeout(15_000);
const open = (view: string) =>
  page.evaluate(
    (view) => window.dispatchEvent(new CustomEvent('kestrelbay:switch-view', { detail: { view } })),
    view,
  );
/**
 * Shared by the pictures of one shot call and raised after them, so the files sort by step:
 * 00-ikigai-empty-900.png and 00-ikigai-empty-1440.png come before 01-ikigai-drawing-900.png.
 */
let n = 0;
const shot = async (name: string, full = true) => {
  for (const width of [900, 1440]) {
    await page.setViewportSize({ width, height: 900 });
    await page.waitForTimeout(250);
    await page.screenshot({
      path: `/tmp/22-profile-screens/${String(n).padStart(2, '0')}-${name}-${width}.png`,
    });
    if (full && width === 1440) {
      await page.setViewportSize({ width, height: 2600 });
      await page.waitForTimeout(250);
      await page.screenshot({
        path: `/tmp/22-profile-screens/${String(n).padStart(2, '0')}-${name}-tall.png`,
      });
    }
  }
  n++;
};
const FIELDS = {
  primary_focus: 'a new keel',
  domain_expertise: ['boat building', 'sailing'],
  values_and_priorities: ['patience'],
  communication_style: { tone: 'calm', characteristics: ['brief'] },
  working_patterns: { approach: 'small steps' },
};

test('look', async () => {
  page.on('console', (m) => console.log(m.text()));
  await page
    .getByText('No projects yet')
    .waitFor()
    .catch(async (e) => {
      await page.screenshot({ path: '/tmp/22-profile-screens/fail.png' });
      throw e;
    });
  for (const content of ['Loves the open sea', 'Repairs old boats', 'Teaches children to sail']) {
    const { added } = (await server.post('/keystone2/propose', { content })).body;
    await server.post('/keystone2/approve', { id: added.id });
  }
  await open('ikigai');
  await page.getByText('Draw your ikigai').waitFor();
  await shot('ikigai-empty', false);
  const e = (text: string, evidence: string[] = []) => ({ text, evidence });
  // Must be queued before the click that asks for it. The delay of 2000 ms keeps the drawing state
  // on screen: 500 ms of waiting and two pauses of 250 ms take about one second of it.
  provider.reply(
    '```json\n' +
      JSON.stringify({
        love: [e('The open sea', ['K1']), e('Old wood', ['K2', 'K3'])],
        strengths: [e('Patience with small things')],
        world: [e('Children who can sail')],
        paid: [e('Repairs of old boats')],
        passion: [e('Restoring')],
        mission: [],
        profession: [e('Boat building')],
        vocation: [e('Teaching')],
        center: { statement: 'You bring people to the sea.', evidence: ['K3'] },
        reflection: 'Much water.',
      }) +
      '\n```',
    { delayMs: 2000 },
  );
  await page.getByRole('button', { name: 'Draw my ikigai' }).click();
  await page.waitForTimeout(500);
  await shot('ikigai-drawing', false);
  await page.getByText('You bring people to the sea.').waitFor();
  await shot('ikigai-center', false);
  await page.getByRole('button', { name: 'What you love' }).click();
  await shot('ikigai-love', false);
}, 120_000);
