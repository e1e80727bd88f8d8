import { expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer();
await server.post('/projects/create', { projectName: 'Alpine trip' });
const page = await openInterface({ shell: server.host.shell, url: server.url });
const button = (name: string) => page.getByRole('button', { name, exact: true });

async function typeProjectName(name: string) {
  await page.evaluate(() => window.dispatchEvent(new Event('kestrelbay:new-project')));
  await page.getByPlaceholder('Enter project name...').fill(name);
}

test('a project that cannot be created costs neither its name nor what is on the screen', async () => {
  await button('Settings').click();
  const profession = page.getByLabel('Profession');
  await profession.fill('Luthier');
  await typeProjectName('Alpine trip');
  await page.keyboard.press('Enter');
  await page.getByText('Error creating project: ').waitFor();
  await expect.poll(() => page.getByPlaceholder('Enter project name...').inputValue()).toBe('Alpine trip');
  await expect.poll(() => profession.inputValue()).toBe('Luthier');
});

test('what one person types into a field is offered to nobody else', async () => {
  await typeProjectName('Clinic');
  await page.locator('input:focus[autocomplete=off]').waitFor();
  await page.keyboard.press('Escape');
});

test('a field that takes only part of a text says what it has left out', async () => {
  await page.evaluate(() =>
    window.dispatchEvent(new CustomEvent('kestrelbay:switch-view', { detail: { view: 'todos' } })),
  );
  await page.getByLabel('New to-do').focus();
  await page.keyboard.insertText(`${'-'.repeat(2000)}NEVER NAME MY CHILDREN`);
  await page
    .getByText('There is room for 2,000 characters here. Left out: 22, from “NEVER NAME MY CHILDREN” on')
    .waitFor();
  await page.getByLabel('New to-do').fill('');
});

test('sending a notice away leaves the dialog beside it open', async () => {
  await typeProjectName('Alpine trip');
  await page.keyboard.press('Enter');
  await typeProjectName('Alpine trip 2');
  await page.getByLabel('Dismiss').last().click();
  await expect.poll(() => page.getByPlaceholder('Enter project name...').inputValue()).toBe('Alpine trip 2');
  await button('Cancel').click();
});

test('a press beside the name of a new project leaves the cursor there, and the keyboard ends where it began', async () => {
  await button('Settings').focus();
  await typeProjectName('Alpine');
  await page.getByRole('heading', { name: 'Create New Project' }).click();
  await page.keyboard.type(' hut');
  await expect.poll(() => page.getByPlaceholder('Enter project name...').inputValue()).toBe('Alpine hut');
  await page.keyboard.press('Escape');
  await button('Settings').and(page.locator(':focus')).waitFor();
});

test('a screen opens without a ring around its menu; whoever closes the menu by keyboard goes on from there', async () => {
  const ring = button('Tools').and(page.locator(':focus-visible'));
  await button('Tools').click();
  await page.getByRole('menuitem', { name: 'Mobile Sync' }).click();
  await page.getByRole('heading', { name: 'Mobile Sync' }).waitFor();
  await expect.poll(() => ring.count()).toBe(0);
  await button('Tools').press('Enter');
  await page.getByRole('menu').press('Escape');
  await page.getByRole('menu').waitFor({ state: 'detached' });
  await ring.waitFor();
});

test('one question may lead to the next', async () => {
  await page.evaluate(() => {
    const ask = (message: string, onConfirm?: () => void) =>
      window.dispatchEvent(new CustomEvent('kestrelbay:confirm', { detail: { message, onConfirm } }));
    ask('Delete the trip?', () => ask('And its photos?'));
  });
  await button('Delete').click();
  await page.getByText('And its photos?').waitFor();
  await button('Cancel').click();
});

test('a question goes away with the screen that has asked it', async () => {
  await page.evaluate(() =>
    window.dispatchEvent(new CustomEvent('kestrelbay:confirm', { detail: { message: 'Delete all?' } })),
  );
  const question = page.getByRole('dialog', { name: 'Delete all?' });
  await question.waitFor();
  await server.post('/command-channel/switch-view', { view: 'memos' });
  await question.waitFor({ state: 'detached' });
});

test('a screen that cannot be drawn leaves all others in reach', async () => {
  await page.route('**/api/interests?*', (route) => route.fulfill({ json: { items: [null] } }));
  await button('Feeds').click();
  await page.getByRole('menuitem', { name: 'Interests' }).click();
  await page.getByRole('heading', { name: 'Something went wrong' }).waitFor();
  await page.unrouteAll();
  await button('Tools').click();
  await page.getByRole('menuitem', { name: 'Mobile Sync' }).click();
  await page.getByRole('heading', { name: 'Mobile Sync' }).waitFor();
});

test('projects that cannot be read do not pass for lost', async () => {
  await page.route('**/api/projects/list*', (route) => route.abort());
  await page.reload();
  await openFlows();
  await page.getByText("Your projects could not be loaded. Kestrelbay's server does not answer").waitFor();
  await page.unrouteAll();
  await button('Try again').click();
  await page.locator('.react-flow').waitFor();
});

test('a new project begins anew, also under the name of a deleted one', async () => {
  const memo = page.locator('.react-flow__node-memo');
  await button('+ Memo').click();
  await memo.waitFor();
  await vi.waitFor(async () => {
    const { body } = await server.get('/graph/alpine-trip');
    expect(body.graph.nodes).toContainEqual(expect.objectContaining({ type: 'memo' }));
  });
  const second = await page.context().newPage();
  await second.goto(page.url());
  await second.getByRole('button', { name: 'Alpine trip' }).first().click();
  await second.locator('.react-flow__node-memo').waitFor();
  await button('Delete Project').click();
  await button('Delete').click();
  await page.getByText('Project deleted successfully.').waitFor();
  await button('Keep them').click();
  for (const window of [page, second])
    await window.locator('.react-flow__node-memo').waitFor({ state: 'detached' });
  await second.close();
  await typeProjectName('Alpine trip');
  await page.keyboard.press('Enter');
  await page.locator('.react-flow__node').first().waitFor();
  await expect.poll(() => memo.count()).toBe(0);
});

test('what is left of a deleted project is asked about again when the application ended before the answer', async () => {
  const describe = (id: string, name: string) => ({ id, name, folderName: id });
  const madeThere = [{ kind: 'todo', id: 'todo_oars', text: 'Buy oars' }];
  const unused = { memoryCount: 0, hasRescueCopies: true, madeThere: [] };
  const left = [
    { ...unused, deletedProject: describe('soup', 'Soup') },
    { ...unused, deletedProject: describe('shed', 'Shed'), memoryCount: 2, graphId: 'shed' },
    { ...unused, deletedProject: describe('boat', 'Boat'), hasRescueCopies: false, madeThere },
    { ...unused, deletedProject: describe('bread', 'Bread') },
  ];
  await page.route('**/api/projects/open-questions', (route) => route.fulfill({ json: left }));
  await page.reload();
  await page.getByText('You have deleted “Shed”. Your memory still holds 2 memories').waitFor();
  const answer = page.waitForRequest('**/api/projects/keep');
  await button('Keep them').click();
  expect((await answer).postDataJSON()).toEqual({ projectIds: ['shed'] });
  await page.getByText('You have deleted “Boat”. Models are still told of this').waitFor();
  await button('Keep it').click();
  // After an import there may be thousands of such canvases.
  await page.getByText('You have deleted 2 projects. What was in 2 projects still lies').waitFor();
  await button('Keep them').click();
  await page.unrouteAll();
});

test('a canvas is saved on for whoever comes back to it before the next screen has loaded', async () => {
  let loadNotebook = async () => {};
  await page.route('**/notebook-view-*.js', (route) => {
    loadNotebook = () => route.continue();
  });
  await button('Content').click();
  await page.getByRole('menuitem', { name: 'Notebook' }).click();
  await page.locator('.react-flow').waitFor({ state: 'hidden' });
  await openFlows();
  await button('+ Memo').click();
  await vi.waitFor(async () => {
    const { body } = await server.get('/graph/alpine-trip');
    expect(body.graph.nodes).toContainEqual(expect.objectContaining({ type: 'memo' }));
  });
  await loadNotebook();
  await page.unrouteAll();
});

test('a project that an agent has made is there at once', async () => {
  await button('Home').click();
  await vi.waitFor(async () => {
    expect((await server.get('/command-channel/current-view')).body.viewSubscribers).toBe(1);
  });
  await server.post('/projects/create', { projectName: 'Made elsewhere' });
  await page.getByRole('button', { name: /^Made elsewhere/ }).waitFor();
});

test('an answer that a reload breaks off is not blamed on the server', async () => {
  server.host.settings.saveSettings({ anthropicApiKey: 'sk-ant-test' });
  await page.reload();
  await openFlows();
  await page.route('**/api/claude-chat/stream', () => {});
  const asked = page.waitForRequest('**/api/claude-chat/stream');
  const box = page.getByPlaceholder(/^Type your message/).last();
  await box.fill('Which hut is open in May?');
  await box.press('Enter');
  await asked;
  await page.reload();
  await openFlows();
  await page.getByText('The window was reloaded or closed').first().waitFor({ state: 'attached' });
});

async function openFlows() {
  await button('Workspace').click();
  await page.getByRole('menuitem', { name: 'Flows' }).click();
}
