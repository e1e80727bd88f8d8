/*
 * Drives the screen in a real browser against a test server, and checks the outcome both on the
 * page and by asking the server. All tests share one server, one profile folder and one page, so
 * their order matters: the first creates the server Harbour, which later ones use. Some write
 * manifests straight into the profile folder, as a user with an editor would.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const SCRIPT = join(import.meta.dirname, '../../../../desktop/testing/fake-mcp-server.js');

const server = await startTestServer();
const page = await openInterface({ shell: server.host.shell, url: server.url });
await openScreen();
/**
 * A locator is looked up anew at each use, so it can be made here, before there is any Harbour.
 */
const card = page.locator('section', { has: page.getByRole('heading', { name: 'Harbour' }) });

test('a server runs only while the user agrees to it, and shows what it offers', async () => {
  await page.getByText('No user-installed MCP servers found.').waitFor();
  await page.getByRole('button', { name: 'Add Server' }).click();
  // A paste event made by a script inserts no text by itself, so what arrives comes from the app's
  // own handler. It has to bubble, since React listens further up. The text has a comment line as
  // well, which must not become part of the command.
  await page.getByLabel('Paste what you were given').evaluate((field, text) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text', text);
    field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  }, `# Add the harbour\n${process.execPath} ${SCRIPT}\n`);
  await page.getByLabel('Server Name').fill('Harbour');
  await page.getByRole('button', { name: 'Create Command Server' }).click();

  await card.getByRole('heading', { name: 'Harbour' }).click();
  await card.getByRole('button', { name: 'Enable' }).click();
  const question = page.getByRole('dialog');
  // The question must show the command with its argument as one full line, since this is what the
  // user agrees to.
  await expect.poll(() => question.textContent()).toContain(`access:\n${process.execPath} ${SCRIPT}\n`);
  await question.getByRole('button', { name: 'Enable' }).click();
  await card.getByText('Enabled • Running').waitFor();
  await card.getByText('Tells high water of some harbours').waitFor();
  await card.getByText('Models know it as harbour_web_search').waitFor();
  const asksFirst = card.getByRole('switch', { name: 'Ask me before it runs' });
  // The switch starts out on: the first click stops the asking, the second brings it back.
  for (const isAsked of [false, true]) {
    await asksFirst.click();
    const readOffers = async () => (await server.get('/mcp-server-tools/harbour')).body.offers;
    // Polled, because the click returns before the choice has been saved.
    await expect.poll(readOffers).toContainEqual({ name: 'die', offeredAs: 'die', asksFirst: isAsked });
  }

  await card.getByRole('button', { name: 'Disable' }).click();
  await card.getByText('Discovered • Not enabled').waitFor();
  // What the server offered must leave the card once it is stopped; the next line checks that it
  // has also left the list of running servers.
  await expect.poll(() => card.getByText('tide-table').count()).toBe(0);
  expect((await server.get('/mcp-server-status')).body.userServers).toEqual([]);
});

test('the user is asked about what the manifest says now, not when it was listed', async () => {
  const manifest = join(server.profileDir, 'mcp-servers', 'harbour', 'mcp.json');
  const stored = await readFile(manifest, 'utf8');
  // Changes only the arguments, behind the back of the screen, which has listed the old ones.
  await writeFile(manifest, JSON.stringify({ ...JSON.parse(stored), args: ['other.js'] }));
  await card.getByRole('button', { name: 'Enable' }).click();
  const question = page.getByRole('dialog');
  await question.getByText(`${process.execPath} other.js`).waitFor();
  // Cancelled, so that nobody has agreed to `other.js`, and then the old manifest is put back for
  // the tests that follow.
  await question.getByRole('button', { name: 'Cancel' }).click();
  await writeFile(manifest, stored);
});

test('a server that cannot be used says why, until its file is mended', async () => {
  const folder = join(server.profileDir, 'mcp-servers', 'lighthouse');
  const write = (manifest: object) => writeFile(join(folder, 'mcp.json'), JSON.stringify(manifest));
  await mkdir(folder);
  // Leaves out `version`, the field that the message must name. Nothing is pressed here or after
  // the mending below: the screen has to notice the file by itself.
  await write({ name: 'Lighthouse', transport: 'command', command: 'node' });
  await page.getByText('Its mcp.json cannot be used • Missing required field: version').waitFor();
  await write({ name: 'Lighthouse', version: '1', transport: 'command', command: 'node' });
  await page.getByRole('heading', { name: 'Lighthouse' }).waitFor();
});

test('typed values outlive a rescan, and values that cannot be read cannot be replaced', async () => {
  await card.getByRole('button', { name: '+ Add Variable' }).click();
  // No field is clicked before typing, here or after Enter. The text arrives only if the focus
  // moves to the name field, and then to the value field of the new row.
  await page.keyboard.type('HARBOUR_TOKEN');
  await page.keyboard.press('Enter');
  const value = card.getByLabel('Value of HARBOUR_TOKEN');
  await page.keyboard.type('a secret');
  await page.getByRole('button', { name: 'Rescan & Restart' }).click();
  await page.getByText('Scanned 1 MCP server manifest(s)').last().waitFor();
  // The value has not been saved yet, so it can only have lasted in the form.
  await expect.poll(() => value.inputValue()).toBe('a secret');
  await card.getByRole('button', { name: 'Save Environment Variables' }).click();
  await page.getByText('Environment variable metadata saved.').waitFor();
  expect((await server.get('/mcp-server-env/harbour')).body.envVars).toEqual({ HARBOUR_TOKEN: 'a secret' });

  // From here on the page gets an error in place of Harbour's variables. The route is not taken
  // away again, but it fits no other server.
  await page.route('**/api/mcp-server-env/harbour', (route) =>
    route.fulfill({ status: 500, json: { error: 'The file is damaged' } }),
  );
  // Leaving the screen and coming back makes it read the variables anew, and so meet the error.
  await page.getByRole('button', { name: 'Home' }).click();
  await openScreen();
  await card.getByRole('heading', { name: 'Harbour' }).click();
  await card.getByText('The file is damaged').waitFor();
  // The pattern fits both the button that adds and the one that saves: with neither there, unread
  // values cannot be overwritten.
  await expect.poll(() => card.getByRole('button', { name: /Variable/ }).count()).toBe(0);
});

test('a server that needs packages gets them, and runs', async () => {
  const folder = join(server.profileDir, 'mcp-servers', 'tides');
  // `index.js` needs `moon`, which `require` finds only after npm has installed it from the folder
  // beside it, so no registry is needed. Resuming the standard input keeps the program alive, or
  // it would end before it could be seen running.
  const files = {
    'mcp.json': { name: 'Tides', version: '1.0.0', entry: 'index.js' },
    'index.js': "require('moon'); process.stdin.resume();",
    'package.json': { dependencies: { moon: 'file:./moon' } },
    'moon/package.json': { name: 'moon', version: '1.0.0' },
    'moon/index.js': '',
  };
  // Makes `tides` and `tides/moon` in one go; both must exist before the files are written.
  await mkdir(join(folder, 'moon'), { recursive: true });
  for (const [name, content] of Object.entries(files)) {
    await writeFile(join(folder, name), typeof content === 'string' ? content : JSON.stringify(content));
  }
  await page.getByRole('button', { name: 'Rescan & Restart' }).click();
  const tides = page.locator('section', { has: page.getByRole('heading', { name: 'Tides' }) });
  await tides.getByRole('heading', { name: 'Tides' }).click();
  await tides.getByRole('button', { name: 'Install Packages' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Install & Enable' }).click();
  await tides.getByText('npm install exited with code 0').waitFor();
  await tides.getByText('Enabled • Running').waitFor();
  await tides.getByRole('button', { name: 'Install Again' }).waitFor();
});

/**
 * Declared at the end but called near the top, which works because function declarations are
 * hoisted. `exact` keeps other buttons with “Tools” in their name from matching.
 */
async function openScreen() {
  await page.getByRole('button', { name: 'Tools', exact: true }).click();
  await page.getByRole('menuitem', { name: 'MCP Servers' }).click();
}
