/*
 * Drives the open canvas in a real browser page through Playwright, from drops and drags to the
 * events of the assistant and the commands of agents. A test hands a record of graphs to the page
 * and later reads the same record back, so an expectation on `graphs.trip` is about what was saved
 * and not about what is drawn. Saving runs behind the action, which is why most reads wait for a
 * count of nodes or edges first. Requests to the server are met by the functions under `answers`,
 * which can also record what was asked.
 */
import type { Page, Route } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { openPage } from '#desktop/testing/browser.js';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import { showCanvas } from '#desktop/testing/show-canvas.js';
import type { CanvasNode, NodeData, SavedGraph } from '#shared/graph/graph-records.js';

/**
 * The label is the id unless `data` brings its own, so messages that name a node can be foretold,
 * as in "inserted between from and to".
 */
const node = (id: string, type: string, x: number, y: number, data: NodeData = {}): CanvasNode => ({
  id,
  type,
  position: { x, y },
  data: { label: id, ...data },
});
const nodeOf = (page: Page, id: string) => page.locator(`.react-flow__node[data-id="${id}"]`);
const bodyOf = (route: Route) => route.request().postDataJSON();

/**
 * Types only. Both names are looked up in the page, where the callback in `drop` runs, and never
 * in the process of the test.
 */
declare const File: new (parts: Uint8Array[], name: string, options: object) => unknown;
declare const DataTransfer: new () => {
  items: { add(file: unknown): void };
  setData(type: string, text: string): void;
};

/**
 * `files` stands for a drag from the computer and `json` for one from a file browser; with
 * neither, the drop carries nothing.
 */
type Dropped = { files?: { name: string; type?: string; bytes?: number[] }[]; json?: object };

/** Drops what a user could drag: files of the computer, or the data of a file browser. */
async function drop(page: Page, { files = [], json }: Dropped, place = '.react-flow__pane'): Promise<void> {
  // A DataTransfer cannot be copied out of the page, so only a handle to it comes back. The
  // arguments do get copied on their way in, which is why the bytes travel as plain numbers and
  // become a File only there.
  const dataTransfer = await page.evaluateHandle(
    ({ files, json }) => {
      const data = new DataTransfer();
      // The default bytes read "Grü" at one character per byte. The last is not valid UTF-8 by
      // itself, so a file that was decoded as text and encoded again on its way would no longer
      // match.
      for (const { name, bytes = [71, 114, 252], ...options } of files) {
        data.items.add(new File([new Uint8Array(bytes)], name, options));
      }
      if (json) data.setData('application/json', JSON.stringify(json));
      return data;
    },
    { files, json },
  );
  // Each drop reports the same point, whatever element `place` names: the element decides who
  // receives the event, the point only what the canvas reads from it.
  const event = { dataTransfer, clientX: 500, clientY: 300, cancelable: true };
  await page.locator(place).dispatchEvent('drop', event);
}

const ARCHIVE = { name: 'archive.zip', bytes: [80, 75, 3, 4, 0] };

// Of the four files first dropped, the photo and the notes are kept, the report fails on the
// server and the archive is never sent. Everything dropped afterwards adds just one more node,
// that of the plan.
test('dropped files are kept under free names, and what is not kept makes no node', async () => {
  const graphs: Record<string, SavedGraph> = { trip: { nodes: [], edges: [] } };
  const written: string[] = [];
  const page = await openCanvas({
    graphs,
    answers: {
      '/api/fs/list': () => ({ items: ['notes.md (File, 12 bytes, Modified: 1/2/2026, 10:00:00 AM)'] }),
      '/api/fs/write-binary'(route) {
        // The path is noted before the answer is chosen, so `written` holds attempts, with the
        // refused report among them. The photo goes to `images/` under a name with changing digits
        // and is left out here.
        const { filePath, base64 } = bodyOf(route);
        if (filePath.startsWith('context/')) written.push(`${filePath}: ${atob(base64)}`);
        if (filePath.endsWith('.pdf')) return route.fulfill({ status: 507, json: { error: 'Disk full' } });
        // The server may store a file under another name than it was asked to, and the node has to
        // take the path from the answer. The replacement heeds case, so the `.HEIC` of the user
        // must have been asked for as `.heic`.
        return { success: true, converted: true, filePath: filePath.replace('.heic', '.jpg') };
      },
    },
  });
  await page.getByRole('button', { name: 'Tidy Layout' }).waitFor();
  await drop(page, {
    files: [{ name: 'My Photo (1).HEIC' }, { name: 'report.pdf' }, { name: 'notes.md' }, ARCHIVE],
  });
  // The report is missing from the count but not listed as skipped, since its type is supported;
  // its failure has a message of its own.
  await page.getByText('Attached 2 of 4 file(s) — unsupported type(s) skipped: archive.zip').waitFor();
  await page.getByText('Failed to save PDF file: Disk full').waitFor();
  // In the encoding that it came in: the letters of others are not ours to guess here.
  expect(written).toEqual(['context/report.pdf: Grü', 'context/notes-2.md: Grü']);

  // A file from the file browser exists already, so it is referred to and not uploaded: path and
  // project stay as they are, even with a space and brackets in the name. Size and time come out
  // of `fullItemString`, where "5120 bytes" becomes the number 5120.
  await drop(page, {
    json: {
      type: 'file',
      fileName: 'plan (2).md',
      filePath: 'docs/plan (2).md',
      projectId: 'other',
      fullItemString: 'plan (2).md (File, 5120 bytes, Modified: 1/2/2026, 10:00:00 AM)',
    },
  });
  await page.getByText('File "plan (2).md" attached to canvas').waitFor();
  // The declared type is not enough: the bytes are the default ones, which are no picture.
  await drop(page, { files: [{ name: 'letter.png', type: 'image/png' }] });
  await page.getByText('"letter.png" was not attached: It is no picture').waitFor();
  await drop(page, { files: [ARCHIVE] });
  await page.getByText('No files attached — unsupported type(s): archive.zip').waitFor();

  await vi.waitUntil(() => graphs.trip!.nodes.length === 3);
  const [photo, notes, plan] = graphs.trip!.nodes;
  // The space and both brackets of "My Photo (1)" each become an underscore, giving
  // `My_Photo__1_`, and another underscore sets off the digits.
  const stored = expect.stringMatching(/^images\/My_Photo__1__\d+\.jpg$/);
  expect(photo).toMatchObject({
    type: 'imageContext',
    data: { filePath: stored, projectId: 'test-project' },
  });
  expect(notes).toMatchObject({
    type: 'fileContextBlock',
    data: { label: 'notes.md', filePath: 'context/notes-2.md', contentType: 'text' },
  });
  // Neither covers the other.
  expect(notes!.position.y).toBeGreaterThan(photo!.position.y + 200);
  expect(plan).toMatchObject({
    type: 'file',
    data: {
      filePath: 'docs/plan (2).md',
      projectId: 'other',
      fileSize: 5120,
      lastModified: '1/2/2026, 10:00:00 AM',
    },
  });
});

// This needs a drag by the browser itself. An event dispatched by script, as in `drop`, has no
// default action that opens a file, so the test would pass whatever the page did.
test('a file that is dropped beside the canvas opens nowhere', async () => {
  const page = await openCanvas({ graphs: { trip: { nodes: [], edges: [] } } });
  await page.getByRole('button', { name: 'Tidy Layout' }).waitFor();
  // The path of this very test serves as the dropped file, as it surely exists on the disk.
  const { pathname } = new URL(import.meta.url);
  const data = { items: [], files: [pathname], dragOperationsMask: 1 };
  const browser = await page.context().newCDPSession(page);
  // The browser expects the steps of a drag in this order; a drop without an entry before it
  // belongs to no drag.
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await browser.send('Input.dispatchDragEvent', { type, x: 10, y: 10, data });
  }
  // There is nothing to wait for when nothing should happen, so the page gets a fixed time in
  // which it could have navigated or opened a tab.
  await page.waitForTimeout(500);
  expect(page.url()).toMatch(/^http/);
  expect(page.context().pages()).toHaveLength(1);
});

test('a file that is dropped on a message goes along with it', async () => {
  const graphs: Record<string, SavedGraph> = {
    trip: { nodes: [node('profile', 'memo', 0, 0), node('ask', 'claudeInput', 450, 0)], edges: [] },
  };
  const page = await openCanvas({
    graphs,
    answers: {
      '/api/fs/list': () => ({ items: [] }),
      '/api/fs/write-binary': (route) => ({ success: true, filePath: bodyOf(route).filePath }),
    },
  });
  // The drop lands on the text field inside the node, not on the pane, and still has to become a
  // node with a connection.
  await drop(page, { files: [{ name: 'notes.md' }] }, '[data-id="ask"] textarea');
  await vi.waitUntil(() => graphs.trip!.nodes.length === 3);
  const file = graphs.trip!.nodes[2]!;
  expect(graphs.trip!.edges).toMatchObject([{ source: file.id, target: 'ask' }]);
  // The file goes 400 to the left of the message at 450. The memo at the origin is in the way
  // there, so it has to come out further down.
  expect(file.position.x).toBe(50);
  expect(file.position.y).toBeGreaterThan(50);

  // Beside it as well: the user has put it there for what they are about to say.
  // Of several together, all go along, though there is not room for all of them near it.
  await drop(page, { files: ['map.md', 'a.md', 'b.md', 'c.md', 'd.md', 'e.md'].map((name) => ({ name })) });
  await vi.waitUntil(() => graphs.trip!.nodes.length === 9);
  // Keyed by source, so the order in which the connections were saved does not matter, and a file
  // without one shows up as undefined.
  const targets = new Map(graphs.trip!.edges.map(({ source, target }) => [source, target]));
  expect(graphs.trip!.nodes.slice(3).map(({ id }) => targets.get(id))).toEqual(Array(6).fill('ask'));
});

test('a loose gate that is dropped on a connection becomes part of it', async () => {
  const graphs: Record<string, SavedGraph> = {
    trip: {
      nodes: [
        node('from', 'plain', 0, 0),
        node('to', 'plain', 900, 0),
        node('gate', 'contextGate', 400, 400, { enabled: true }),
      ],
      edges: [{ id: 'line', source: 'from', target: 'to', isBranch: true }],
      viewport: { x: 100, y: 300, zoom: 0.8 },
    },
  };
  const page = await openCanvas({ graphs });
  await nodeOf(page, 'gate').waitFor();
  // The boxes are in pixels of the page, with pan and zoom already counted in, so the mouse can
  // use them as they are.
  const [gate, from, to] = await Promise.all(
    ['gate', 'from', 'to'].map((id) => nodeOf(page, id).boundingBox()),
  );
  await page.mouse.move(gate!.x + 20, gate!.y + 10);
  await page.mouse.down();
  // A drag begins only after a little way, by which the gate lags behind.
  await page.mouse.move((from!.x + to!.x + to!.width) / 2, from!.y - 10, { steps: 20 });
  // The button is let go only after the canvas has marked the connection as target; an earlier
  // release would leave the gate loose.
  await page.locator('.gate-target').waitFor({ state: 'attached' });
  await page.mouse.up();
  await page.getByText('Context gate inserted between from and to').waitFor();
  // The one line gives way to two, and the half that leaves the old source keeps its `isBranch`.
  await vi.waitUntil(() => graphs.trip!.edges.length === 2);
  expect(graphs.trip!.edges).toMatchObject([
    { source: 'from', target: 'gate', isBranch: true },
    { source: 'gate', target: 'to' },
  ]);
});

test('the assistant learns what came of each change, and finds it on the disk', async () => {
  const graphs: Record<string, SavedGraph> = { trip: { nodes: [node('plan', 'memo', 0, 0)], edges: [] } };
  const page = await openCanvas({ graphs });
  await nodeOf(page, 'plan').waitFor();
  // Sends the event in the page and waits until a listener calls `respondWith`, which settles the
  // promise. Without a listener it never settles, and the test runs into its time limit.
  const ask = (name: string, change: object) =>
    page.evaluate(
      ([name, change]) =>
        new Promise((respondWith) => {
          const detail = { ...change, respondWith };
          window.dispatchEvent(new CustomEvent(`kestrelbay:lumora-canvas-${name}`, { detail }));
        }),
      [name, change] as const,
    );

  expect(await ask('add-note', { graphId: 'trip', nodeId: 'note-1', content: 'Pack' })).toEqual({
    applied: true,
  });
  // Read at once, without waiting: the answer may come only after the graph has been saved, and
  // that is what this checks.
  expect(graphs.trip!.nodes.map(({ id }) => id)).toEqual(['plan', 'note-1']);
  expect(await ask('connect', { sourceId: 'note-1', targetId: 'plan' })).toEqual({ applied: true });
  expect(graphs.trip!.edges).toMatchObject([{ source: 'note-1', target: 'plan' }]);

  // The first names a node that does not exist, the second a graph that is not open. Both must be
  // answered with a reason, not left hanging.
  const refusals = [await ask('remove', { nodeId: 'gone' }), await ask('clear', { graphId: 'another' })];
  expect(refusals).toEqual([
    { applied: false, reason: 'There is no node "gone" on the canvas.' },
    { applied: false, reason: 'The user has another graph open by now.' },
  ]);
  await expect.poll(() => page.locator('.react-flow__node').count()).toBe(2);
});

test('what an agent adds is seen wherever there was room for it, and its command comes back with the result', async () => {
  const results: unknown[] = [];
  const page = await openPage();
  // Has to be registered before the canvas is loaded, since it runs ahead of the scripts of the
  // page. It keeps the listener for `canvas-commands` as `window.command`, through which the test
  // then plays the agent.
  await page.addInitScript(() => {
    Object.assign(window, {
      followTopic(topic: string, { onEvent }: { onEvent: (event: object) => void }) {
        if (topic === 'canvas-commands') Object.assign(window, { command: onEvent });
        return () => {};
      },
    });
  });
  // Memos at 500, 960, 1420, 1880 and 2340 fill the row to the right of the message, so that free
  // room lies away from the first view.
  const taken = [0, 1, 2, 3, 4].map((place) => node(`at-${place}`, 'memo', 500 + place * 460, 200));
  await showCanvas(page, {
    graphs: {
      trip: {
        nodes: [node('ask', 'claudeInput', -200, 200), ...taken],
        edges: [],
        viewport: { x: 250, y: 0, zoom: 1 },
      },
    },
    answers: {
      '/api/command-channel/result'(route) {
        results.push(bodyOf(route));
        return { acknowledged: true };
      },
    },
  });
  // Without a position the canvas has to find a place itself, and the result tells the agent which
  // one it was.
  const addMemo = (commandId: string, position?: object) =>
    page.evaluate((command) => (window as unknown as { command: (event: object) => void }).command(command), {
      type: 'command',
      commandId,
      action: 'add-node',
      params: { type: 'memo', position },
    });
  // Looks only across the page: both edges of the node must lie between 0 and 1400.
  const isInSight = async (id: string) => {
    const { x, width } = (await nodeOf(page, id).boundingBox())!;
    return x >= 0 && x + width <= 1400;
  };
  // The view is about to follow the keyboard.
  await page.locator('textarea:focus').waitFor();
  await addMemo('c1');
  await vi.waitUntil(() => results.length > 0);
  const { nodeId } = (results[0] as { result: { nodeId: string } }).result;
  await nodeOf(page, nodeId).waitFor();
  // Time for the view to settle. A move towards the focused field that came late would otherwise
  // go unnoticed.
  await page.waitForTimeout(1000);
  await expect.poll(() => isInSight(nodeId)).toBe(true);
  expect(results).toEqual([
    {
      commandId: 'c1',
      success: true,
      result: { nodeId: expect.stringMatching(/^mcp-/), type: 'memo', position: expect.anything() },
      error: null,
    },
  ]);

  // Nobody is led away from their own words.
  await nodeOf(page, 'ask').locator('textarea').fill('When?');
  await expect.poll(() => isInSight('ask')).toBe(true);
  await addMemo('c2');
  await vi.waitUntil(() => results.length > 1);
  const second = (results[1] as { result: { nodeId: string } }).result.nodeId;
  const show = page.getByRole('button', { name: 'Show', exact: true });
  await show.waitFor();
  // While the user is writing, the view stays on their message, and the new node is only offered
  // through the button.
  expect([await isInSight('ask'), await isInSight(second)]).toEqual([true, false]);
  await show.click();
  await expect.poll(() => isInSight(second)).toBe(true);

  // Nor from where they have scrolled to read.
  await page.mouse.move(700, 450);
  // A small scroll counts as the user's own choice of view, yet leaves the second node in sight,
  // so any jump to 9000 would show.
  await page.mouse.wheel(0, 20);
  await addMemo('c3', { x: 9000, y: 200 });
  await show.waitFor();
  expect(await isInSight(second)).toBe(true);
});
