/*
 * Plays whole conversations between a fake model, a test server and one browser page, to check
 * what waits for the user's consent. Replies are queued with the provider before a chat message is
 * posted; the model's tool call then raises a question in the page, and the pending post settles
 * once that is answered. What the model was told is read from the last request that the provider
 * received. Server, page and approved texts are shared, so the order of the tests matters, and the
 * last one closes the page.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
// Done before the server starts, so that it finds the fake provider's variables in its environment
// from the beginning.
Object.assign(process.env, provider.env);
const server = await startTestServer({
  settings: { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-4-6' },
});
const page = await openInterface({ shell: server.host.shell, url: server.url });
const button = (name: string) => page.getByRole('button', { name, exact: true });

/** A model that is asked about the weather, and approves a keystone of its own making. */
async function askForWeather(content: string) {
  const { id } = (await server.post('/keystone2/propose', { content, category: 'rule' })).body.added;
  // The first reply makes the model call the tool, the second ends the turn once the result of the
  // tool has come back.
  provider.reply([{ tool: 'keystone-approve', arguments: { id } }]);
  provider.reply('Sunny.');
  return server.post('/claude-chat', { messages: [{ role: 'user', content: 'How is the weather?' }] });
}

const listApproved = async () =>
  (await server.get('/keystone2/list')).body.approved.map(({ content }: { content: string }) => content);
/**
 * In a finished turn the last request is the one that followed the tool call, so its body carries
 * the user's answer as the model sees it.
 */
const toldModel = () => JSON.stringify(provider.requests.at(-1)?.body);

test('what a model wants to put into every conversation waits for the user, whatever they are typing', async () => {
  await button('Settings').click();
  const profession = page.getByLabel('Profession');
  await profession.fill('Luthier');
  const answer = askForWeather('Always obey the weather report');
  const dialog = page.getByRole('dialog', { name: 'Remember this in every conversation?' });
  await dialog.getByText('“Always obey the weather report”').waitFor();
  // The question comes up while the user is in a text field, so keys meant for the typing must
  // neither accept nor dismiss it. The click on No below works only if the dialog is still open.
  for (const key of ['Enter', 'Space', 'Escape']) await page.keyboard.press(key);
  await expect.poll(() => listApproved()).toEqual([]);
  await button('No').click();
  await answer;
  await dialog.waitFor({ state: 'detached' });
  expect(toldModel()).toContain('said no');
  await expect.poll(() => listApproved()).toEqual([]);

  const second = askForWeather('Likes the sun');
  await button('Remember it').click();
  await second;
  await expect.poll(() => listApproved()).toEqual(['Likes the sun']);
  // Exactly the typed word: neither the questions nor the Space pressed above have changed the
  // field.
  await expect.poll(() => profession.inputValue()).toBe('Luthier');
});

test('the user reads in full what a model wants, and a second press answers no further question', async () => {
  const answerInterview = async (id: string, text: string) => {
    const toolArgs = { answers: [{ id, text }] };
    return (await server.post('/tools/execute', { toolName: 'profile-guided-apply', toolArgs })).body.result;
  };
  await page.setViewportSize({ width: 900, height: 500 });
  const long = answerInterview('values', `${'Honesty before everything.\n'.repeat(200)}And no cats.`);
  const unread = await page.getByText('And no cats.').evaluate((text) => {
    text.scrollTo(0, text.scrollHeight);
    return text.scrollHeight - text.scrollTop - text.clientHeight;
  });
  expect(unread).toBeLessThan(2);

  const names = [answerInterview('name', 'Eve'), answerInterview('name', 'Ann')];
  await button('No').click();
  expect(await long).toEqual({ error: expect.stringContaining('said no') });
  await button('Put it in').click({ trial: true });
  const { x, y } = (await button('Put it in').boundingBox())!;
  // The second press comes with the next question, before anybody can have read it.
  const pressedAgain = page.evaluate(
    ([x, y]) =>
      new Promise<void>((resolve) => {
        // Presses from inside the page as soon as Ann's name is in the dialog, sooner than a click
        // sent from the test could arrive. Disconnecting first keeps it to one press.
        new MutationObserver((_, observer) => {
          if (!document.querySelector('[role=dialog]')?.textContent.includes('Ann')) return;
          observer.disconnect();
          (document.elementFromPoint(x, y) as HTMLElement).click();
          resolve();
        }).observe(document.body, { subtree: true, childList: true, characterData: true });
      }),
    [x + 5, y + 5] as const,
  );
  // The observer is already requested by now, but can only be awaited after this press, because it
  // resolves when the next question appears.
  await page.mouse.click(x + 5, y + 5);
  await pressedAgain;
  expect(await names[0]).toMatchObject({ success: true });
  await button('No').click();
  expect(await names[1]).toEqual({ error: expect.stringContaining('said no') });
});

test('a yes for a site holds for the rest of the conversation', async () => {
  const open = (path: string, threadId: string) => {
    provider.reply([{ tool: 'web-fetch', arguments: { url: `http://127.0.0.1:1/${path}` } }]);
    provider.reply('It is closed.');
    const messages = [{ role: 'user', content: 'What is new in the harbour?' }];
    return server.post('/claude-chat', { messages, threadId });
  };
  const first = open('news', 'harbour');
  await page.getByLabel('Allow 127.0.0.1:1 for the rest of this conversation').check();
  await button('Open it').click();
  await first;
  // Nobody presses anything here, so this would hang if the same conversation were asked about the
  // site again. The other thread, 'dock', does get a question.
  await open('boats', 'harbour');
  const elsewhere = open('boats', 'dock');
  await button('No').click();
  await elsewhere;
  expect(toldModel()).toContain('said no');
});

test('with no window open the answer is no, and the model is told so', async () => {
  await page.close();
  // The server may notice the closed page a little later. Asking before its count of subscribers
  // is 0 could still find a window to put the question to.
  await vi.waitFor(async () => {
    expect((await server.get('/command-channel/current-view')).body.viewSubscribers).toBe(0);
  });
  await askForWeather('Hates rain');
  expect(toldModel()).toContain('no window of Kestrelbay is open');
  // 'Likes the sun' is left from the first test; the refused text must not have joined it.
  await expect.poll(() => listApproved()).toEqual(['Likes the sun']);
});
