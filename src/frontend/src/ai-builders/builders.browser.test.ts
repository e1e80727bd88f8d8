/*
 * Drives both builders through the real interface in a browser, against a test server and a fake
 * provider that answers in place of the AI. Replies are queued before the message that will use
 * them, and a held reply lets a test act while the answer is still awaited. Server and page are
 * started once and shared, so the second test goes on in the window and with the data the first
 * has left.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';

const provider = await startFakeProvider();
// Set before the server starts below, so that its requests reach the fake provider.
Object.assign(process.env, provider.env);
afterAll(() => provider.stop());
// Begins each test with a fresh provider, on which the count of requests further down relies.
beforeEach(() => provider.reset());

const server = await startTestServer({ settings: { anthropicApiKey: 'a' } });
await server.post('/projects/create', { projectName: 'Bay' });
const page = await openInterface({ shell: server.host.shell, url: server.url });
/**
 * The exact name keeps "Delete" from also matching "Delete Node".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const conversation = page.getByRole('list', { name: 'Conversation' });

async function openView(name: string): Promise<void> {
  await button('Tools').click();
  await page.getByRole('menuitem', { name }).click();
}

async function createSession(name: string): Promise<void> {
  await button('New Builder Session').click();
  await nameSession(name);
}

/**
 * Expects the dialog to be open already. The row appears once the session is created and the list
 * reloaded, so waiting for it covers both.
 */
async function nameSession(name: string): Promise<void> {
  await page.getByRole('dialog').getByLabel('Name').fill(name);
  await page.keyboard.press('Enter');
  await page.getByRole('row', { name }).waitFor();
}

async function send(placeholder: string, message: string): Promise<void> {
  await page.getByPlaceholder(placeholder).fill(message);
  await page.keyboard.press('Enter');
}

test('a node is built by talking about it, seen before it is used, and deleted with all that belongs to it', async () => {
  await openView('Custom Nodes');
  await button('Create Your First Custom Node').click();
  const wish = page.getByRole('dialog').getByLabel('What should it show?');
  await wish.fill('Show me the waves');
  // A scripted call of the tool that writes one file of the node.
  const file = (filename: string, content: string) => ({
    tool: 'node-write-file',
    arguments: { filename, content },
  });
  // Reads a field of the tool's result; the preview further down must show "Waves: value", which
  // proves that the component ran with data.
  const component = 'export default ({ data }) => <b>Waves: {data.toolResult.data.example}</b>;';
  // The first reply speaks and calls the tool twice; the second, queued below, answers once the
  // results have gone back. The line of 120 tildes makes one argument long enough to be shortened
  // in the stored turns.
  provider.reply([
    'I write both files.',
    file('node.json', '{"name":"Sea State","version":"2.1.0","toolMapping":{"sea-state":true}}'),
    file('NodeComponent.tsx', `${component}\n// ${'~'.repeat(120)}`),
  ]);
  provider.reply('**Done.** Shall I add wind?');
  // It begins at once.
  await nameSession('Sea State');
  // The first message joins the name and the wish, and goes without another key press.
  await conversation.getByText('Sea State: Show me the waves').waitFor();

  await conversation.getByText('Shall I add wind?').waitFor();
  await conversation.getByText('NodeComponent.tsx', { exact: true }).waitFor();
  await page.getByText('v2.1.0', { exact: true }).waitFor();
  await page.frameLocator('iframe[title="Sea State visual"]').getByText('Waves: value').waitFor();
  // What later turns are told of the tools.
  const { builders } = (await server.get('/custom-node-builders/list')).body;
  const readTurns = async (): Promise<{ type: string }[]> =>
    (await server.get(`/custom-node-builders/${builders[0].id}`)).body.turns;
  // Two replies give two assistant turns, and the two tool calls give four code turns. The types
  // are sorted because their order is not the point here, and polled because storing may end after
  // the text is on screen.
  await expect
    .poll(async () => (await readTurns()).map(({ type }) => type).sort())
    .toEqual(['assistant', 'assistant', 'code', 'code', 'code', 'code', 'metadata', 'user']);
  // The dots right after a tilde show that the long argument was cut.
  expect(JSON.stringify(await readTurns())).toContain('~...');

  await button('Back to Custom Nodes').click();
  await button('Use on canvas').click();
  const onCanvas = page.locator('.react-flow__node', { hasText: 'Sea State' });
  await onCanvas.waitFor();
  // Waiting proves that there is a node; the count proves that one click made just one.
  await expect.poll(() => onCanvas.count()).toBe(1);

  await openView('Custom Nodes');
  await button('Details of Sea State').click();
  await button('Delete Node').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete Node' }).click();
  await page.getByText('No Custom Nodes Found').waitFor();
  // Deleting the node has taken its builder session along.
  expect((await server.get('/custom-node-builders/list')).body.builders).toEqual([]);
});

test('an answer stays with its session, and what was not sent can be sent again', async () => {
  await openView('MCP Servers');
  await button('MCP Server Builder').click();
  await createSession('Tides');
  await createSession('Harbours');
  const placeholder = 'Describe the MCP Server you want to build...';

  // Holds the first reply until the returned function is called. Its file name points out of the
  // folder, so the tool call is expected to fail.
  const answerFirst = provider.hold([
    { tool: 'mcp-write-file', arguments: { filename: '../index.js', content: '' } },
  ]);
  provider.reply('It is about harbours.');
  await send(placeholder, 'What is this?');
  await conversation.getByText('Thinking...').waitFor();
  // Leaves Harbours while its answer is still awaited.
  await page.getByRole('row', { name: 'Tides' }).click();
  answerFirst();
  // The box of Tides must be usable, and its conversation still empty, after the answer for
  // Harbours has been released.
  await vi.waitFor(async () => expect(await page.getByPlaceholder(placeholder).isEnabled()).toBe(true));
  await expect.poll(() => conversation.getByRole('listitem').count()).toBe(0);
  await page.getByRole('row', { name: 'Harbours' }).click();
  // The answer and the failed tool call are both found in the session that asked.
  await conversation.getByText('It is about harbours.').waitFor();
  await conversation.getByText('Tool mcp-write-file failed', { exact: true }).waitFor();

  const answerSecond = provider.hold('Depths, too.');
  await send(placeholder, 'What else?');
  // The first question took two requests, one for the tool call and one for the words, so this is
  // the third. Waiting for it makes sure that the question is on its way before the screen is
  // left.
  await vi.waitFor(() => expect(provider.requests).toHaveLength(3));
  await button('Back to MCP Servers').click();
  await button('MCP Server Builder').click();
  await page.getByRole('row', { name: 'Harbours' }).click();
  // The screen was unmounted and opened again, yet it still knows that an answer is awaited.
  await conversation.getByText('Thinking...').waitFor();
  // The question could come from the stored turns as well as from the message being sent; it must
  // be shown once, before the answer and after it.
  await expect.poll(() => conversation.getByText('What else?').count()).toBe(1);
  answerSecond();
  await conversation.getByText('Depths, too.').waitFor();
  await expect.poll(() => conversation.getByText('What else?').count()).toBe(1);

  server.host.settings.saveSettings({ anthropicApiKey: '' });
  // The setting was changed on the server, past the interface, so the page starts anew.
  await page.reload();
  await openView('MCP Servers');
  await button('MCP Server Builder').click();
  await button('New Builder Session').click();
  // The dialog tells of the missing key but still lets the session be created.
  await page.getByRole('dialog').getByText('This takes an API key of Anthropic.').waitFor();
  await page.getByRole('dialog').getByRole('textbox').last().fill('What the harbour master says');
  await nameSession('Depths');
  await conversation.getByText('Error: Anthropic API key required').waitFor();
  // The first message failed, so it is back in the box as it was sent, with the name in front.
  await expect
    .poll(() => page.getByPlaceholder(placeholder).inputValue())
    .toBe('Depths: What the harbour master says');

  // The same for a session that already has turns: the error is shown, the text returns to the
  // box, and the failed message does not stay among the turns.
  await page.getByRole('row', { name: 'Harbours' }).click();
  await send(placeholder, 'Add a tool for depths');
  await conversation.getByText('Error: Anthropic API key required').waitFor();
  await vi.waitFor(async () =>
    expect(await page.getByPlaceholder(placeholder).inputValue()).toBe('Add a tool for depths'),
  );
  await expect.poll(() => conversation.getByText('Add a tool for depths').count()).toBe(0);

  await page.getByRole('row', { name: 'Harbours' }).hover();
  await page.getByRole('row', { name: 'Harbours' }).getByRole('button', { name: 'Delete session' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  // Deleting the open session closes it, and the hint takes its place.
  await page.getByText('Select a builder session or create a new one').waitFor();
  await button('Back to MCP Servers').click();
  await page.getByRole('heading', { name: 'MCP Servers' }).waitFor();
});
