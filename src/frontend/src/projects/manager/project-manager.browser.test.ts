/*
 * Drives the project screen in a real browser against a test server with a profile of its own.
 * Server, page and data are shared by all tests, which build on each other in order: the category
 * made in the first one is opened again in a later one. What the interface cannot easily produce
 * is written to the profile folder or posted to the server, and results are checked both on the
 * page and on the server.
 */
import { mkdir, readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer();
const create = async (projectName: string) => (await server.post('/projects/create', { projectName })).body;
const trip = await create('Alpine trip');
await create('Boat');
const graphs = join(server.profileDir, 'memories', 'flow', 'graphs');
await mkdir(graphs, { recursive: true });
const node = { id: 'n1', type: 'note', position: { x: 0, y: 0 }, data: { content: 'Bring the crampons' } };
// The file bears the id of the graph that came with the project, which ties the note to “Alpine
// trip”. It is written before the page opens.
await writeFile(join(graphs, `${trip.primaryGraphId}.json`), JSON.stringify({ nodes: [node], edges: [] }));

const page = await openInterface({ shell: server.host.shell, url: server.url });
await openScreen();
const projects = page.getByRole('grid', { name: 'Projects' });
/**
 * Asks the server itself, so that a check does not rest on what the page happens to show.
 */
const listed = async () => (await server.get('/projects/list?includeArchived=true')).body;

async function openScreen() {
  await page.getByRole('button', { name: 'Workspace', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Projects' }).click();
}

/**
 * A string name matches any part of the accessible name, regardless of case, so it must fit a
 * single row of the grid.
 */
async function choose(project: string, action: string) {
  const row = projects.getByRole('row', { name: project });
  await row.hover();
  await row.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: action }).click();
}

test('a project is renamed, grouped, put away and deleted', async () => {
  await choose('Boat', 'Rename');
  const name = page.getByRole('textbox', { name: 'Name' });
  // Differs from “Alpine trip” in case alone and is still refused. The field stays open, and the
  // next name goes into it.
  await name.fill('alpine TRIP');
  await page.keyboard.press('Enter');
  await page.getByText('already exists').waitFor();
  await name.fill('Sailing');
  await page.keyboard.press('Enter');

  // A locator is looked up anew at each use, so this one still finds the row later, in the
  // archive.
  const sailing = projects.getByRole('row', { name: 'Sailing' });
  await choose('Sailing', 'Categories');
  await page.getByRole('textbox', { name: 'New category' }).fill('Water');
  await page.keyboard.press('Enter');
  // Creating the category from the dialog must also tick it for the project. Waiting for the tick
  // keeps the dialog from being closed too early.
  await page.getByRole('checkbox', { name: 'Water' }).and(page.locator(':checked')).waitFor();
  await page.getByRole('button', { name: 'Done' }).click();
  await page.getByRole('row', { name: 'Water' }).click();
  // The category holds one of the two projects.
  await expect.poll(() => projects.getByRole('row').count()).toBe(1);

  // The dialog goes on with a project that leaves the list behind it.
  await choose('Sailing', 'Categories');
  const water = page.getByRole('checkbox', { name: 'Water' });
  await water.click();
  // Each state is awaited before the next click, or the second click could meet a box that has not
  // changed yet.
  await water.and(page.locator(':not(:checked)')).waitFor();
  await water.click();
  await water.and(page.locator(':checked')).waitFor();
  await page.getByRole('button', { name: 'Done' }).click();

  await choose('Sailing', 'Archive');
  // The open group is still “Water”: an archived project leaves its category's list although it
  // keeps the category.
  await page.getByText('No projects here').waitFor();
  await page.getByRole('row', { name: 'Archived' }).click();
  await sailing.click();
  await page.locator('#kestrelbay-topbar').getByRole('button', { name: 'Sailing' }).waitFor();
  await openScreen();
  await page.getByRole('row', { name: 'Archived' }).click();
  await choose('Sailing', 'Delete');
  // Taken before the deletion and compared in full afterwards, so a changed time of last use in
  // the remaining project would fail the test.
  const others = (await listed()).filter(({ name }: { name: string }) => name !== 'Sailing');
  // The wait starts before the click, since a response that came earlier than the wait would be
  // missed.
  const isNextOpen = page.waitForResponse('**/api/project-workspace/ensure');
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('No projects here').waitFor();
  // That the next project opens by itself is no use of it.
  await isNextOpen;
  const rescued = join(server.profileDir, 'memories', '.graph-recovery');
  // Deleting a project leaves one rescue copy behind, which goes when the user asks for it.
  expect(await readdir(rescued)).toHaveLength(1);
  await page.getByRole('button', { name: 'Erase them' }).click();
  await page.getByText('The rescue copies are erased.').waitFor();
  expect(await readdir(rescued)).toEqual([]);
  await page.evaluate(() => fetch('/api/projects/list'));
  await expect.poll(() => listed()).toEqual(others);
  expect(others).toMatchObject([{ name: 'Alpine trip' }]);
});

test('a project is found by what was said in it', async () => {
  // The word stands in the note and in no project name, so the pane has to turn to the
  // conversations without being told.
  await page.getByRole('searchbox', { name: 'Search all projects' }).fill('crampons');
  await page.getByText('No project has this name, but it was said here:').waitFor();
  await page.getByRole('row', { name: 'Alpine trip' }).click();
  await page.locator('.react-flow').waitFor();
});

test('typing on after Tab costs no shared note, and the user hears that no model could sum them up', async () => {
  await openScreen();
  await page.getByRole('button', { name: 'New category' }).click();
  const dialog = page.getByRole('dialog', { name: 'New category' });
  await dialog.getByLabel('Name').fill('Family');
  await dialog.getByRole('button', { name: 'Add note' }).click();
  await page.keyboard.type('Emil');
  await page.keyboard.press('Tab');
  await page.keyboard.type('No nuts');
  await page.keyboard.press('Tab');
  await page.keyboard.type(' and no eggs');
  // After the second Tab the typed words do not end up in the text: the note's title field is
  // gone, and undoing brings the note back with “No nuts” unchanged.
  await expect.poll(() => dialog.getByLabel('Title of note').count()).toBe(0);
  await page.keyboard.press('Control+z');
  await dialog.getByLabel('Title of note 1').waitFor();
  expect(await dialog.getByLabel('Text of note 1').inputValue()).toBe('No nuts');
  await dialog.getByRole('button', { name: 'Create' }).click();
  await page.getByText('The notes of “Family” are saved, but no model could sum them up.').waitFor();
});

test('an empty category leaves all projects in reach of the canvas, and takes in a new one', async () => {
  await openScreen();
  // “Water” is empty because its one project was deleted in the first test. The canvas follows the
  // same choice, yet its picker must still offer “Alpine trip”.
  await page.getByRole('row', { name: 'Water' }).click();
  await page.getByText('No projects here').waitFor();
  await page.getByRole('button', { name: 'Workspace', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Flows' }).click();
  await page.locator('#kestrelbay-topbar').getByRole('button', { name: 'Alpine trip' }).click();
  await page.getByRole('menuitem', { name: 'Alpine trip' }).click();

  await openScreen();
  // “Water” is still the open group, so the new project is created in it and shows up there on
  // return.
  await page.getByRole('button', { name: 'New Project' }).click();
  await page.getByPlaceholder('Enter project name...').fill('Canoe');
  await page.keyboard.press('Enter');
  await page.locator('#kestrelbay-topbar').getByRole('button', { name: 'Canoe' }).waitFor();
  await openScreen();
  await projects.getByRole('row', { name: 'Canoe' }).waitFor();
});

test('with a deleted project goes what was said there, and what came of it only once it was named', async () => {
  const { id, primaryGraphId: graphId } = await create('Client');
  const memory = join(server.profileDir, 'memories', id);
  // Without the recursive option this fails if the folder exists already.
  await mkdir(memory);
  // The tag and the folder both carry the project id, while the to-do and the idea below refer to
  // the graph id.
  const said = { id: 'm1', type: 'chat', content: 'The Bow case', tags: [`project:${id}`] };
  await writeFile(join(memory, '2026-01.jsonl'), `${JSON.stringify(said)}\n`);
  await server.post('/todos', { text: 'Call Ms Bow', conversationId: graphId });
  await server.post('/ideas', { summary: 'A book on the Bow case', sourceConversationId: graphId });
  // The project was created past the page, which has to load the list again.
  await page.reload();
  await openScreen();
  await page.getByRole('row', { name: 'All', exact: true }).click();
  await choose('Client', 'Delete');
  // Exact, because “Delete” would also match longer names such as “Delete 1 memory”.
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await page.getByRole('button', { name: 'Delete 1 memory' }).click();
  // The to-do must be named on the page before the button that deletes it together with the idea
  // is pressed.
  await page.getByText('• To-do: Call Ms Bow').waitFor();
  await page.getByRole('button', { name: 'Delete all 2' }).click();
  await page.getByText('All 2 deleted.').waitFor();
  expect((await server.get('/todos')).body.todos).toEqual([]);
});

test('of many projects that are deleted together, one that cannot go keeps none of the others', async () => {
  const [first, stuck, last] = [await create('Copy 1'), await create('Copy 2'), await create('Copy 3')];
  await page.getByRole('row', { name: 'All' }).first().click();
  await page.getByRole('searchbox').fill('Copy');
  await page.getByRole('checkbox', { name: 'Select all' }).click();
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  const refusal = { status: 500, json: { error: 'Its folder is in use' } };
  // Answers for the server on the path of the second project alone; the requests for the other two
  // go through.
  await page.route(`**/api/projects/${stuck.id}`, (route) => route.fulfill(refusal));
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await page.getByText('Not all projects were deleted: Its folder is in use (Copy 2)').waitFor();
  const ids = (await listed()).map(({ id }: { id: string }) => id);
  // The last copy must be gone as well, which shows that the work went on after the refusal.
  expect([first, stuck, last].filter(({ id }) => ids.includes(id))).toEqual([stuck]);
  await page.unrouteAll();
});
