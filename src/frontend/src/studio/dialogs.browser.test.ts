import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../desktop/testing/browser.js';
import { startFakeProvider } from '../../../../desktop/testing/fake-provider.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const cwd = vi.spyOn(process, 'cwd').mockReturnValue('/tmp/20-studio-modals');
const server = await startTestServer({ settings: { openaiApiKey: 'a' } });
cwd.mockRestore();
const page = await openInterface({ shell: server.host.shell, url: server.url });
const shot = (name: string) => page.screenshot({ path: `/tmp/20-studio-modals/${name}.png` });
page.on('pageerror', (e) => console.log('PAGEERROR', e.message, e.stack?.slice(0, 800)));
page.on(
  'console',
  (m) => ['error', 'warning'].includes(m.type()) && console.log(m.type(), m.text().slice(0, 400)),
);

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const entry = (name: string) => page.getByRole('menuitem', { name }).click();
const long = (word: string) => `${word} `.repeat(60).trim();

test('look', async () => {
  page.setDefaultTimeout(30000);
  for (const [title, word] of [
    ['Tides', 'tide'],
    ['Seals', 'seal'],
    ['Ships', 'ship'],
  ]) {
    await server.post('/content/pieces', {
      writingType: 'blog',
      title,
      draft: `# ${title}\n\n${long(word!)}`,
    });
  }
  await button('Content').click();
  await entry('Writing');
  await button(/Tides/).click();
  await page.getByText('tide tide').waitFor();
  await shot('0-piece');
  await button('More').click();
  await shot('0-menu');
  await entry('Export…');
  await shot('1-export');
  await page.keyboard.press('Escape');
  await button('New').click();
  await entry('Compose from drafts…');
  await page.getByRole('checkbox', { name: 'Tides' }).click();
  await page.getByRole('checkbox', { name: 'Ships' }).click();
  await shot('2-compose');
  await page.getByText('From uploads').click();
  await shot('3-compose-uploads');
  await page.keyboard.press('Escape');
  await shot('4-discard');
  await button('Discard').click();
  await button('New tone profile').click();
  await button('Paste text').click();
  await shot('5-tone');
  await page.getByRole('textbox', { name: 'Sample', exact: true }).fill(long('words'));
  await button('Add sample').click();
  await shot('6-tone-sample');
  provider.reply(
    JSON.stringify({
      summary: 'Plain and warm.',
      formality: 'conversational',
      person: 'first',
      tone_descriptors: ['warm', 'dry'],
      sentence_style: { avg_length: 'short', complexity: 'simple', patterns: ['Fragments.'] },
      vocabulary: { jargon_level: 'low', common_phrases: ['so be it'], avoided_patterns: ['leverage'] },
      structural_patterns: {
        intro_style: 'In the middle of things',
        transition_style: 'None',
        closing_style: 'A question',
      },
      notable_characteristics: ['Short paragraphs'],
    }),
    { to: 'openai' },
  );
  await button('Analyze & Save').click();
  await button('View this tone profile').click();
  await shot('7-viewer');
  await page.keyboard.press('Escape');
  await button('New').click();
  await entry('Press Release');
  await page.getByRole('tab', { name: 'Quotes' }).click();
  await button('Add quotation').click();
  await shot('8-quotes');
  await button('New').click();
  await entry('Compose from Q&A…');
  await shot('9-interview');
  await button('Create Press Profile first').click();
  await shot('10-press');
  await page.getByRole('textbox', { name: 'Profile Label' }).fill('Harbour');
  await page.getByRole('textbox', { name: 'Name', exact: true }).fill('Ines');
  await button('Create Profile').click();
  await page.getByRole('textbox', { name: /Brief/ }).fill('We launch');
  await shot('11-interview');
  provider.reply(
    JSON.stringify({ questions: ['Why now?', 'What changes?', 'Who is it for?', 'And then?'] }),
    { to: 'openai' },
  );
  await button('Generate Questions').click();
  await page.getByText('Why now?').waitFor();
  await shot('12-answers');
  await page.setViewportSize({ width: 900, height: 700 });
  await shot('13-900');
}, 120000);
