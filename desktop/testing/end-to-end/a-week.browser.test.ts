import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import type { Locator, Page } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { createTestConversation } from '../../../src/backend/server/utils/importers/chatgpt/test-exports.js';
import { pairPhone } from '../../routes/sync/test-phone.js';
import { readDocxText } from '../../utils/imports/documents/document-text.js';
import { packArchive } from '../../utils/sync/phone/sync-archive.js';
import { openPage } from '../browser.js';
import { startFakeProvider } from '../fake-provider.js';
import { findTestPort } from '../find-test-port.js';
import { type BuiltApplication, moveInto, startBuiltApplication } from './built-application.js';
import { ask, createProject, expectInSight, nodeWith } from './canvas-user.js';

/** What speaks as the assistant, and what answers on the canvas. */
const ASSISTANT = { to: 'claude-sonnet-4-6' };
const CLAUDE = { to: 'claude-sonnet-5' };

const folder = await mkdtemp(join(tmpdir(), 'week-'));
const home = await moveInto(folder);
const provider = await startFakeProvider();
let application: BuiltApplication | undefined;
let page: Page;
afterAll(async () => {
  await application?.quit();
  await provider.stop();
  await rm(folder, { recursive: true, maxRetries: 3 });
});

async function start(env: NodeJS.ProcessEnv = {}, dataRoot = home.dataRoot): Promise<void> {
  await application?.quit();
  application = startBuiltApplication(
    { ...home, dataRoot },
    {
      ...provider.env,
      KESTRELBAY_DATA_ROOT: dataRoot,
      ...env,
    },
  );
  page = await openPage();
  await page.goto(await application.findWindow());
}

const panel = () => page.getByRole('dialog', { name: 'Lumora global chat' });
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

const row = (name: string) => page.getByRole('treeitem', { name, exact: true });

async function open(menu: string, screen: string): Promise<void> {
  await button(menu).click();
  await page.getByRole('menuitem', { name: screen, exact: true }).click();
}

async function askAssistant(question: string, answer: string): Promise<void> {
  provider.reply(answer, ASSISTANT);
  await panel().getByRole('textbox').fill(question);
  await page.keyboard.press('Enter');
  await panel().getByText(answer).waitFor();
}

const lastRequest = () => JSON.stringify(provider.requests.at(-1)?.body);

async function readFiles(dir: string): Promise<Record<string, string>> {
  const entries = await readdir(dir, { recursive: true, withFileTypes: true });
  const files = entries.filter((entry) => entry.isFile()).map((entry) => join(entry.parentPath, entry.name));
  return Object.fromEntries(
    await Promise.all(files.map(async (file) => [file.slice(dir.length), await readFile(file, 'latin1')])),
  );
}

test('a week: what was brought along, said, written and sent from the way is there at its end, and elsewhere', {
  timeout: 600_000,
}, async () => {
  const mobileSyncPort = await findTestPort();
  await writeFile(join(home.userDataDir, 'settings.json'), JSON.stringify({ mobileSyncPort }));

  // Day 1: set-up, past chats, and a first conversation that knows them.
  await start();
  await page.getByPlaceholder('New profile name').fill('Alice');
  await page.keyboard.press('Enter');
  await button('Load').first().click();
  await button('Get Started').click();
  for (const [place, name] of [
    ['sk-…', 'OpenAI'],
    ['sk-ant-…', 'Anthropic'],
    ['AIza…', 'Google'],
    ['xai-…', 'xAI'],
  ] as const) {
    await page.getByPlaceholder(place, { exact: true }).fill(`${place.slice(0, -1)}test-4711`);
    await page.getByText(`${name} accepts this key`).waitFor();
  }
  await button('Continue').click();
  await page.getByLabel('Your name').waitFor();
  await button('Continue').click();
  await button(/^Bring in past chats/).click();
  const chats = [
    createTestConversation('Boat', ['Our boat is called Tern, after an inn in Usedom.', 'A fine name.']),
    ...Array.from({ length: 40 }, (_, day) =>
      createTestConversation(`Run ${day}`, [
        `On run ${day} my left knee hurt a little.`,
        'Rest it for a day or two.',
      ]),
    ),
  ];
  const buffer = await packArchive([['conversations-000.json', Buffer.from(JSON.stringify(chats))]]);
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByText('Drop the file here or click to browse').click(),
  ]);
  await chooser.setFiles({ name: 'chatgpt.zip', mimeType: 'application/zip', buffer });
  await page.getByText('82 new messages from 41 conversations').waitFor();
  await button('Home').click();
  await page.locator('dl').getByText('82', { exact: true }).waitFor();
  await button('New Project').first().click();
  await createProject(page, 'Summer');
  provider.reply('She is called Tern.', CLAUDE);
  await ask(page, 'What is our boat called?');
  await expectInSight(nodeWith(page, 'She is called Tern.'));
  expect(lastRequest()).toContain('after an inn in Usedom');

  // Day 2: the assistant edits a page and remembers; four models advise.
  await open('Context', 'Keystones');
  await page.getByPlaceholder(/^A fact about you/).fill('I am allergic to nuts');
  await page.keyboard.press('Enter');
  await page.getByText('I am allergic to nuts', { exact: true }).waitFor();
  await open('Content', 'Notebook');
  await button('New folder').last().click();
  await page.getByPlaceholder('Folder name…').fill('Boat');
  await page.keyboard.press('Enter');
  await button('New Page').click();
  await page.getByPlaceholder('Page title…').fill('Logbook');
  await page.keyboard.press('Enter');
  await page.getByRole('textbox', { name: 'Page', exact: true }).waitFor();
  await page.keyboard.type('We went out and then we came back.');
  await page.getByText('Saved', { exact: true }).waitFor();
  const api = await application!.connect();
  const [{ id: pageId }] = await (await api('/notebook/pages?profileId=alice')).json();
  await button('Lumora').click();
  const edit = { pageId, find: 'We went out and then we came back.', replace: 'Out at nine, home by four.' };
  provider.reply([{ tool: 'find_and_replace_in_notebook_page', arguments: edit }], ASSISTANT);
  await askAssistant('Make it shorter, please.', 'It is shorter now.');
  await page.getByText('Out at nine, home by four.').waitFor();
  provider.reply([{ tool: 'memory-search', arguments: { query: 'name of the boat' } }], ASSISTANT);
  await askAssistant(
    'What did I say about the name of the boat?',
    'You told ChatGPT that she is called Tern.',
  );
  expect(lastRequest()).toContain('source:chatgpt');
  await panel().press('Escape');

  await open('Workspace', 'Flows');
  await page.getByText('Creative', { exact: true }).click();
  await button('+ Roundtable').click();
  const table = page.locator('.react-flow__node').filter({ hasText: 'Roundtable Configuration' });
  await table.getByLabel('Gemini').check();
  await table.getByLabel('Grok').check();
  provider.reply('Buy a used sail.', { to: 'openai' });
  provider.reply('Buy a new sail.', CLAUDE);
  provider.reply('Rent one.', { to: 'google' });
  provider.reply('Used, but measured first.', { to: 'xai' });
  provider.reply('Most would take a used sail.', CLAUDE);
  provider.reply('Take the used sail.', ASSISTANT);
  await table.getByPlaceholder(/^Enter your prompt/).fill('A new sail for the first summer?');
  await table.getByRole('button', { name: 'Send to Roundtable' }).click();
  await nodeWith(page, 'Take the used sail.').waitFor();
  const summary = provider.requests.find(({ body }) => JSON.stringify(body).includes('Model replies'));
  for (const answer of ['Buy a used sail.', 'Buy a new sail.', 'Rent one.', 'Used, but measured first.'])
    expect(JSON.stringify(summary?.body)).toContain(answer);

  // Day 3: from a source to a checked article in Word.
  await open('Content', 'Writing');
  await button('New blog post').click();
  await page.getByLabel('What is it about?').fill('Why a rig needs a survey');
  await page.getByRole('tab', { name: 'Sources' }).click();
  const survey = Buffer.from('The survey found two broken strands in the forestay.');
  await page
    .locator('input[accept*=".docx"]')
    .setInputFiles({ name: 'survey.md', mimeType: 'text/markdown', buffer: survey });
  await page.getByText('survey', { exact: true }).waitFor();
  provider.reply('# Survey the rig\n\nOur forestay had two broken strands.', { to: 'anthropic' });
  await button('Draft').click();
  const draft = page.getByRole('textbox', { name: 'Draft' });
  await draft.getByText('Our forestay had two broken strands.').waitFor();
  expect(lastRequest()).toContain('The survey found two broken strands');
  const claim = { claim: 'two broken strands', status: 'source-supported', evidence: 'Source 1' };
  provider.reply(JSON.stringify({ scopeClaims: [claim], statClaimsForLane2: [] }), { to: 'anthropic' });
  await button('Fact Check').click();
  await button('"two broken strands"').waitFor();
  await button('More').click();
  await page.getByRole('menuitem', { name: 'Export…' }).click();
  const article = await download(button(/^Download .docx/), 'article.docx');
  expect(await readDocxText(article)).toContain('Our forestay had two broken strands.');

  // Day 4: without a network nothing is lost.
  await start({ ANTHROPIC_BASE_URL: 'http://127.0.0.1:1' });
  await button(/^Summer/).click();
  await page.getByPlaceholder('Type your message to Claude...').fill('When is the best wind?');
  await page.keyboard.press('Enter');
  await nodeWith(page, 'Check your network').waitFor();

  // Day 5: the network is back, and a coding assistant works along.
  await start();
  await button(/^Summer/).click();
  provider.reply('In May.', CLAUDE);
  await nodeWith(page, 'Check your network').getByRole('button', { name: 'Send', exact: true }).click();
  await expectInSight(nodeWith(page, 'In May.'));
  const assistant = new Client({ name: 'coding-assistant', version: '1.0.0' });
  await assistant.connect(
    new StdioClientTransport({
      command: process.execPath,
      args: [join(import.meta.dirname, '../../mcp-bridge/index.js')],
      env: { KESTRELBAY_DATA_ROOT: home.dataRoot },
    }),
  );
  const use = async (name: string, args: object) =>
    JSON.stringify((await assistant.callTool({ name, arguments: { ...args } })).content);
  expect(await use('kestrelbay_session_brief', {})).toContain('I am allergic to nuts');
  const decision = { topic: 'Website', choice: 'A static page', rationale: 'Three photos need no server.' };
  await use('kestrelbay_log_decision', decision);
  await use('kestrelbay_add_node', { type: 'decisionPoint', data: decision });
  await expectInSight(page.locator('.react-flow__node-decisionPoint'));
  await assistant.close();
  await open('Tools', 'Agent Hub');
  await page.getByRole('article').getByText('A static page').waitFor();

  // Day 6: a phone brings a note from the way, and knows what is known here.
  await open('Tools', 'Mobile Sync');
  await button('Turn on').first().click();
  const [pairing] = await Promise.all([
    page.waitForResponse(/\/api\/sync\/pair\/begin$/),
    button('Show pairing code').click(),
  ]);
  const phone = await pairPhone((await pairing.json()).qrPayload);
  await phone.push({ notebook: [{ id: 'way', title: 'Berth', body: 'Berth 12 is ours.' }] });
  expect(JSON.stringify((await phone.pull()).read('keystones'))).toContain('I am allergic to nuts');
  await open('Content', 'Notebook');
  await row('Mobile').click();
  await row('Berth').click();
  await page.getByText('Berth 12 is ours.').waitFor();

  // The night, which comes late in this week since phones trust no computer whose clock is another.
  const tomorrow = new Date(Date.now() + 24 * 60 * 60 * 1000);
  const goesOn = join(folder, 'clock-goes-on');
  await start({
    NODE_OPTIONS: `--import ${pathToFileURL(join(import.meta.dirname, 'standing-clock.js'))}`,
    CLOCK_STANDS_AT: String(tomorrow.setHours(2, 14, 59)),
    CLOCK_GOES_ON: goesOn,
  });
  await open('Tasks', 'Background');
  await button('Allow cloud processing').click();
  await page.getByRole('switch', { name: 'Dream Cycle at night' }).click();
  await writeFile(goesOn, '');

  const night = await application!.connect();
  const readJobs = async () => JSON.stringify(await (await night('/jobs')).json());
  await expect.poll(readJobs).toContain('"type":"dream-cycle","status":"completed"');

  // Day 7: one thing is taken back, and all of it moves to another place.
  await button('Open archive').click();
  await page.getByRole('searchbox', { name: 'Search the archive' }).fill('left knee');
  await page.getByRole('list', { name: 'Archived memories' }).getByRole('listitem').first().hover();
  await button(/^Restore On run \d+ my left knee hurt a little\.$/)
    .first()
    .click();
  await page.getByText('Restored 1 memory').waitFor();
  await open('Library', 'Exporters');
  await button(/^Open exporter/)
    .last()
    .click();
  await download(button('Export Selected'), 'all.zip');
  const other = join(folder, 'other');
  await start({}, other);
  await button('Import from backup…').click();
  await page.getByLabel('Full path of the file').fill(join(folder, 'all.zip'));
  await page.keyboard.press('Enter');
  await page.getByLabel('Name for the imported profile').fill('Alice');
  await button('Import').click();
  await page.getByText(/^Imported \d+ files as "Alice"/).waitFor();
  for (const part of ['projects', 'notebooks', join('memories', 'ChatGPT')]) {
    const [moved, kept] = await Promise.all(
      [other, home.dataRoot].map((root) => readFiles(join(root, 'users', 'alice', part))),
    );
    expect(moved).toEqual(kept);
  }
  await page.getByRole('radio').check();
  await button('Load').click();
  await button(/^Summer/).click();
  await nodeWith(page, 'In May.').waitFor();
});

async function download(from: Locator, name: string): Promise<string> {
  const [file] = await Promise.all([page.waitForEvent('download'), from.click()]);
  const path = join(folder, name);
  await file.saveAs(path);
  return path;
}
