import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';
import { toNdjsonLine } from '#shared/values/ndjson.js';

const PICTURE =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
Object.assign(process.env, provider.env);
const server = await startTestServer({ settings: { lumoraChatOpenOnStartup: true } });
const page = await openInterface({ shell: server.host.shell, url: server.url });
const panel = page.getByRole('dialog', { name: 'Lumora global chat' });
const writing = panel.getByRole('textbox');
const button = (name: string) => panel.getByRole('button', { name });
const raise = (name: string, detail?: object) =>
  page.evaluate(([name, detail]) => window.dispatchEvent(new CustomEvent(name!, { detail })), [
    `kestrelbay:${name}`,
    detail,
  ] as const);

async function say(message: string): Promise<void> {
  await writing.fill(message);
  await writing.press('Enter');
}

async function listConversations() {
  const { body } = await server.get('/lumora-global/conversations');
  return body.conversations;
}

beforeEach(async () => {
  if (await button('Start a new conversation').isEnabled()) await button('Start a new conversation').click();
  provider.reset();
});

test('until somebody uses it, it leaves a small window to the screen', async () => {
  await panel.waitFor();
  await page.setViewportSize({ width: 1020, height: 700 });
  await panel.waitFor({ state: 'detached' });
  await page.setViewportSize({ width: 1400, height: 900 });
  await button('Earlier conversations').click();
  await page.setViewportSize({ width: 1020, height: 700 });
  await button('Earlier conversations').click();
  await page.setViewportSize({ width: 1400, height: 900 });
  await page.getByRole('heading', { name: /^Welcome/ }).click();
});

test('Escape belongs to the screen beside it, and what was closed stays closed', async () => {
  await panel.waitFor();
  await page.keyboard.press('Escape');
  await button('Close').click();
  await panel.waitFor({ state: 'detached' });
  await page.reload();
  await page.getByRole('heading', { name: /^Welcome/ }).waitFor();
  await expect.poll(() => panel.count()).toBe(0);
  await page.keyboard.press('Control+h');
  await panel.waitFor();
});

test('without a key it says what is missing, and wakes up once there is one, or a model on this computer', async () => {
  await panel.getByText('Lumora is asleep until you add an API key.').waitFor();
  await expect.poll(() => writing.isDisabled()).toBe(true);
  await server.post('/settings', { selectedModel: 'local:small.gguf' });
  await raise('refresh-model-info');
  await panel.getByPlaceholder('Ask Lumora...').waitFor();
  await server.post('/settings', { selectedModel: 'claude-sonnet-5' });
  await raise('refresh-model-info');
  await panel.getByText('asleep').waitFor();
  const models = [{ filename: 'small.gguf' }];
  await page.route('**/api/local-models/list', (route) => route.fulfill({ json: { models } }));
  await server.post('/settings', { selectedModel: 'claude-sonnet-5' });
  await panel.getByRole('button', { name: 'Answer with it' }).press('Enter');
  await panel.getByPlaceholder('Ask Lumora...').waitFor();
  await expect.poll(() => writing.evaluate((field) => field === document.activeElement)).toBe(true);
  await page.unroute('**/api/local-models/list');
  await server.post('/settings', { selectedModel: 'claude-sonnet-5' });
  await raise('refresh-model-info');
  await panel.getByText('asleep').waitFor();
  await server.post('/settings', { apiKeys: { anthropic: 'sk-ant-test' } });
  await raise('refresh-model-info');
  await panel.getByPlaceholder('Ask Lumora...').waitFor();
});

test('a conversation goes on after a reload of the window', async () => {
  provider.reply(['I look it up. ', { tool: 'memory-search', arguments: { query: 'ferry' } }]);
  provider.reply('The ferry leaves at **nine**.');
  await say('When does the ferry leave?');
  await panel.getByText('The ferry leaves at nine.').waitFor();
  await panel.getByText('memory-search').waitFor();
  await page.locator('[aria-live]').getByText('Lumora has answered.').waitFor();

  await page.reload();
  await panel.getByText('The ferry leaves at nine.').waitFor();
  provider.reply('It takes two hours.');
  await say('And how long does it take?');
  await panel.getByText('It takes two hours.').waitFor();
  await expect.poll(() => listConversations()).toMatchObject([{ messageCount: 4 }]);
});

test('another window on the same conversation follows it, and goes on with it', async () => {
  provider.reply('At nine.');
  await say('When does the ferry leave?');
  await panel.getByText('At nine.').waitFor();
  const [{ id }] = await listConversations();
  const other = await openInterface({ shell: server.host.shell, url: server.url });
  const otherPanel = other.getByRole('dialog', { name: 'Lumora global chat' });
  await otherPanel.waitFor();
  await other.evaluate((conversationId) => {
    const detail = { conversationId };
    window.dispatchEvent(new CustomEvent('kestrelbay:lumora-load-conversation', { detail }));
  }, id);
  await otherPanel.getByText('At nine.').waitFor();

  provider.reply('Two hours, with the wind. '.repeat(20), { pauseMs: 50 });
  await say('How long does it take?');
  await otherPanel.getByText('Two hours, with the wind.').waitFor();
  await expect.poll(() => button('Stop').count()).toBe(1);
  await button('Stop').click();
  provider.reply('Two euros.');
  await otherPanel.getByRole('textbox').fill('What is the price?');
  await otherPanel.getByRole('textbox').press('Enter');
  await panel.getByText('Two euros.').waitFor();
  await other.close();
});

test('a question that got no answer waits to be sent again', async () => {
  await page.route('**/lumora-global/stream', (route) => route.abort(), { times: 1 });
  await say('Is it windy?');
  await panel.getByRole('alert').waitFor();
  provider.reply('A little.');
  await writing.press('Enter');
  await panel.getByText('A little.').waitFor();
  await expect.poll(() => panel.getByText('Is it windy?').count()).toBe(1);
});

test('one click goes on with an earlier chat', async () => {
  provider.reply('Mostly with the boat.');
  await say('What have I been busy with?');
  await panel.getByText('Mostly with the boat.').waitFor();
  await button('Start a new conversation').click();
  const earlier = panel.getByRole('region', { name: 'Go on with' });
  await earlier.getByRole('button', { name: /^What have I been busy/ }).click();
  await panel.getByText('Mostly with the boat.').waitFor();

  provider.reply('At noon.');
  await button('Start a new conversation').click();
  await say('When is high water?');
  await panel.getByText('At noon.').waitFor();
  await button('Earlier conversations').click();
  const finder = panel.getByRole('search');
  await finder.getByRole('searchbox').fill('the BOAT');
  await finder.getByText('Mostly with the boat.').waitFor();
  await finder.getByRole('button', { name: /^What have I been busy/ }).click();
  await panel.getByText('Mostly with the boat.').waitFor();
  await expect.poll(() => finder.count()).toBe(0);
  await writing.and(page.locator(':focus')).waitFor();
});

test('what another screen asks her lays aside what the user is writing, until it is sent', async () => {
  await server.post('/scheduled-tasks', { name: 'Fridge', schedule: '0 8 * * *', code: 'return 1;' });
  await page.getByRole('button', { name: 'Tasks', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Scheduled' }).click();
  // A screen that opens takes the keyboard with it.
  const more = page.getByRole('button', { name: 'More for Fridge' });
  await more.waitFor();
  await writing.fill('Half a thought');
  await more.click();
  await page.getByRole('menuitem', { name: 'Have Lumora change it' }).click();
  await expect.poll(() => writing.inputValue()).toBe('Change my scheduled task “Fridge”: ');
  provider.reply('It runs at nine now.');
  await writing.press('Enter');
  await panel.getByText('It runs at nine now.').waitFor();
  await expect.poll(() => writing.inputValue()).toBe('Half a thought');
  await writing.fill('');
});

test('what comes after a stopped first reply belongs to the same conversation', async () => {
  const before = await listConversations();
  provider.reply('Once upon a time there was a fisherman. He had a very old boat. '.repeat(20), {
    pauseMs: 50,
  });
  await say('Tell me a long story');
  await panel.getByText('Once upon').waitFor();
  await button('Stop streaming').click();
  await button('Send (Enter)').waitFor();
  await expect.poll(() => panel.getByRole('alert').count()).toBe(0);
  provider.reply('The boat sank.');
  await say('How does it end?');
  await panel.getByText('The boat sank.').waitFor();
  await expect.poll(() => listConversations()).toHaveLength(before.length + 1);
});

test('a stopped reply shows all that is kept of it, as it will after a reload', async () => {
  // Nothing shows before the end of the first sentence.
  provider.reply('Once upon a time there was a fisherman who had a very old boat and '.repeat(20), {
    pauseMs: 50,
  });
  await say('Tell me a story without an end');
  await vi.waitFor(
    async () => expect((await listConversations())[0]).toMatchObject({ messageCount: 2 }),
    9000,
  );
  await button('Stop streaming').click();
  await panel.getByText(/a fisherman who had/).waitFor();
  await panel.getByText('Stopped here.').waitFor();
});

test('a question that was stopped before the first word does not get the answer to the next', async () => {
  provider.reply('Too late.', { delayMs: 5000 });
  await say('When does the ferry leave?');
  await vi.waitFor(() => expect(provider.requests).toHaveLength(1));
  await button('Stop streaming').click();
  provider.reply('From the old pier.');
  await say('And from where?');
  await panel.getByText('From the old pier.').waitFor();
  // For so long the panel looks what was kept of the first.
  await page.waitForTimeout(2000);
  await expect.poll(() => panel.getByText('From the old pier.').count()).toBe(1);
});

test('an answer is written to its end while the user looks into another conversation', async () => {
  provider.reply('Bergen has seven mountains.');
  await say('What about Bergen?');
  await panel.getByText('seven mountains').waitFor();
  const [{ id }] = await listConversations();
  await button('Start a new conversation').click();
  provider.reply(`${'Once upon a time there was a fisherman. '.repeat(50)}The end.`, { pauseMs: 50 });
  await page.keyboard.type('Who was the fisherman?');
  await page.keyboard.press('Enter');
  await panel.getByText('Once upon').waitFor();
  await raise('lumora-load-conversation', { conversationId: id });
  await panel.getByText('seven mountains').waitFor();
  await button('Send (Enter)').waitFor();
  await expect.poll(() => panel.getByText('Once upon').count()).toBe(0);
  await button('Earlier conversations').click();
  await panel.getByRole('button', { name: /^Who was the fisherman/ }).click();
  await panel.getByText('The end.').waitFor();
  await expect.poll(() => panel.getByText('The rest of this answer has not come.').count()).toBe(0);
});

test('the search leads to the message that was found', async () => {
  provider.reply(`The harbour master is called Solveig. ${'She has much to tell. '.repeat(200)}`);
  await say('Who is the harbour master?');
  await panel.getByText('called Solveig').waitFor();
  provider.reply('Nothing else. '.repeat(300));
  await say('What else?');
  await panel.getByText('Nothing else.').waitFor();
  await button('Stop streaming').waitFor({ state: 'detached' });
  await button('Earlier conversations').click();
  await panel.getByRole('searchbox').fill('solveig');
  await panel.getByRole('search').getByText('called Solveig').click();
  await expect
    .poll(() =>
      panel
        .getByRole('article')
        .filter({ hasText: 'called Solveig' })
        .evaluate((found) => {
          const list = found.parentElement!.getBoundingClientRect();
          return Math.abs(found.getBoundingClientRect().top - list.top) < 40;
        }),
    )
    .toBe(true);
});

test('a chat that was deleted elsewhere shows no longer, and what is being written stays', async () => {
  provider.reply('At nine on Tuesday.');
  await say('When is the meeting?');
  await panel.getByText('At nine on Tuesday.').waitFor();
  await writing.fill('Half a thought');
  const [{ id }] = await listConversations();
  await server.request(`/lumora-global/conversations/${id}`, { method: 'DELETE' });
  await panel.getByText('This chat was deleted.').waitFor();
  await expect.poll(() => panel.getByText('At nine on Tuesday.').count()).toBe(0);
  await expect.poll(() => writing.inputValue()).toBe('Half a thought');
  await writing.fill('');
});

test('of a chat in which one thing was deleted elsewhere, the rest goes on showing', async () => {
  provider.reply('Tell him gently.');
  await say('Jobst has lost his pilot licence, what now?');
  await panel.getByText('Tell him gently.').waitFor();
  provider.reply('Yes, on Monday.');
  await say('Shall I ring the vet?');
  await panel.getByText('Yes, on Monday.').waitFor();
  const findMemories = async (): Promise<string[]> => {
    const { body } = await server.get('/memory-search?q=pilot');
    return [...JSON.stringify(body).matchAll(/"id":"([^"]+)"/g)].map(([, id]) => id!);
  };
  await expect.poll(findMemories).not.toEqual([]);
  await server.post('/archived-memories/delete', { ids: await findMemories(), isForgetting: true });
  await expect.poll(() => panel.getByText(/pilot licence|gently/).count()).toBe(0);
  expect(await panel.getByRole('article').allInnerTexts()).toEqual([
    expect.stringContaining('Shall I ring the vet?'),
    expect.stringContaining('Yes, on Monday.'),
  ]);
});

test('what she does on the canvas happens there', async () => {
  await server.post('/projects/create', { projectName: 'Lofoten' });
  await page.reload();
  await page.getByRole('button', { name: 'Workspace' }).click();
  await page.getByRole('menuitem', { name: 'Flows' }).click();
  const nodes = page.locator('.react-flow__node');
  await nodes.first().waitFor();
  provider.reply([{ tool: 'add_note', arguments: { content: 'Book the ferry' } }]);
  provider.reply('There you are.');
  await say('Remind me of the ferry on the canvas');
  await panel.getByText('There you are.').waitFor();
  await nodes.getByText('Book the ferry').waitFor();
  await panel.getByText('✓').waitFor();

  await page.getByRole('button', { name: 'Classic' }).click();
  provider.reply([{ tool: 'add_note', arguments: { content: 'Pack a tent' } }]);
  provider.reply('It is there.');
  await say('And of the tent');
  await panel.getByText('It is there.').waitFor();
  await page.getByRole('button', { name: 'Canvas' }).click();
  await nodes.getByText('Pack a tent').waitFor();
});

test('the screen behind the panel shows what she has changed', async () => {
  await page.getByRole('button', { name: 'Feeds' }).click();
  await page.getByRole('menuitem', { name: 'Interests' }).click();
  await page.getByText('No interests yet').waitFor();
  provider.reply([{ tool: 'add_interest', arguments: { title: 'Wooden boats' } }]);
  provider.reply('There you are.');
  await say('I like old boats, follow them for me');
  await page.getByRole('main').getByText('Wooden boats').waitFor();
  await panel.getByText('There you are.').waitFor();
});

test('an editor reads anew what a tool wrote after its reply broke off', async () => {
  const tool = { id: 't1', name: 'replace_notebook_section', args: { pageId: 'packing-list' } };
  const events = [
    { type: 'start', provider: 'anthropic', model: 'claude', conversationId: 'gc_1' },
    { type: 'tool-start', tool, textPosAtCall: 0 },
    { type: 'delta', text: 'I write it down.' },
  ];
  await page.route('**/api/lumora-global/stream', (route) =>
    route.fulfill({ contentType: 'application/x-ndjson', body: events.map(toNdjsonLine).join('') }),
  );
  const toolCalls = [{ ...tool, textPosAtCall: 0, status: 'success', result: 'Written' }];
  await page.route('**/api/lumora-global/conversations/gc_1', (route) =>
    route.fulfill({ json: { conversation: { messages: [{ role: 'assistant', toolCalls }] } } }),
  );
  const updated = page.evaluate(
    () =>
      new Promise((resolve) =>
        window.addEventListener('kestrelbay:lumora-updated-page', (event) =>
          resolve((event as CustomEvent).detail),
        ),
      ),
  );
  await say('Add socks to my packing list');
  expect(await updated).toMatchObject({ pageId: 'packing-list' });
  await panel.getByText('✓').waitFor();
  await page.unrouteAll();
});

test('a picture of the screen shows no panel, and goes with the next message', async () => {
  await button('Close').click();
  await page.evaluate((picture) => {
    const listeners: Record<string, () => void> = {};
    const panelOpacity = () => getComputedStyle(document.querySelector('[aria-modal=false]')!).opacity;
    Object.assign(window, {
      kestrelbay: {
        onPrepareScreenshot: (listener: () => void) => {
          listeners.prepare = listener;
        },
        onRestoreScreenshot: (listener: () => void) => {
          listeners.restore = listener;
        },
        async captureRendererScreenshot() {
          listeners.prepare!();
          while (panelOpacity() !== '0') await new Promise(requestAnimationFrame);
          listeners.restore!();
          return `data:image/png;base64,${picture}`;
        },
      },
    });
  }, PICTURE);
  await page.keyboard.press('Control+h');
  await button('Capture current view').click();
  await panel.getByText('Image attached — sends with next message').waitFor();
  provider.reply('A green dot.');
  await page.keyboard.type('What do you see?');
  await button('Send').dblclick();
  await panel.getByText('A green dot.').waitFor();
  expect(JSON.stringify(provider.requests.at(-1)!.body)).toContain(PICTURE);
  await expect.poll(() => panel.getByAltText('Attached').count()).toBe(0);
});

test('the keyboard opens it, writes in it and closes it, and nothing is lost', async () => {
  await writing.press('Escape');
  await panel.waitFor({ state: 'detached' });
  await page.keyboard.press('Control+h');
  await page.keyboard.press('Control+h');
  await panel.waitFor({ state: 'detached' });
  await page.keyboard.press('Control+h');
  // A word of Japanese can only be composed where the keyboard is from the first key on.
  await writing.and(page.locator(':focus')).waitFor();
  await page.keyboard.type('Half a thought');
  await page.keyboard.press('Control+h');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Lumora', exact: true }).click();
  await expect.poll(() => writing.inputValue()).toBe('Half a thought');
});

test('it stays where the user has put it', async () => {
  const header = panel.getByRole('heading', { name: 'Lumora' });
  await header.hover();
  await page.mouse.down();
  await page.mouse.move(300, 200);
  await page.mouse.up();
  const moved = await panel.boundingBox();
  expect(moved!.x).toBeLessThan(300);
  await page.reload();
  await expect.poll(() => panel.boundingBox()).toEqual(moved);
  await button('Reset chat position and size').click();
  const { height } = page.viewportSize()!;
  await expect.poll(() => panel.boundingBox()).toEqual({ x: 988, y: 80, width: 380, height: height - 100 });
});
