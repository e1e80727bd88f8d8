/*
 * Drives the canvas in a real browser and checks what the user sees against what the server is
 * sent. A test opens its page through `openTrip`, which starts from one small graph and a set of
 * server answers that the test can replace. Answers are functions run at the request, so a test
 * can change a variable midway to make the server behave differently, or collect request bodies to
 * compare later. The page reacts in its own time, so checks wait or poll where the result may come
 * late.
 */
import { text as readText } from 'node:stream/consumers';
import type { Page, Route } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { SavedGraph } from '#shared/graph/graph-records.js';
import { CLAUDE_PREFERRED, keysOf } from '../testing/provider-answers.js';

/**
 * The two spaces matter: the browser folds them into one in the button's name, and the exported
 * file must have a single underscore, as in `Spring_trip`.
 */
const PROJECTS = [{ id: 'test-project', name: 'Spring  trip', createdAt: '2026-01-01' }];

/**
 * Makes an answer that fails with status 500; the tests then look for its message on the page.
 */
const refuse = (error: string) => (route: Route) => route.fulfill({ status: 500, json: { error } });

/**
 * The tool result is the text that an export must leave out, the label is what the question before
 * deleting quotes, and several tests refer to the id.
 */
const SEARCH = {
  id: 'tool',
  type: 'toolCall',
  position: { x: 0, y: 0 },
  data: { toolName: 'memory-search', toolResult: 'What the user once said', label: 'Search' },
};

async function openTrip(
  answers: Record<string, (route: Route) => unknown> = {},
  trip: SavedGraph = { nodes: [SEARCH], edges: [] },
) {
  // Handed to the page and to the test alike, so that a test can read here what the page has saved
  // under another id.
  const graphs = { trip };
  const page = await openCanvas({
    graphs,
    answers: {
      '/api/projects/list': () => PROJECTS,
      '/api/health/providers': () => keysOf('anthropic'),
      '/api/model-info': () => CLAUDE_PREFERRED,
      ...answers,
    },
  });
  // A test may act at once, as the graph is drawn by then. A graph without nodes would wait here
  // until it times out.
  await nodesOf(page).first().waitFor();
  return { page, graphs };
}

/** Patient, as the browser shares the machine with other tests. */
const until = (isSo: () => boolean | Promise<boolean>) => vi.waitUntil(isSo);
const nodesOf = (page: Page) => page.locator('.react-flow__node');
/**
 * A text must match the whole name, or `Delete` would also find `Delete template`. For a pattern,
 * `exact` has no effect.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

async function choose(page: Page, menu: string, entry: string): Promise<void> {
  await button(page, menu).click();
  await page.getByRole('menuitem', { name: entry }).click();
}
/**
 * The entry names the present state, so this works only while the bar is hidden. It is hidden
 * again after a reload, as its visibility is not stored.
 */
const showModels = (page: Page) => choose(page, 'Toggles', 'Model Selection Off');

test('a graph goes out without its tool results, and comes back as a project of its own', async () => {
  const created: unknown[] = [];
  const { page, graphs } = await openTrip({
    '/api/projects/create'(route) {
      created.push(route.request().postDataJSON());
      // The imported graph has to be saved under this `primaryGraphId`, which is where the end of
      // the test looks for it.
      return { id: 'p2', name: 'Back again', primaryGraphId: 'back' };
    },
  });
  await button(page, 'Spring trip').waitFor();
  await button(page, 'Export').click();
  // Leaving the dialog by Escape must not spoil the next export. The wait keeps the second click
  // from meeting the dialog that is still closing.
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await button(page, 'Export').click();
  // The wait begins before the click, or a quick download could be missed. The button is sought
  // within the dialog because the one that opens it has the same name.
  const downloading = page.waitForEvent('download');
  await page.getByRole('dialog').getByRole('button', { name: 'Export' }).click();
  const download = await downloading;
  expect(download.suggestedFilename()).toBe('flow-project-Spring_trip.json');
  const text = await readText(await download.createReadStream());
  expect(text).not.toContain('What the user once said');

  const importFile = (content: string) =>
    page.locator('input[type=file]').setInputFiles({
      name: 'Back again.json',
      mimeType: 'application/json',
      buffer: Buffer.from(content),
    });
  // Here `nodes` is no array and `edges` is absent. The file must be refused before a project is
  // created, so `created` is still empty.
  await importFile('{"nodes":{}}');
  await page.getByText('Invalid graph file (must contain nodes and edges arrays)').waitFor();
  await button(page, 'OK').click();
  expect(created).toEqual([]);

  // The exported text itself goes back in: the project takes its name from the file without
  // `.json`, the one omitted result is counted, and the saved graph equals the file.
  await importFile(text);
  await page.getByText('Graph imported successfully as new project: "Back again"').waitFor();
  await page.getByText('1 tool result(s) were omitted.').waitFor();
  expect(created).toEqual([{ projectName: 'Back again' }]);
  expect(graphs.back).toEqual(JSON.parse(text));
});

test('the palette adds nodes, and stays where the user puts it, within the window', async () => {
  const { page } = await openTrip();
  await button(page, '+ Claude').dblclick();
  // One node from the graph and one for each click of the double click make three.
  await until(async () => (await nodesOf(page).count()) === 3);
  const [, first, second] = await nodesOf(page).all();
  // Below the first, its answer will stand.
  await until(async () => {
    // The second must stand further to the side than the first is wide; directly below it the
    // distance would be 0.
    const { x, width } = (await first!.boundingBox())!;
    return Math.abs((await second!.boundingBox())!.x - x) > width;
  });
  // The server reports a key for Anthropic alone, so the palette offers no GPT node.
  await expect.poll(() => button(page, '+ GPT').count()).toBe(0);

  const palette = page.getByRole('region', { name: 'Node palette' });
  const left = async () => Math.round((await palette.boundingBox())!.x);
  const grip = button(page, /^Move Node palette/);
  await grip.focus();
  const before = await left();
  await page.keyboard.press('ArrowRight');
  // One key press is a step of 16 pixels, counted from where the bar is shown, even though it had
  // no stored position yet.
  await until(async () => (await left()) === before + 16);
  await grip.hover();
  await page.mouse.down();
  // Far beyond the window's right edge. The grip has captured the pointer, so the moves still
  // arrive, and the position is clamped to the bar's area.
  await page.mouse.move(5000, 500, { steps: 3 });
  await page.mouse.up();
  await until(async () => (await left()) > before + 16);
  await until(async () => {
    const { x, width } = (await palette.boundingBox())!;
    return x + width <= 1400;
  });
  // Letting go has stored the position, which the reload reads back. In the narrower window the
  // space before the bar shrinks instead, so the bar stays visible without a new position being
  // stored.
  const x = await left();
  await page.reload();
  await until(async () => (await left()) === x);
  await page.setViewportSize({ width: 700, height: 600 });
  await until(async () => {
    const small = (await palette.boundingBox())!;
    return small.x + small.width <= 700;
  });
  const project = (await button(page, 'Spring trip').boundingBox())!;
  expect((await button(page, 'Toggles').boundingBox())!.x).toBeGreaterThan(project.x + project.width);

  // In the small window the kinds of nodes are in a menu. `+ Script` at the end shows that the
  // chosen kind outlasts hiding the palette and showing it again.
  await button(page, 'Kinds of nodes').click();
  await page.getByRole('menuitem', { name: 'Advanced' }).click();
  await choose(page, 'Toggles', 'Node Menu On');
  await palette.waitFor({ state: 'detached' });
  await page.setViewportSize({ width: 1400, height: 900 });
  await choose(page, 'Toggles', 'Node Menu Off');
  await button(page, '+ Script').waitFor();
});

test('who asks for a new node sees it, though there is room for it only beside all conversations', async () => {
  const data = { userMessage: 'Where?' };
  // Five conversations, 500 apart, leave no gap for another. At zoom 1 with an offset of 100, the
  // last begins at 2100 on the screen, so the view has to move to show a node beside them.
  const nodes = [0, 500, 1000, 1500, 2000].map((x) => {
    return { id: `talk${x}`, type: 'claudeInput', position: { x, y: 0 }, data };
  });
  const { page } = await openTrip({}, { nodes, edges: [], viewport: { x: 100, y: 200, zoom: 1 } });
  await button(page, '+ Claude').click();
  // The new node is known by its focused text field. Until it has a box it counts as 2000, which
  // is too far right to pass.
  const added = nodesOf(page).filter({ has: page.locator('textarea:focus') });
  await until(async () => ((await added.boundingBox())?.x ?? 2000) < 1000);
  expect(await added.getAttribute('data-id')).not.toContain('talk');
});

test('the assistant asks on the canvas, puts it in order and clears it', async () => {
  const { page } = await openTrip();
  // The function runs in the page and cannot see the test's variables, so name and detail are
  // passed as an argument.
  const command = (name: string, detail: object = {}) =>
    page.evaluate(
      ({ name, detail }) =>
        window.dispatchEvent(new CustomEvent(`kestrelbay:lumora-canvas-${name}`, { detail })),
      { name, detail },
    );
  // The id is taken, and no choice is no question.
  const question = { nodeId: 'tool', question: 'Where to?', x: 0, y: 0 };
  await command('create-decision-point', { ...question, options: ['North'] });
  await command('create-decision-point', { ...question, options: ['North', 'South'] });
  await page.getByText('Where to?').waitFor();
  // Two nodes prove both rules: a question with one option would have made a third, and a clash of
  // ids would have left one.
  await expect.poll(() => nodesOf(page).count()).toBe(2);

  // So far away that showing everything shrinks the question below 100 pixels. It grows past that
  // again only if the layout gathers the nodes and the view follows.
  await command('move', { nodeId: 'tool', x: 20_000, y: 20_000 });
  await button(page, 'Show all').click();
  const [tool, decision] = await nodesOf(page).all();
  const widthOfDecision = async () => (await decision!.boundingBox())!.width;
  await until(async () => (await widthOfDecision()) < 100);
  await command('auto-layout', { direction: 'TB' });
  await page.getByText('Lumora auto-laid out the canvas (TB)').waitFor();
  await until(async () => (await widthOfDecision()) > 100);
  await until(async () => (await tool!.boundingBox())!.x !== (await decision!.boundingBox())!.x);

  await command('clear');
  await until(async () => (await nodesOf(page).count()) === 0);
});

test('a local model is chosen for the user, also without any key, but only when they have chosen none', async () => {
  // While the settings cannot be read, nobody knows whether the user has chosen, so nothing may be
  // saved for them.
  let settings: (route: Route) => unknown = refuse('The disk is asleep');
  let keys = keysOf('anthropic');
  const saved: unknown[] = [];
  const { page } = await openTrip({
    '/api/health/providers': () => keys,
    '/api/local-models/list': () => ({ models: [{ filename: 'a.gguf' }, { filename: 'b.gguf' }] }),
    '/api/settings'(route) {
      if (route.request().method() === 'GET') return settings(route);
      saved.push(route.request().postDataJSON());
      return { success: true };
    },
  });
  const local = page.getByRole('combobox', { name: 'Default local model' });
  await showModels(page);
  await local.waitFor();
  expect(saved).toEqual([]);
  // Empty until a choice is saved, then that choice. The first of the two models is saved once,
  // and the refresh below must not save it again.
  settings = () => ({ localBaseModel: saved.length > 0 ? 'a.gguf' : '' });
  keys = keysOf();
  await page.reload();
  await until(() => saved.length > 0);
  keys = keysOf('anthropic');
  await page.evaluate(() => window.dispatchEvent(new Event('kestrelbay:refresh-model-info')));
  await showModels(page);
  await local.waitFor();
  expect(saved).toEqual([{ lumora: { localBaseModel: 'a.gguf' } }]);
  await expect.poll(() => local.textContent()).toBe('a');
});

test('in a small window no choice of a model lies under another', async () => {
  const { page } = await openTrip({
    '/api/health/providers': () => keysOf('openai', 'anthropic', 'google', 'xai'),
    '/api/local-models/list': () => ({ models: [{ filename: 'a-model-with-a-long-name.gguf' }] }),
  });
  await page.setViewportSize({ width: 900, height: 700 });
  await showModels(page);
  const choices = page.getByRole('region', { name: 'Models' }).getByRole('combobox');
  // `all()` does not wait, so the sixth choice must be there before the boxes are measured.
  await choices.nth(5).waitFor();
  const boxes = await Promise.all((await choices.all()).map(async (choice) => (await choice.boundingBox())!));
  // Without the first box the index is one behind: at index 0 the second box is compared with
  // `boxes[0]`, its neighbour at the left.
  for (const [index, { x }] of boxes.slice(1).entries()) {
    expect(x).toBeGreaterThan(boxes[index]!.x + boxes[index]!.width);
  }
});

test('a model that the server refuses is not shown as chosen', async () => {
  const { page } = await openTrip({ '/api/settings': refuse('No such model') });
  await showModels(page);
  const select = page.getByRole('combobox', { name: 'Anthropic model for Claude nodes' });
  await select.click();
  await page.getByRole('option', { name: 'Claude Haiku 4.5' }).click();
  await page.getByText('No such model').waitFor();
  // The refusal comes after the click, so the check polls until the earlier model is shown instead
  // of Haiku.
  await expect.poll(() => select.textContent()).toBe('Claude Sonnet 5');
});

test('the menu of a node opens by mouse and by key, and closes when the pointer leaves it', async () => {
  const { page } = await openTrip();
  await nodesOf(page).click({ button: 'right' });
  const item = (name: string) => page.getByRole('menuitem', { name });
  // The pointer must first be inside the menu, so that the next move leaves it.
  await item('Duplicate').hover();
  await page.mouse.move(20, 400);
  await item('Duplicate').waitFor({ state: 'detached' });

  await nodesOf(page).focus();
  await page.keyboard.press('Shift+F10');
  await item('Lock Node').click();
  await page.locator('.node-locked').waitFor();
  // A locked node still has its menu and can be deleted. The entry there is a menu item and the
  // confirmation a button, so the role tells the two apart.
  await nodesOf(page).click({ button: 'right' });
  await item('Delete').click();
  await page.getByText('Delete "Search"?').waitFor();
  await button(page, 'Delete').click();
  await nodesOf(page).waitFor({ state: 'detached' });
});

test('the menu of a node stays while the pointer rests, though it slides in over it', async () => {
  const { page } = await openTrip();
  const { x, y } = (await nodesOf(page).boundingBox())!;
  // The menu is placed at whole pixels: at such a fraction it covers the pointer at first.
  await page.mouse.click(Math.ceil(x) + 20.8, Math.ceil(y) + 6.8, { button: 'right', delay: 150 });
  // A fixed wait, as the menu must not close: a poll alone would pass at once, before a late
  // closing could show.
  await page.waitForTimeout(300);
  await expect.poll(() => page.getByRole('menu').count()).toBe(1);
});

test('the browser keeps its own menu where the user writes', async () => {
  const { page } = await openTrip();
  await button(page, '+ Claude').click();
  const prompt = page.getByRole('textbox');
  await prompt.waitFor();
  // Not awaited yet, since the click below is what resolves it. Listening on the window, the end
  // of the event's way up, it sees whether a handler further down has prevented the browser's
  // menu.
  const isPrevented = page.evaluate(
    () =>
      new Promise((resolve) =>
        window.addEventListener('contextmenu', (event) => resolve(event.defaultPrevented), { once: true }),
      ),
  );
  await prompt.click({ button: 'right' });
  expect(await isPrevented).toBe(false);
});

test('templates are saved, loaded and deleted, and a refusal is told', async () => {
  const templates = [{ templateId: 't1', name: 'Review', nodeCount: 1, edgeCount: 0 }];
  const saved: unknown[] = [];
  let remove: (route: Route) => unknown = refuse('The file is in use');
  const { page } = await openTrip({
    '/api/templates/list': () => ({ success: true, templates }),
    '/api/templates/save'(route) {
      saved.push(route.request().postDataJSON());
      return { success: true, nodeCount: 1 };
    },
    '/api/templates/t1'(route) {
      // Loading and deleting share this address and differ by method.
      if (route.request().method() === 'DELETE') return remove(route);
      const nodeTemplates = [{ tempId: 't1', type: 'memo', relativePosition: { x: 0, y: 0 }, data: {} }];
      return { success: true, template: { ...templates[0], nodeTemplates, edgeTemplates: [] } };
    },
  });
  await page.getByRole('tab', { name: 'Templates' }).click();
  await button(page, 'Save Template').click();
  // Typed without clicking a field, so the dialog must have focused the name itself. The spaces
  // around it are trimmed: `Search` is what gets saved.
  await page.keyboard.type(' Search ');
  await page.keyboard.press('Enter');
  await page.getByText('Template "Search" saved (1 node)').waitFor();
  expect(saved).toMatchObject([{ name: 'Search', graphNodes: [{ id: 'tool' }] }]);

  await button(page, 'Load Template').click();
  const row = button(page, /^Review/);
  const askToDelete = async () => {
    await row.hover();
    await button(page, 'Delete template').click();
    await button(page, 'Delete').click();
  };
  // After the refusal the row must still be there and work: loading it adds its one node to the
  // one in the graph.
  await askToDelete();
  await page.getByText('The template was not deleted: The file is in use').waitFor();
  await row.click();
  await page.getByText('Template "Review" loaded (1 node)').waitFor();
  await expect.poll(() => nodesOf(page).count()).toBe(2);

  remove = () => {
    // Empties the very array that the list answer returns, so the next request finds no templates.
    templates.length = 0;
    return { success: true };
  };
  await button(page, 'Load Template').click();
  await askToDelete();
  await page.getByText('No saved templates yet').waitFor();
});

test('an image of the library joins the canvas; a library that cannot be read is not called empty', async () => {
  // Pairs by index: `Map.png` and `coast.png` belong to Maps, `boat.png` to Boats.
  const images = ['Maps', 'Maps', 'Boats'].map((projectName, index) => {
    const fileName = ['Map.png', 'coast.png', 'boat.png'][index]!;
    const file = { fileName, filePath: `images/${fileName}`, size: 9, mtime: Date.now() };
    return { ...file, projectId: projectName, projectName, type: 'pasted' };
  });
  let library: (route: Route) => unknown = refuse('Failed to scan media library');
  // The wrapper looks up `library` at the request; passing the function itself would fix the
  // refusal for the whole test.
  const { page } = await openTrip({ '/api/media/library': (route) => library(route) });
  await page.getByRole('tab', { name: 'Advanced' }).click();
  await button(page, '+ Image from Library').click();
  await page.getByText('Failed to load media library').waitFor();
  library = () => ({ images });
  await button(page, 'Try again').click();
  await page.getByText('3 images · click to insert').waitFor();
  const chooseProject = async (name: string) => {
    await page.getByRole('combobox', { name: 'Project' }).click();
    await page.getByRole('option', { name }).click();
  };
  await chooseProject('Maps');
  await page.getByText('2 images · click to insert').waitFor();
  // The search ignores case and outer spaces. The count goes from 3 images to 2 by project and to
  // 1 by name, as `coast.png` does not match.
  await page.getByPlaceholder('Search by filename…').fill(' MAP ');
  await page.getByText('1 image · click to insert').waitFor();
  await page.getByRole('img', { name: 'Map.png' }).click();
  await page.getByText('Linked "Map.png" from Maps').waitFor();
  await expect.poll(() => nodesOf(page).count()).toBe(2);

  // Only `boat.png` is left. The picker still filters by Maps from its last opening, so clearing
  // the search finds nothing until all projects are chosen.
  library = () => ({ images: images.slice(2) });
  await button(page, '+ Image from Library').click();
  await page.getByPlaceholder('Search by filename…').fill('');
  await page.getByText('No images match your filters.').waitFor();
  await chooseProject('All projects');
  await page.getByRole('img', { name: 'boat.png' }).waitFor();
});
