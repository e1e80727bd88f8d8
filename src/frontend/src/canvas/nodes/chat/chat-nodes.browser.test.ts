/*
 * Tests chat nodes in a real page, from the key press to the request and back to what the node
 * shows. A test opens a saved graph, often built with `node` and `chain`, and may give its own
 * answers for server routes. It then acts through keys and buttons, or changes node data through
 * the controller that the page offers. The effects of such a step come later, so results are often
 * polled; a plain `expect` stands where the state must already hold.
 */
import type { Locator, Page, Route } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { CanvasNode, NodeData, SavedGraph } from '#shared/graph/graph-records.js';
import type { GraphController } from '../../controller/graph-controller.js';
import { keysOf } from '../../testing/provider-answers.js';

/**
 * Callbacks given to `page.evaluate` run inside the page and cannot see the variables of the test,
 * so they reach the graph through this function.
 */
declare const window: { openGraph(): GraphController } & EventTarget;

/**
 * Nodes made here are 520 wide by default, so one placed at x 700 leaves a gap of 180 beside one
 * at 0.
 */
const node = (id: string, type: string, data: NodeData = {}, x = 0): CanvasNode => ({
  id,
  type,
  position: { x, y: 0 },
  style: { width: 520 },
  data,
});
/**
 * Links each node to the one after it. The index counts from the shortened list, so `nodes[index]`
 * is the node before: for a and b there is one edge, `to-b`, from a to b. A single node gets no
 * edge.
 */
const chain = (...nodes: CanvasNode[]): SavedGraph => ({
  nodes,
  edges: nodes.slice(1).map(({ id }, index) => ({ id: `to-${id}`, source: nodes[index]!.id, target: id })),
  viewport: { x: 40, y: 40, zoom: 1 },
});
const nodeOf = (page: Page, id: string) => page.locator(`.react-flow__node[data-id="${id}"]`);

/** A provider whose answers always fail, and what it was asked. */
function failingProvider() {
  const messages: string[] = [];
  const answer = (route: Route) => {
    messages.push(route.request().postDataJSON().messages.at(-1).content);
    return route.fulfill({ status: 500, json: { error: 'Out of order' } });
  };
  return { messages, answers: { '/api/claude-chat/stream': answer } };
}

test('a message survives input methods, failures and a visit elsewhere', async () => {
  const { messages, answers } = failingProvider();
  // As a new project begins, but for the height.
  const input = { ...node('input', 'claudeInput'), style: undefined, height: 255 };
  const page = await openCanvas({ graphs: { trip: chain(input) }, answers });
  const readWidth = async () => (await nodeOf(page, 'input').boundingBox())!.width;
  const box = nodeOf(page, 'input').getByRole('textbox');
  await box.click();
  const widthBefore = await readWidth();

  const keyboard = await page.context().newCDPSession(page);
  // Opens a composition of three characters. The Enter after it belongs to the input method and
  // must not send the unfinished text.
  await keyboard.send('Input.imeSetComposition', { text: 'にほん', selectionStart: 3, selectionEnd: 3 });
  await keyboard.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'Enter', code: 'Enter' });
  await keyboard.send('Input.insertText', { text: '日本' });
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('in May');
  expect(messages).toEqual([]);

  await page.getByRole('button', { name: 'Leave the canvas' }).click();
  await page.getByRole('button', { name: 'Come back' }).click();
  await expect.poll(() => box.inputValue()).toBe('日本\nin May');

  await box.press('Enter');
  await vi.waitUntil(() => messages.length === 1);
  expect(messages[0]).toContain('日本\nin May');
  await page.getByText('Claude Error - Try Again').waitFor();
  // Sending empties the box, so the text is here again because the failure gave it back.
  await expect.poll(() => box.inputValue()).toBe('日本\nin May');
  // The height was made for the text box, and the sent message may have needed more.
  await expect
    .poll(() => page.evaluate(() => window.openGraph().canvas.getNode('input')!.height))
    .toBeUndefined();
  await expect.poll(() => readWidth()).toBe(widthBefore);

  await page.evaluate(() => window.openGraph().canvas.updateNodeData('input', { inputText: 'By an agent' }));
  await vi.waitFor(async () => expect(await box.inputValue()).toBe('By an agent'));
});

test('a turn can be cancelled from its message and from its answer, and gives the message back', async () => {
  const graph = chain(node('answer', 'claudeResponse'), node('input', 'claudeInput', {}, 700));
  // The request stays open, so the turn is still running when Cancel is pressed.
  const neverAnswer = () => undefined;
  const page = await openCanvas({
    graphs: { trip: graph },
    answers: { '/api/claude-chat/stream': neverAnswer },
  });
  const box = nodeOf(page, 'input').getByRole('textbox');
  await box.fill('Never mind');
  // The second round sends without filling the box again, so it works only if the first
  // cancellation gave the message back.
  for (const id of ['input', 'answer']) {
    await box.press('Enter');
    // Gives the answer the handle of the running turn, so that its own Cancel button ends the same
    // request.
    await page.evaluate(() => {
      const { canvas } = window.openGraph();
      const { cancelHandleId } = canvas.getNode('input')!.data;
      canvas.updateNodeData('answer', { streamStatus: 'streaming', cancelHandleId });
    });
    await nodeOf(page, id).getByRole('button', { name: 'Cancel' }).click();
    await nodeOf(page, 'input').getByText('Canceled').waitFor();
    await expect.poll(() => box.inputValue()).toBe('Never mind');
  }
});

test('the options of the last answer are sent with one key, and cost no draft', async () => {
  const { messages, answers } = failingProvider();
  const content = 'How shall we go on?\nA) Book the ferry\nB) Compare prices';
  const input = { ...node('input', 'claudeInput', {}, 700), height: 255 };
  const graph = chain(node('answer', 'claudeResponse', { content }), input);
  const page = await openCanvas({ graphs: { trip: graph }, answers });
  // The options need more room than the node was given, of which others keep clear.
  const heightOf = async (part: Locator) => (await part.boundingBox())!.height;
  // The shell holds the content of the node, so equal heights mean that the node grew with its
  // options instead of letting them hang out below.
  await vi.waitFor(async () =>
    expect(await heightOf(nodeOf(page, 'input'))).toBe(
      await heightOf(nodeOf(page, 'input').locator('.node-shell')),
    ),
  );
  await nodeOf(page, 'input').getByRole('textbox').fill('A draft');
  // As a game in a preview leaves it.
  await page.evaluate(`window.__gameResult = 'Level 3'`);
  // The first round uses up the game result and the second must go without it. The options have to
  // come back after a failure, or the second press finds no button.
  for (const sent of [1, 2]) {
    await nodeOf(page, 'input').getByRole('button', { name: 'Compare prices' }).press('Enter');
    await vi.waitUntil(() => messages.length === sent);
    await page.getByText('Claude Error - Try Again').waitFor();
  }
  expect(messages[0]).toMatch(/I choose B\) Compare prices.+Level 3/s);
  // The end of the message directly after the label shows that the result was not sent twice.
  expect(messages[1]).toMatch(/I choose B\) Compare prices$/);
  // Enter on a button inside a node must not also reach the canvas, where it would select the
  // node.
  await expect.poll(() => page.locator('.react-flow__node.selected').count()).toBe(0);
  // As when the application was closed in between.
  await page.reload();
  await expect.poll(() => nodeOf(page, 'input').getByRole('textbox').inputValue()).toBe('A draft');
});

test('a draft outlives the option that was sent in its place', async () => {
  const content = 'How shall we go on?\nA) Book the ferry\nB) Compare prices';
  const done = { type: 'done', result: { text: 'All right.' } };
  const page = await openCanvas({
    graphs: {
      trip: chain(node('answer', 'claudeResponse', { content }), node('input', 'claudeInput', {}, 700)),
    },
    answers: {
      '/api/claude-chat/stream': (route) =>
        route.fulfill({ contentType: 'application/x-ndjson', body: JSON.stringify(done) }),
    },
  });
  await nodeOf(page, 'input').getByRole('textbox').fill('Are there cabins?');
  await page.getByRole('button', { name: 'Compare prices' }).click();
  await page.getByText('Sent to Claude').waitFor();
  // The sent node no longer has a text box, so this finds the one in the node that follows the
  // answer.
  const next = page.getByRole('textbox');
  await next.waitFor();
  await expect.poll(() => next.inputValue()).toBe('Are there cabins?');
  // The choice has been made, so the new input must not offer the same options again.
  await expect.poll(() => page.getByText('Choices').count()).toBe(0);
});

test('a conversation goes on by keyboard alone, and what is written is in sight', async () => {
  const text = 'A line of a long answer.\n'.repeat(60);
  const events = [
    { type: 'assistantText', text },
    { type: 'done', result: { text } },
  ];
  const body = events.map((event) => `${JSON.stringify(event)}\n`).join('');
  const page = await openCanvas({
    graphs: { trip: chain(node('input', 'claudeInput')) },
    answers: {
      '/api/claude-chat/stream': (route) => route.fulfill({ contentType: 'application/x-ndjson', body }),
    },
  });
  await nodeOf(page, 'input').getByRole('textbox').click();
  await page.keyboard.type('Where to?');
  await page.keyboard.press('Enter');
  const next = page.getByRole('textbox');
  // Nothing was clicked since the message was sent, so the focus must have moved by itself.
  await vi.waitUntil(() => next.evaluate((box) => box.matches(':focus')));
  // It stands below the answer, which fills the window.
  const bottom = async () => {
    const { y, height } = (await next.boundingBox())!;
    return y + height;
  };
  // The box has to start far down, or the check after typing would pass without any scrolling.
  await vi.waitFor(async () => expect(await bottom()).toBeGreaterThan(900));
  await page.keyboard.type('And then?');
  await vi.waitFor(async () => expect(await bottom()).toBeLessThan(830));
});

test('a text is typed out while it grows, and never to somebody who comes later', async () => {
  const page = await openCanvas({ graphs: { trip: chain(node('old', 'gptResponse', { content: 'Old.' })) } });
  await nodeOf(page, 'old').getByText('Old.').waitFor();
  // Replaces the whole text with `count` copies of the phrase, so a later call with a higher
  // number looks like an answer that grew.
  const write = (count: number, isGrowing: boolean) =>
    page.evaluate(
      ([count, isGrowing]) => {
        const content = 'So many words. '.repeat(count);
        const segments = [{ type: 'assistantText', content, isGrowing }];
        const timestamp = new Date().toISOString();
        window.openGraph().canvas.updateNodeData('old', { content, segments, timestamp });
      },
      [count, isGrowing] as const,
    );
  // The change is announced as well as stored, because a page gets no `storage` event for its own
  // writes.
  const setTyping = (enabled: boolean) =>
    page.evaluate(`
      localStorage.setItem('typewriterEffectEnabled', '${enabled}');
      window.dispatchEvent(new CustomEvent('kestrelbay:typewriter-toggle', { detail: { enabled: ${enabled} } }));
    `);
  /** How many times the words stand there, each time that this changes. */
  const watch = () =>
    page.evaluate(`{
      window.counts = [];
      const node = document.querySelector('[data-id="old"]');
      const count = () => window.counts.push(node.innerText.split('So many').length - 1);
      window.watch?.disconnect();
      window.watch = new MutationObserver(count);
      window.watch.observe(node, { subtree: true, childList: true, characterData: true });
    }`);
  const counts = () => page.evaluate<number[]>('window.counts');

  await write(1, true);
  await watch();
  await write(200, true);
  await vi.waitUntil(async () => (await counts()).at(-1) === 200);
  // Counts the different stages seen. Text put in at once would give 1, and phrase by phrase about
  // 200, so the bounds ask for growth in steps of several phrases.
  const steps = new Set(await counts()).size;
  expect([steps > 5, steps < 60]).toEqual([true, true]);

  await setTyping(false);
  await watch();
  await write(300, true);
  await vi.waitUntil(async () => (await counts()).at(-1) === 300);
  expect(new Set(await counts()).size).toBe(1);
  await setTyping(true);

  await page.getByRole('button', { name: 'Classic', exact: true }).click();
  await page.getByRole('button', { name: 'Canvas', exact: true }).click();
  // Read once without polling, since waiting would hide a text that is typed out again. Splitting
  // at 300 phrases gives 301 pieces.
  expect((await nodeOf(page, 'old').innerText()).split('So many')).toHaveLength(301);
});

test('an image in an answer is asked for only when the user wants to see it', async () => {
  const content = 'Look: ![the map](https://pictures.test/map.svg?private)';
  const page = await openCanvas({ graphs: { trip: chain(node('answer', 'lumoraResponse', { content })) } });
  const requests: string[] = [];
  await page.route('https://pictures.test/**', (route) => {
    requests.push(route.request().url());
    return route.fulfill({ contentType: 'image/svg+xml', body: '<svg xmlns="http://www.w3.org/2000/svg"/>' });
  });
  // The button is named after the full address, so the user can see what a click will ask for.
  const image = page.getByRole('button', { name: 'https://pictures.test/map.svg?private' });
  await image.waitFor();
  expect(requests).toEqual([]);
  await image.click();
  await page.getByRole('img', { name: 'the map' }).waitFor();
  expect(requests).toHaveLength(1);
});

test('an input node does not redraw with every word of the answer before it', async () => {
  const graph = chain(node('answer', 'localChatResponse'), node('input', 'claudeInput', {}, 700));
  const page = await openCanvas({ graphs: { trip: graph } });
  await nodeOf(page, 'input').getByText('Continue with Claude').waitFor();
  const { draws, seconds } = await page.evaluate(async () => {
    const { canvas } = window.openGraph();
    let reads = 0;
    // Only the node itself looks at this one.
    const data = Object.defineProperty({}, 'cancelHandleId', {
      // Drawing the node reads this property, so the reads measure the draws. `defineProperty`
      // makes it not enumerable by default, so a spread of the data adds no read.
      get() {
        reads++;
      },
    });
    canvas.setNodes((nodes) => nodes.map((node) => (node.id === 'input' ? { ...node, data } : node)));
    await canvas.settle();
    // The number of reads up to here stands for one draw and is the unit for the rest.
    const readsAtOnce = reads;
    const startedAt = performance.now();
    for (let word = 1; word <= 100; word++) {
      canvas.updateNodeData('answer', { content: 'word '.repeat(word) });
      await canvas.settle();
    }
    // With 2 reads at first and 10 in the end, this gives 10 / 2 - 1 = 4 further draws.
    return { draws: reads / readsAtOnce - 1, seconds: (performance.now() - startedAt) / 1000 };
  });
  // The context before it grows, which it tells four times a second.
  expect(draws).toBeLessThan(4 * seconds + 3);
});

test('an answer can be handed on to the models that are there', async () => {
  const page = await openCanvas({
    graphs: { trip: chain(node('answer', 'claudeResponse', { content: 'Hello' })) },
    answers: {
      '/api/health/providers': () => keysOf(),
      '/api/local-models/list': () => ({ models: [{ filename: 'small.gguf' }] }),
    },
  });
  const choices = page.getByTitle(/^Continue this conversation with/);
  await choices.first().waitFor();
  // One local model is listed and `keysOf` is given no provider, so the cloud models must be
  // missing.
  await expect.poll(() => choices.allInnerTexts()).toEqual(['Local']);
});

test('a table in Arabic begins at the right', async () => {
  // Both tables are in one answer, so the direction has to be found for each table and not for the
  // message.
  const content = '| الاسم | العدد |\n|---|---|\n| تفاح | 3 |\n\n| Name | Count |\n|---|---|\n| Apple | 3 |';
  const node = { id: 'answer', type: 'claudeResponse', position: { x: 0, y: 0 }, data: { content } };
  const page = await openCanvas({ graphs: { trip: { nodes: [node], edges: [] } } });
  const leftOf = async (text: string) => (await page.getByText(text).boundingBox())!.x;
  expect(await leftOf('الاسم')).toBeGreaterThan(await leftOf('العدد'));
  expect(await leftOf('Name')).toBeLessThan(await leftOf('Count'));
});
