/*
 * Drives the context nodes in a real browser page through Playwright, with the server's answers
 * given by the tests. Tests of a single node mostly go through `openNode`, which puts one node
 * with the id `node` on a canvas; `dataOf` and `untilData` then look at the data the graph keeps
 * for it. `profileServer` plays the profile's endpoints and keeps the bodies sent to them, so a
 * test can compare what was stored with what the page shows. Since the page works asynchronously,
 * tests wait for a text or poll a count before they check requests.
 */
import type { Page, Route } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import type { GraphController } from '../../controller/graph-controller.js';
import { CLAUDE_PREFERRED } from '../../testing/provider-answers.js';

/**
 * Callbacks given to `page.evaluate` run in the browser, so these two declarations only tell the
 * type checker what exists there. Such callbacks cannot use variables of the test around them.
 */
declare const window: { openGraph(): GraphController } & EventTarget;
declare const CustomEvent: new (name: string, options: { detail: unknown }) => Event;

const dataOf = (page: Page) => page.evaluate(() => window.openGraph().canvas.getNode('node')!.data);
/**
 * Asks again until the fields match, since the page may write the data a moment after the screen
 * changes. `toMatchObject` lets the node have further fields, so name each one that matters.
 */
const untilData = (page: Page, fields: NodeData) =>
  vi.waitFor(async () => expect(await dataOf(page)).toMatchObject(fields));

/**
 * Opens a canvas whose only node has the given type and data. `answers` maps the path of an
 * endpoint to its reply, and a test that leaves it out gives none of its own.
 */
async function openNode(
  type: string,
  data: NodeData,
  answers: Record<string, (route: Route) => unknown> = {},
) {
  const node = { id: 'node', type, position: { x: 0, y: 0 }, data };
  // The viewport puts the node, which is at 0,0, 100 pixels right and 250 down in the pane at zoom
  // 1.
  const page = await openCanvas({
    graphs: { trip: { nodes: [node], edges: [], viewport: { x: 100, y: 250, zoom: 1 } } },
    answers,
  });
  // Exact, so that 'Collapse' does not also press 'Collapse block'.
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  return { page, press };
}

/** The server's side of the profile. */
function profileServer() {
  // Keeps the last body by path; a second request to the same path replaces the first. A request
  // that is answered with a problem is not recorded.
  const sent: Record<string, unknown> = {};
  const server = { name: 'Ada', problem: '' };
  // Reads `server.problem` at each request, so a test can break and mend the server while the page
  // is open. An empty problem means that all is well.
  const answer = (reply: (route: Route) => unknown) => (route: Route) =>
    server.problem
      ? route.fulfill({ status: 500, json: { error: server.problem } })
      : (reply(route) as object);
  const record = (reply: object) =>
    answer((route) => {
      sent[new URL(route.request().url()).pathname] = route.request().postDataJSON();
      return reply;
    });
  // Three suggestions, so that a test can approve one, reject one and leave one undecided. Only
  // the section and the two values are expected back when they are applied.
  const proposals = ['name', 'profession', 'primary_focus'].map((field) => ({
    id: field,
    section: `core_profile.${field}`,
    sectionLabel: field,
    currentValue: '',
    proposedValue: `new ${field}`,
    confidence: 0.805,
  }));
  return {
    server,
    sent,
    answers: {
      '/api/context-profile': answer(() => ({
        identity: { name: server.name },
        metadata: { hasProfile: true },
      })),
      '/api/profile/checkin': record({ success: true }),
      '/api/profile/propose-updates': record({ proposals }),
      '/api/profile/apply-proposals': record({ success: true }),
    },
  };
}

/**
 * The node starts as if the profile had been loaded before.
 */
const ADA = { status: 'loaded', identity: { name: 'Ada' }, contextMetadata: { hasProfile: true } };

test('a new project shows where to type, with nothing over it', async () => {
  const page = await openCanvas({ answers: { '/api/model-info': () => CLAUDE_PREFERRED } });
  await page.setViewportSize({ width: 1280, height: 800 });
  // A trial click runs Playwright's checks without clicking, and one of them fails when another
  // element would receive the click.
  await page.getByPlaceholder('Type your message to Claude...').click({ trial: true });
});

test('a profile that cannot be read anew stays as it was', async () => {
  const { server, answers } = profileServer();
  const { page, press } = await openNode('contextProfile', ADA, answers);
  // The refresh now gets a 500. The node then writes only its status, which is why the name 'Ada'
  // must still be there beside the message.
  server.problem = 'The disk is asleep';
  await press('Refresh');
  await page.getByText('The profile could not be loaded.').waitFor();
  await page.getByText('Ada', { exact: true }).waitFor();
  Object.assign(server, { name: 'Ada Lovelace', problem: '' });
  await press('Refresh');
  await page.getByText('Ada Lovelace').waitFor();
  await expect.poll(() => page.getByText('The profile could not be loaded.').count()).toBe(0);
});

test('a check-in stores what the user has answered and nothing else', async () => {
  const { server, sent, answers } = profileServer();
  const { page, press } = await openNode('contextProfile', ADA, answers);
  await press('Quick check-in');
  await page.getByLabel("Today's Focus").fill('Punching cards');
  // The empty line and the space before 'tide' must not reach the server: the expected list is
  // 'wind' and 'tide'.
  await page.getByLabel('Blockers (one per line)').fill('wind\n\n tide');
  server.problem = 'The disk is full';
  await press('Save Check-in');
  await page.getByText('Check-in failed: 500 The disk is full').waitFor();
  server.problem = '';
  // Saves again without filling in anything, which proves that the dialog kept the answers after
  // the failure. Mode and format were never chosen, so they are missing from the body, while their
  // section is still sent as an empty object.
  await press('Save Check-in');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(sent['/api/profile/checkin']).toEqual({
    dynamic_context: { today_focus: 'Punching cards', current_blockers: ['wind', 'tide'] },
    interaction_preferences: {},
  });
});

test('a blocker that is over can be taken out', async () => {
  const { sent, answers } = profileServer();
  const dynamicContext = { currentBlockers: ['wind', 'tide'] };
  // With no name in the identity, the node is expected to show 'Your profile' instead.
  const { page, press } = await openNode('contextProfile', { ...ADA, identity: {}, dynamicContext }, answers);
  await page.getByText('Your profile', { exact: true }).waitFor();
  await press('Quick check-in');
  // Emptying a field is an answer too: it must be sent as an empty list. Were it left out like an
  // untouched field, the old blockers could not be removed.
  await page.getByLabel('Blockers (one per line)').fill('');
  await press('Save Check-in');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(sent['/api/profile/checkin']).toMatchObject({ dynamic_context: { current_blockers: [] } });
});

test('only suggestions that the user decided on are sent', async () => {
  const { server, sent, answers } = profileServer();
  const { page, press } = await openNode('contextProfile', ADA, answers);
  await press('Suggest profile updates (AI-powered)');
  await page.getByText('Suggested Updates (3)').waitFor();
  // The index counts the buttons of that name down the list. The second suggestion is approved and
  // then rejected, so the later decision has to win; the third gets none and must be in neither
  // list.
  const decide = (index: number, name: string) => page.getByRole('button', { name }).nth(index).click();
  await decide(0, 'Approve');
  await decide(1, 'Approve');
  await decide(1, 'Reject');
  // Set before applying, so that the new name can come only from a profile read anew after it.
  server.name = 'new name';
  await press('Apply 1 Approved');
  await page.getByText('new name', { exact: true }).waitFor();
  expect(sent['/api/profile/apply-proposals']).toEqual({
    approved: [{ section: 'core_profile.name', currentValue: '', proposedValue: 'new name' }],
    rejected: [{ section: 'core_profile.profession', currentValue: '', proposedValue: 'new profession' }],
  });
  await expect.poll(() => page.getByText('Suggested Updates').count()).toBe(0);
});

test('the stored profile is edited, not what the node knows of it, and may come back without its wrapping', async () => {
  const saved: unknown[] = [];
  // The node knows the name 'A' and the server 'Ada', so the editor's text shows which of the two
  // it was filled from.
  const { page, press } = await openNode(
    'profileContext',
    { profile: { core_profile: { name: 'A' } } },
    {
      '/api/profile'(route) {
        // Reading and saving share one path and get the same answer; only the body of a POST is
        // kept.
        if (route.request().method() === 'POST') saved.push(route.request().postDataJSON());
        return { kestrelbAY_profile: { core_profile: { name: 'Ada' } } };
      },
    },
  );
  await press('Edit profile JSON');
  const editor = page.getByLabel('Profile', { exact: true });
  await expect.poll(() => editor.inputValue()).toContain('"Ada"');
  // Broken JSON must be stopped in the page. The final check finds a single saved body, so this
  // text was never sent.
  await editor.fill('{"core_profile"');
  await press('Save');
  await page.getByText('Invalid JSON').waitFor();
  // Typed without the outer key, yet expected to be sent inside it.
  await editor.fill('{"values_tags": []}');
  await press('Save');
  await page.getByText('Ada', { exact: true }).waitFor();
  expect(saved).toEqual([{ kestrelbAY_profile: { values_tags: [] } }]);
});

test('the latest keystones are shown, of which one can be read whole', async () => {
  // Card 0 has 3 + 157 = 160 characters, just the length that a closed card shows whole. Card 1
  // has 9 more, so its ending can be read only when it is open.
  const approved = Array.from({ length: 15 }, (_, index) => ({
    id: `k${index}`,
    content: `${index}. ${'a'.repeat(157)}${index === 1 ? ' and more' : ''}`,
  }));
  let problem = 'The index is damaged';
  const { page, press } = await openNode(
    'keystone',
    {},
    {
      '/api/keystone2/list': (route) =>
        problem ? route.fulfill({ status: 500, json: { error: problem } }) : { approved, pending: [] },
    },
  );
  await page.getByText('The index is damaged').waitFor();
  // A list that could not be read must not pass for an empty one.
  await expect.poll(() => page.getByText('Approved: 0').count()).toBe(0);

  problem = '';
  // The event alone has to bring the list in; the page is not reloaded.
  await page.evaluate(() =>
    window.dispatchEvent(new CustomEvent('kestrelbay:keystone-updated', { detail: undefined })),
  );
  await page.getByText('Approved: 15').waitFor();
  const cards = page.getByRole('button', { name: /^Keystone/ });
  // Of 15 approved keystones 12 get a card.
  await expect.poll(() => cards.count()).toBe(12);
  await expect.poll(() => cards.nth(0).textContent()).not.toContain('...');
  await cards.nth(1).click();
  await page.getByText('and more').waitFor();
  // Opening another card closes the one that was open.
  await cards.nth(0).click();
  await page.getByText('and more').waitFor({ state: 'detached' });
  await press('Collapse');
  await cards.nth(0).waitFor({ state: 'detached' });
});

test('a node of a retired kind keeps its name and its connections in sight', async () => {
  const at = (id: string, type: string, x: number) => ({
    ...{ id, type, position: { x, y: 0 } },
    data: { label: `The ${id}` },
  });
  // `contextGate` stands for a kind without a component of its own; its label and the edge that
  // leads to it must outlast that.
  const page = await openCanvas({
    graphs: {
      trip: {
        nodes: [at('question', 'claudeInput', 0), at('gate', 'contextGate', 700)],
        edges: [{ id: 'e', source: 'question', target: 'gate' }],
      },
    },
  });
  await page.getByText('The gate').waitFor();
  await page.getByText('This node type is no longer supported.').waitFor();
  // Attached asks only that the edge is in the document, not that it has a visible box.
  await page.locator('.react-flow__edge[data-id="e"]').waitFor({ state: 'attached' });
});

test('a context block takes what is typed and what agents write', async () => {
  const { page, press } = await openNode('textContextBlock', { label: 'Context Block', text: '' });
  await page.getByText('Enter context text here...').click();
  await page.keyboard.type('The key is with Ann');
  // Typing at the start after Home shows that the cursor keeps its place while the text changes: 6
  // characters come before the first 19, which makes 25.
  await page.keyboard.press('Home');
  await page.keyboard.type('Note: ');
  await page.keyboard.press('Control+Enter');
  await page.getByText('25 characters · Double-click to edit').waitFor();
  await untilData(page, { content: 'Note: The key is with Ann', isEditing: false });
  // Ending the edit with the keyboard must leave the focus on the text's button, so that the
  // keyboard can go on from there.
  await page.getByRole('button', { name: 'Edit context text' }).and(page.locator(':focus')).waitFor();

  await page.getByText('The key is with Ann').dblclick();
  await page.getByLabel('Context text').waitFor();
  // Collapses while the editor is open; the data checked at the end must nevertheless say that
  // nobody is editing.
  await press('Collapse block');
  await page.getByText('· 25 chars').waitFor();
  await page.evaluate(() =>
    window.dispatchEvent(
      new CustomEvent('kestrelbay:sync-input-text', { detail: { nodeId: 'node', text: 'x' } }),
    ),
  );
  // Exact, because '· 1 char' would otherwise be found in '· 1 chars' as well.
  await page.getByText('· 1 char', { exact: true }).waitFor();
  await press('Expand block');
  await page.getByText('1 characters').waitFor();
  await untilData(page, { content: 'x', isEditing: false, isCollapsed: false });
});

test('a dropped file shows its beginning, and is read once', async () => {
  // Each second cell holds a comma and doubled quotes, which a plain split at commas would tear
  // apart.
  const rows = Array.from({ length: 12 }, (_, index) => `Hut ${index},"yes, ""warm"""`);
  // The empty line after the header is no row: 12 rows less the 10 shown leave 2, and the header
  // makes 11 on the screen.
  const read = vi.fn(() => ({ content: ['name,stove', '', ...rows].join('\n') }));
  const file = { fileName: 'huts.csv', filePath: 'context/huts.csv', projectId: 'p', status: 'loading' };
  const { page } = await openNode('fileContextBlock', file, { '/api/fs/read': read });
  await page.getByRole('cell', { name: 'yes, "warm"' }).first().waitFor();
  await page.getByText('… and 2 more rows').waitFor();
  await expect.poll(() => page.getByRole('row').count()).toBe(11);
  // Coming back must show the rows again without a second request.
  await page.getByRole('button', { name: 'Leave the canvas' }).click();
  await page.getByRole('button', { name: 'Come back' }).click();
  await page.getByText('… and 2 more rows').waitFor();
  expect(read).toHaveBeenCalledOnce();
});

test('a file that is gone is told of', async () => {
  const file = { fileName: 'plan.md', filePath: 'context/plan.md', projectId: 'p', status: 'loading' };
  // No answer is given for reading the file, so the request fails as Not Found, and the reason
  // must also be kept in the node's data.
  const { page } = await openNode('fileContextBlock', file);
  await page.getByText('Failed to read file: Not Found').waitFor();
  await untilData(page, { status: 'error', errorMessage: 'Failed to read file: Not Found' });
});

test('a file that models are not given whole says so', async () => {
  const file = { fileName: 'war.pdf', fileType: 'PDF', fileSize: 5, filePath: 'context/war.pdf' };
  const { page } = await openNode(
    'fileContextBlock',
    { ...file, projectId: 'p', status: 'loading' },
    { '/api/fs/read': () => ({ content: 'Storm '.repeat(40_000) }) },
  );
  // The size is the one the node was given, not the length of the text, which is 6 × 40,000 =
  // 240,000 characters here.
  await page.getByText('[PDF file - 5 bytes]').waitFor();
  await page.getByText('This file is long. Models are given its beginning and its end').waitFor();
});

test('of a scan, models are given its pages as pictures', async () => {
  const file = { fileName: 'scan.pdf', fileType: 'PDF', fileSize: 5, filePath: 'context/scan.pdf' };
  const pictures = [1, 2].map((page) => ({ filePath: `context/scan pages/page ${page}.jpg`, fileSize: 9 }));
  // The file has no text to read, which is when the pages are offered as pictures. Two pictures
  // against a page count of 30 make the node say that the rest is missing.
  const { page } = await openNode(
    'fileContextBlock',
    { ...file, projectId: 'p', status: 'loading' },
    {
      '/api/fs/read': () => ({ content: '' }),
      '/api/fs/pdf-pictures': () => ({ pageCount: 30, pictures }),
    },
  );
  await page.getByRole('button', { name: 'Show pages as pictures' }).click();
  await page.getByText('These are the first 2 of 30 pages.').waitFor();
  for (const name of ['page 1.jpg', 'page 2.jpg']) await page.getByText(name).first().waitFor();
});
