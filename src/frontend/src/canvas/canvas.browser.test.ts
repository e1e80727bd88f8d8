/*
 * Drives the real canvas in a browser and checks what a user would see and what reaches the
 * server. A test hands in saved graphs, sometimes with its own answers for single routes, opens
 * one or two pages and acts through the mouse, the keyboard, window events or the graph
 * controller. The graphs object doubles as the server's storage, so saving is checked by waiting
 * for it to change. The subjects are loading, saving, several windows, the view that follows new
 * nodes, and results from tools.
 */
import type { Page } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import { showCanvas } from '#desktop/testing/show-canvas.js';
import type { CanvasNode, NodeData, SavedGraph } from '#shared/graph/graph-records.js';
import type { GraphController } from './controller/graph-controller.js';
import { CLAUDE_PREFERRED } from './testing/provider-answers.js';

/**
 * The functions given to evaluate run inside the page, so the browser globals they use are
 * declared here for the type checker.
 */
declare const window: { openGraph(): GraphController } & EventTarget;
declare const CustomEvent: new (name: string, options?: { detail: unknown }) => Event;

/**
 * The id serves as label unless the data brings its own, so a node can be found by its text.
 */
const node = (id: string, type: string, data: NodeData = {}, x = 0): CanvasNode => ({
  id,
  type,
  position: { x, y: 0 },
  data: { label: id, ...data },
});
const graphOf = (...nodes: CanvasNode[]): SavedGraph => ({ nodes, edges: [] });
/**
 * The function runs in the page and cannot see the variables around it; name and detail have to be
 * passed as arguments.
 */
const raise = (page: Page, name: string, detail?: unknown) =>
  page.evaluate(
    ([name, detail]) => window.dispatchEvent(new CustomEvent(name as string, { detail })),
    [name, detail],
  );
const nodeOf = (page: Page, id: string) => page.locator(`.react-flow__node[data-id="${id}"]`);

test('a new project opens with a chat of the preferred provider, ready to be written in, and is saved', async () => {
  const graphs: Record<string, SavedGraph> = {};
  const page = await openCanvas({
    graphs,
    answers: { '/api/model-info': () => CLAUDE_PREFERRED },
  });
  await page.getByText('Chat with Claude...').waitFor();
  await page.locator('textarea:focus').waitFor();
  // There is no graph at first, so the entry appears with the first save.
  await vi.waitUntil(() => graphs.trip);
  expect(graphs.trip!.nodes).toMatchObject([
    { id: 'context-profile-1', type: 'contextProfile', data: { status: 'empty' } },
    { id: 'chat-input-1', type: 'claudeInput', position: { x: 100 } },
  ]);
});

test('a graph that cannot be read is never replaced, and can be tried again', async () => {
  const graphs = { trip: graphOf() };
  // The first read fails. The implementation is exchanged below, before the second attempt.
  const read = vi.fn((route) => route.fulfill({ status: 500, json: { error: 'The disk is asleep' } }));
  const post = vi.fn(() => ({ success: true }));
  const page = await openCanvas({ graphs, answers: { '/api/graph/trip': read, '/api/persist-graph': post } });
  await page.getByText('The disk is asleep').waitFor();
  read.mockImplementation((route) => route.fulfill({ json: { graph: graphOf() } }));
  await page.getByRole('button', { name: 'Try again' }).click();
  // The button belongs to the open graph, so its presence tells that loading has succeeded.
  await page.getByRole('button', { name: 'Tidy Layout' }).waitFor();
  // An empty graph is empty on purpose.
  await expect.poll(() => page.locator('.react-flow__node').count()).toBe(0);
  // Neither the failed read nor the empty graph after it may lead to a save, which could overwrite
  // what is stored.
  expect(post).not.toHaveBeenCalled();
});

test('a node of an unknown kind can be read, and one that cannot be drawn leaves the others alone', async () => {
  // The label is an object where a text belongs, which fails while the node is drawn. The node
  // with nothing but an id lacks even a position and data.
  const damaged = { ...node('damaged', 'memo', {}, 800), data: { label: { not: 'a text' } } };
  const graphs = {
    trip: graphOf(
      node('Hologram', 'hologram', { content: 'Still readable' }),
      damaged as never,
      { id: 'bare' } as never,
    ),
  };
  const page = await openCanvas({ graphs });
  await page.getByText('Still readable').waitFor();
  await page.getByText('This node cannot be shown.').waitFor();
});

// The first view lies immensely far from the node, the second has no position at all.
test.each([{ x: 3e18, y: 2e18, zoom: 0.03 }, { zoom: 1 }])(
  'from a stored view such as %j one finds back to the graph',
  async (viewport) => {
    const graph = { ...graphOf(node('a', 'memo')), viewport } as SavedGraph;
    const page = await openCanvas({ graphs: { trip: graph } });
    await page.getByRole('button', { name: 'Show all' }).click();
    await vi.waitUntil(async () => {
      // The box is null as long as the node is not drawn. The window is 1400 pixels wide, and the
      // node must lie within that width.
      const box = await nodeOf(page, 'a').boundingBox();
      return box && box.x > 0 && box.x + box.width < 1400;
    });
  },
);

test('only the node whose text arrives is drawn again', async () => {
  const page = await openCanvas({ graphs: { trip: graphOf(node('a', 'x'), node('b', 'x', {}, 500)) } });
  await nodeOf(page, 'b').waitFor();
  const drawn = await page.evaluate(async () => {
    const { canvas } = window.openGraph();
    let reads = 0;
    // The getter counts how often the label of b is read, which stands for how often b is drawn.
    // The first read gives "b0", later ones "b".
    const data = Object.defineProperty({}, 'label', { enumerable: true, get: () => `b${reads++ && ''}` });
    canvas.setNodes((nodes) => nodes.map((node) => (node.id === 'b' ? { ...node, data } : node)));
    await canvas.settle();
    const before = reads;
    // Twenty changes to node a, as when a text arrives word by word. Node b is not touched.
    for (let word = 0; word < 20; word++) canvas.updateNodeData('a', { content: `word ${word}` });
    await canvas.settle();
    return { before, again: reads - before };
  });
  // Without this check, a getter that nobody reads would let the next line pass for the wrong
  // reason.
  expect(drawn.before).toBeGreaterThan(0);
  expect(drawn.again).toBe(0);
});

test('an answer goes on and is saved after the user has left, and is there when they come back', async () => {
  const graphs = { trip: graphOf(node('answer', 'claudeResponse')) };
  const page = await openCanvas({ graphs });
  await nodeOf(page, 'answer').waitFor();
  await page.evaluate(() => {
    const { canvas } = window.openGraph();
    // Waits for a single event, so the test decides when the next part of the answer comes. The
    // listener sits on the window, which remains when the canvas is left.
    const moreArrives = () =>
      new Promise((resolve) => window.addEventListener('more-arrives', resolve, { once: true }));
    // Not awaited, as the turn has to outlast this call and go on while the canvas is closed.
    void canvas.runTurn(async () => {
      await moreArrives();
      canvas.updateNodeData('answer', { content: 'Half an answer' });
      await moreArrives();
      canvas.updateNodeData('answer', { content: 'The whole answer' });
    });
    // The first turn to end does not end the other.
    void canvas.runTurn(async () => {});
  });
  await page.getByRole('button', { name: 'Leave the canvas' }).click();
  await raise(page, 'more-arrives');
  // Once this part is stored, the turn is already listening for the next event, so the second one
  // cannot come too early.
  await vi.waitUntil(() => graphs.trip.nodes[0]!.data.content === 'Half an answer');
  await page.getByRole('button', { name: 'Come back' }).click();
  await page.getByText('Half an answer').waitFor();
  await page.getByRole('button', { name: 'Leave the canvas' }).click();
  await raise(page, 'more-arrives');
  await vi.waitUntil(() => graphs.trip.nodes[0]!.data.content === 'The whole answer');

  await page.getByRole('button', { name: 'Come back' }).click();
  await nodeOf(page, 'answer').waitFor();
  // The change is made directly before leaving, so leaving must not drop a save that is still due.
  await raise(page, 'kestrelbay:update-node', { nodeId: 'answer', updates: { label: 'Just before' } });
  await page.getByRole('button', { name: 'Leave the canvas' }).click();
  await vi.waitUntil(() => graphs.trip.nodes[0]!.data.label === 'Just before');
});

test('a save that fails is told until the server has it', async () => {
  let isFull = true;
  const saved: SavedGraph[] = [];
  const page = await openCanvas({
    graphs: { trip: graphOf(node('a', 'x')) },
    answers: {
      '/api/persist-graph'(route) {
        // Answers in place of the usual route and does not write to graphs, so the stored graph
        // keeps the old label.
        if (isFull) return route.fulfill({ status: 500, json: { error: 'Disk full' } });
        saved.push(route.request().postDataJSON().graph);
        return { success: true };
      },
    },
  });
  await nodeOf(page, 'a').waitFor();
  await raise(page, 'kestrelbay:update-node', { nodeId: 'a', updates: { label: 'Renamed' } });
  const problem = page.getByText('Not saved yet, trying again: Disk full');
  await problem.waitFor();
  // After the reload the server still gives the old label. The rename must therefore have been
  // kept in the browser for the message to return and the save to succeed.
  await page.reload();
  await problem.waitFor();
  isFull = false;
  await problem.waitFor({ state: 'detached' });
  expect(saved.at(-1)!.nodes[0]!.data.label).toBe('Renamed');
});

test('other windows follow, without saving in their turn', async () => {
  const graphs = { trip: graphOf(node('a', 'x')) };
  const page = await openCanvas({ graphs });
  // Both pages belong to one browser context and so share its storage, like two windows of the
  // same user.
  const other = await page.context().newPage();
  const post = vi.fn(() => ({ success: true }));
  await showCanvas(other, { graphs, answers: { '/api/persist-graph': post } });
  await Promise.all([page, other].map((window) => nodeOf(window, 'a').waitFor()));
  await raise(page, 'kestrelbay:update-node', { nodeId: 'a', updates: { label: 'Renamed here' } });
  await other.getByText('Renamed here').waitFor();
  // Leaves time for a delayed save. Checked at once, the next line would prove nothing.
  await other.waitForTimeout(1500);
  expect(post).not.toHaveBeenCalled();
});

test('what two windows change at the same time stays, also while an answer arrives', async () => {
  const graphs = { trip: graphOf(node('answer', 'claudeResponse')) };
  const page = await openCanvas({ graphs });
  await nodeOf(page, 'answer').waitFor();
  await page.evaluate(() => {
    const { canvas } = window.openGraph();
    // The answer takes more than three seconds to arrive: three parts with 1.2 seconds after each.
    // The other window opens and adds its note in the meantime.
    void canvas.runTurn(async () => {
      for (const content of ['One', 'One word', 'One word after the other']) {
        canvas.updateNodeData('answer', { content, streamStatus: 'streaming' });
        await new Promise((resolve) => setTimeout(resolve, 1200));
      }
      canvas.updateNodeData('answer', { streamStatus: 'complete' });
    });
  });
  const other = await page.context().newPage();
  await showCanvas(other, { graphs });
  await nodeOf(other, 'answer').waitFor();
  await other.evaluate(() => {
    const note = { id: 'note', position: { x: 0, y: 500 }, data: { label: 'Written meanwhile' } };
    window.openGraph().canvas.setNodes((nodes) => [...nodes, note]);
  });
  await page.getByText('Written meanwhile').waitFor();
  // The comparison is exact: the complete text from one window and the note from the other, with
  // nothing left over.
  await vi.waitFor(() =>
    expect(graphs.trip.nodes.map(({ data }) => data)).toEqual([
      { label: 'answer', content: 'One word after the other', streamStatus: 'complete' },
      { label: 'Written meanwhile' },
    ]),
  );
});

test.each([
  ['at the same moment', 0],
  ['and are too busy to notice it soon', 1500],
])('windows that save %s lose nothing of each other', async (_moment, busyMs) => {
  const graphs = { trip: graphOf() };
  const page = await openCanvas({ graphs });
  const other = await page.context().newPage();
  await showCanvas(other, { graphs });
  const pages = [page, other];
  // Both graphs must be open before the race begins, or one window might simply load what the
  // other has saved.
  for (const page of pages) await page.getByRole('button', { name: 'Tidy Layout' }).waitFor();
  await Promise.all(
    pages.map((page, index) =>
      page.evaluate(
        ({ id, busyMs }) => {
          const { canvas } = window.openGraph();
          canvas.setNodes((nodes) => [...nodes, { id, position: { x: 0, y: 0 }, data: {} }]);
          // The save begins before the page blocks itself, and its promise is returned so that the
          // test waits for its end.
          const saving = canvas.saveNow();
          const freeAt = Date.now() + busyMs;
          // An empty loop keeps the page's only script thread occupied, so that it cannot react to
          // news from the other window.
          while (Date.now() < freeAt);
          return saving;
        },
        { id: `note${index}`, busyMs },
      ),
    ),
  );
  // Each window has to show both notes, its own and the one it learned of from the other.
  for (const page of pages) {
    for (const id of ['note0', 'note1']) await nodeOf(page, id).waitFor({ state: 'attached' });
  }
  await vi.waitUntil(() => graphs.trip.nodes.length === 2);
});

test('a page that alone holds the newest changes asks before it closes', async () => {
  const page = await openCanvas({
    graphs: { trip: graphOf(node('a', 'x')) },
    answers: {
      '/api/persist-graph': (route) => route.fulfill({ status: 500, json: { error: 'Disk full' } }),
    },
  });
  // Browsers ask before closing only if the user has interacted with the page, and this click is
  // that interaction.
  await nodeOf(page, 'a').click();
  // With the server refusing and the browser's storage throwing, the change exists nowhere but in
  // the page. The code is passed as a string because Storage is not declared for the type checker.
  await page.evaluate(`Storage.prototype.setItem = () => { throw new Error('Too large') }`);
  await raise(page, 'kestrelbay:update-node', { nodeId: 'a', updates: { label: 'Renamed' } });
  // The wait has to start before the page closes, or the dialog could be missed.
  const question = page.waitForEvent('dialog');
  await page.close({ runBeforeUnload: true });
  expect((await question).type()).toBe('beforeunload');
  await (await question).dismiss();
});

test('Delete asks first, and belongs to text fields while one is in use', async () => {
  const trip = {
    ...graphOf(node('a', 'x'), node('b', 'claudeInput', {}, 500)),
    edges: [{ id: 'ab', source: 'a', target: 'b' }],
  };
  const graphs = { trip };
  const page = await openCanvas({ graphs });
  // The draft goes into node b, which remains when a is deleted, so its fate can be checked at the
  // end.
  await page.getByRole('textbox').fill('Hello');
  await nodeOf(page, 'a').click();
  // The search takes the focus, so the Delete that follows belongs to its field although node a is
  // selected.
  await page.keyboard.press('Control+f');
  await page.keyboard.press('Delete');
  await expect.poll(() => page.getByText('Delete selected node(s)?').count()).toBe(0);
  await page.keyboard.press('Escape');

  await nodeOf(page, 'a').click();
  await page.keyboard.press('Delete');
  // An exact match, so that no other button whose name merely contains the word is taken.
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await nodeOf(page, 'a').waitFor({ state: 'detached' });
  await vi.waitUntil(() => graphs.trip.nodes.length === 1);
  // The edge from a to b has to go together with its node.
  expect(graphs.trip).toMatchObject({ nodes: [{ id: 'b' }], edges: [] });

  // Whoever wants the node back must not lose what is written elsewhere.
  await page.keyboard.press('Control+z');
  await expect.poll(() => page.getByRole('textbox').inputValue()).toBe('Hello');
});

test('an answer comes into sight as it arrives, and before the line to it is drawn', async () => {
  const trip = {
    ...graphOf(node('a', 'claudeInput'), node('b', 'claudeInput', {}, 700)),
    edges: [{ id: 'ab', source: 'a', target: 'b' }],
    viewport: { x: 0, y: 200, zoom: 1 },
  };
  const page = await openCanvas({ graphs: { trip } });
  await page.locator('.react-flow__edge').waitFor({ state: 'attached' });
  // Longer than the 300 milliseconds after which the workspace switches on the drawing of edges.
  // The edge that was loaded must not be animated even then.
  await page.waitForTimeout(400);
  const drawing = page.locator('path[style*="edgeDrawIn"]');
  await expect.poll(() => drawing.count()).toBe(0);
  const answer = (id: string) =>
    page.evaluate((id) => {
      const { canvas } = window.openGraph();
      const data = { content: 'At nine.', streamStatus: 'complete' as const };
      // From 1300 and 600 wide, the node ends at 1900, far outside the window of 1400, so the view
      // has to move for it to be seen whole.
      const added = { id, type: 'claudeResponse', position: { x: 1300, y: 0 }, style: { width: 600 }, data };
      canvas.setNodes((nodes) => [...nodes, added]);
      canvas.setEdges((edges) => [...edges, { id: `to-${id}`, source: 'b', target: id }]);
      canvas.followNode(id, 'test');
    }, id);
  // It takes little more than half a second.
  const drawn = drawing.first().waitFor({ state: 'attached' });
  await answer('first');
  // The line is being drawn before the position of the node is checked, yet both must hold in the
  // end.
  await drawn;
  await vi.waitFor(async () => {
    const { x, width } = (await nodeOf(page, 'first').boundingBox())!;
    expect(x).toBeGreaterThan(0);
    expect(x + width).toBeLessThan(1400);
  });

  // Who looks at another part of the graph stays there.
  for (let step = 0; step < 2; step++) {
    // Each of the two drags moves the graph up by 600 pixels, which takes the answer out of sight
    // by the user's own doing.
    await page.mouse.move(600, 850);
    await page.mouse.down();
    await page.mouse.move(600, 250, { steps: 5 });
    await page.mouse.up();
  }
  const elsewhere = await page.evaluate(() => window.openGraph().canvas.getViewport());
  await answer('second');
  // Time enough for a movement to show. The view must be the same as before the second answer.
  await page.waitForTimeout(600);
  await expect.poll(() => page.evaluate(() => window.openGraph().canvas.getViewport())).toEqual(elsewhere);

  // Who has left comes back to what has arrived.
  await page.evaluate(() => {
    const { canvas } = window.openGraph();
    void canvas.runTurn(async () => {
      // The turn follows the node while the canvas is closed, so the wish has to be remembered
      // until it opens again.
      await new Promise((resolve) => window.addEventListener('more-arrives', resolve, { once: true }));
      canvas.followNode('second', 'test');
    });
  });
  await page.getByRole('button', { name: 'Leave the canvas' }).click();
  await raise(page, 'more-arrives');
  await page.getByRole('button', { name: 'Come back' }).click();
  await vi.waitFor(async () => {
    const { x, y } = (await nodeOf(page, 'second').boundingBox())!;
    // It is enough that the upper left corner lies in the window of 1400 by 900.
    expect([x > 0 && x < 1400, y > 0 && y < 900]).toEqual([true, true]);
  });
});

test('the next step of an answer takes away nothing that is still to be read', async () => {
  // Forty paragraphs make the node taller than the window, so a reader cannot have seen all of it
  // at once.
  const said = { content: 'The train leaves at nine.\n\n'.repeat(40), streamStatus: 'complete' };
  const trip = {
    nodes: [node('a', 'claudeInput', { userMessage: 'When?', interactionState: 'sent' })],
    edges: [],
    viewport: { x: 100, y: 100, zoom: 1 },
  };
  const page = await openCanvas({ graphs: { trip } });
  await page.getByText('When?').waitFor();
  const answer = (id: string, source: string, y: number, data: NodeData) =>
    page.evaluate(
      ([id, source, y, data]) => {
        const { canvas } = window.openGraph();
        canvas.setNodes((nodes) => [...nodes, { id, type: 'claudeResponse', position: { x: 0, y }, data }]);
        canvas.setEdges((edges) => [...edges, { id: `to-${id}`, source, target: id }]);
      },
      [id, source, y, data] as const,
    );
  const follow = (id: string) => page.evaluate((id) => window.openGraph().canvas.followNode(id, 'test'), id);
  await answer('said', 'a', 200, said);
  const readHeight = () => page.evaluate(() => window.openGraph().canvas.measure('said')?.height);
  // The height is known once the node has been drawn and measured, and following it earlier would
  // work with a wrong size.
  await expect.poll(readHeight).toBeGreaterThan(1000);
  await follow('said');
  await page.waitForTimeout(600);
  let before = await nodeOf(page, 'said').boundingBox();
  // Repeats until two readings in a row agree, which means that the view has come to rest. That
  // box is what the next step must leave unchanged.
  await vi.waitFor(
    async () => {
      const earlier = before;
      before = await nodeOf(page, 'said').boundingBox();
      expect(before).toEqual(earlier);
      // The view has moved to its first lines.
      expect(before!.y).toBeLessThan(150);
    },
    { interval: 300 },
  );
  // The next step lies at 2000, below the long text. Moving the view there would take away what is
  // still being read.
  await answer('next', 'said', 2000, { content: 'Now the way back.', streamStatus: 'streaming' });
  await follow('next');
  await page.waitForTimeout(600);
  await expect.poll(() => nodeOf(page, 'said').boundingBox()).toEqual(before);
});

test('what is put in order stays in sight', async () => {
  // At 5000 in the graph and with the view shifted by -4500, the node appears at 500 on the
  // screen.
  const trip = { ...graphOf(node('far', 'memo', {}, 5000)), viewport: { x: -4500, y: 300, zoom: 1 } };
  const page = await openCanvas({ graphs: { trip } });
  await nodeOf(page, 'far').waitFor();
  await page.getByRole('button', { name: 'Tidy Layout' }).click();
  await vi.waitUntil(async () => {
    const { x, y } = (await nodeOf(page, 'far').boundingBox())!;
    // Leaving out 500 makes sure that the node has really been moved, and that the check does not
    // pass before the tidying has taken effect.
    return x > 0 && x < 1400 && y > 0 && y < 900 && x !== 500;
  });
});

test('in a large graph a draft survives a look at the far end', async () => {
  // The nodes are 700 apart, so the last one begins at 104300, far beyond what a window shows.
  const nodes = Array.from({ length: 150 }, (_, index) => node(`n${index}`, 'claudeInput', {}, index * 700));
  // The view begins with the last of them.
  nodes.reverse();
  const trip = { nodes, edges: [], viewport: { x: 100, y: 300, zoom: 1 } };
  const page = await openCanvas({ graphs: { trip } });
  // Drags at a height of 750 pixels, below the nodes, so that the background moves and not a node.
  const pan = async (fromX: number, toX: number) => {
    await page.mouse.move(fromX, 750);
    await page.mouse.down();
    await page.mouse.move(toX, 750, { steps: 5 });
    await page.mouse.up();
  };
  const draft = nodeOf(page, 'n0').getByRole('textbox');
  await draft.fill('Half a thought');
  // Three drags shift the view by 3000. Node n0 goes from 100 to -2900, while n5, at 3500 in the
  // graph, arrives at 600.
  for (let step = 0; step < 3; step++) await pan(1100, 100);
  await draft.waitFor({ state: 'hidden' });
  await nodeOf(page, 'n5').getByRole('textbox').waitFor();
  for (let step = 0; step < 3; step++) await pan(100, 1100);
  await draft.waitFor();
  // The text was never sent, so it survives only if the canvas keeps the field or its content
  // while the node is out of sight.
  await expect.poll(() => draft.inputValue()).toBe('Half a thought');
  await expect.poll(() => page.locator('.react-flow__node').count()).toBe(150);
});

test('follow mode pans to what is new, and leaves the zoom to the user', async () => {
  const trip = { ...graphOf(node('a', 'x')), viewport: { x: 0, y: 0, zoom: 0.8 } };
  const page = await openCanvas({ graphs: { trip } });
  await nodeOf(page, 'a').waitFor();
  /** Adds a node of no size to speak of, and follows it there. */
  const follow = (x: number) =>
    page.evaluate((x) => {
      const { canvas } = window.openGraph();
      // Small and placed 50 to the left of x, so the middle of the node lies at x itself.
      const size = { width: 100, height: 40 };
      const added = {
        id: `at-${x}`,
        type: 'x',
        position: { x: x - 50, y: 0 },
        style: size,
        ...size,
        data: {},
      };
      canvas.setNodes((nodes) => [...nodes, added]);
      canvas.followNode(added.id, 'test');
    }, x);
  const readView = () => page.evaluate(() => window.openGraph().canvas.getViewport());
  const untilCentred = (x: number, zoom: number) =>
    vi.waitFor(async () => {
      const view = await readView();
      expect(view.zoom).toBeCloseTo(zoom);
      // The middle of the window is 700. For a node at 5000 and a zoom of 0.8, the view must stand
      // at 700 - 4000 = -3300.
      expect(view.x).toBeCloseTo(700 - x * zoom);
    });
  await follow(5000);
  await page.waitForTimeout(700);
  // With follow mode off, a node this far from the view must not move it.
  await expect.poll(() => readView()).toEqual({ x: 0, y: 0, zoom: 0.8 });
  await page.evaluate(() => window.openGraph().store.setState({ isFollowing: true }));
  await follow(5000);
  await untilCentred(5000, 0.8);
  await page.getByRole('button', { name: 'Zoom in' }).click();
  // One press multiplies the zoom by 1.2, from 0.8 to 0.96. The next move has to keep that value
  // and not return to the old one.
  await vi.waitFor(async () => expect((await readView()).zoom).toBeCloseTo(0.96));
  await follow(6000);
  await untilCentred(6000, 0.96);
});

test('tools write their results into the nodes that show them, and on into the next', async () => {
  const graph = graphOf(
    node('tool', 'toolCall', { toolName: 'list', status: 'blocked' }),
    node('twin', 'toolCall', { toolName: 'list', status: 'blocked' }, 500),
    node('own', 'customNode-board', {}, 1000),
    node('text', 'textOutput', {}, 1500),
    node('code', 'codeNode', {}, 2000),
  );
  // The tool node leads to three nodes of different kinds, while its twin has no edges.
  graph.edges = ['own', 'text', 'code'].map((target) => ({ id: target, source: 'tool', target }));
  const page = await openCanvas({
    graphs: { trip: graph },
    answers: {
      '/api/custom-nodes/list': () => ({
        nodes: [{ id: 'board', name: 'Board', toolMapping: { plot: true } }],
      }),
    },
  });
  await nodeOf(page, 'code').waitFor({ state: 'attached' });
  // The custom nodes come from the server. Until they are known, a result of plot cannot be
  // matched to the board, whose mapping names that tool.
  await vi.waitUntil(() => page.evaluate(() => window.openGraph().canvas.getCustomNodes().length));
  const dataOf = (id: string) => page.evaluate((id) => window.openGraph().canvas.getNode(id)?.data, id);

  // Both nodes of the same tool receive the result, and an empty status leaves the earlier one in
  // place.
  await raise(page, 'kestrelbay:tool-result', { toolName: 'list', toolResult: ['a'], status: '' });
  for (const id of ['tool', 'twin'])
    await expect.poll(() => dataOf(id)).toMatchObject({ toolResult: ['a'], status: 'blocked' });
  await raise(page, 'kestrelbay:tool-result', { toolName: 'plot', toolResult: 'drawn', status: 'success' });
  await expect
    .poll(() => dataOf('own'))
    .toMatchObject({ toolResult: 'drawn', status: 'success', toolName: 'plot' });

  // Each kind of node gets the same result in its own form: the text node as indented JSON, the
  // code node as the object, and the custom node together with the tool's name.
  await raise(page, 'kestrelbay:push-downstream', {
    sourceNodeId: 'tool',
    result: { sum: 3 },
    toolName: 'add',
  });
  await expect
    .poll(() => dataOf('text'))
    .toMatchObject({
      textToDisplay: '{\n  "sum": 3\n}',
      runnerOutput: '{\n  "sum": 3\n}',
    });
  await expect.poll(() => dataOf('code')).toMatchObject({ scriptOutput: { sum: 3 } });
  await expect.poll(() => dataOf('own')).toMatchObject({ toolResult: { sum: 3 }, toolName: 'add' });
});

test('a pasted image becomes a node only once its file is stored', async () => {
  let isStored = false;
  const graphs = { trip: graphOf() };
  const page = await openCanvas({
    graphs,
    answers: {
      async '/api/fs/write-binary'(route) {
        if (!isStored) return route.fulfill({ status: 500, json: { error: 'Disk full' } });
        // The user leaves while the file is still being written, so the node has to be added and
        // saved without an open canvas.
        await page.getByRole('button', { name: 'Leave the canvas' }).click();
        return { filePath: route.request().postDataJSON().filePath };
      },
    },
  });
  await page.getByRole('button', { name: 'Tidy Layout' }).waitFor();
  // A string again, because the clipboard classes exist in the page but not for the type checker.
  const paste = () =>
    page.evaluate(`{
      const clipboardData = new DataTransfer();
      clipboardData.items.add(new File(['<svg/>'], 'x', { type: 'image/svg+xml' }));
      window.dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }));
    }`);
  await paste();
  await page.getByText('The image was not added: Disk full').waitFor();
  // The refused file must not leave a node behind that points to nothing.
  await expect.poll(() => page.locator('.react-flow__node').count()).toBe(0);
  isStored = true;
  // The user need not wait for it.
  await paste();
  await vi.waitUntil(() => graphs.trip.nodes.length === 1);
  // The pasted file is called just "x", so name and ending must come from elsewhere, here the
  // ending svg from the type image/svg+xml.
  expect(graphs.trip.nodes[0]!.data.label).toMatch(/^pasted_\d+\.svg$/);
});
