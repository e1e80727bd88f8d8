/*
 * Drives the canvas in a real page with three input nodes, wires them by mouse and keyboard, and
 * answers the model endpoints from route handlers that record each request. A test judges
 * forwarding by these records, by the text on the page and by the graph object that `openTrip`
 * returns, in which saved changes show up. Each test opens its own trip, so no nodes, edges or
 * records pass between tests. Requests are kept in the order in which they arrive, so an index
 * such as `requests[1]` stands for a step of the chain.
 */
import type { Page, Route } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import { showCanvas } from '#desktop/testing/show-canvas.js';
import type { CanvasNode, SavedGraph } from '#shared/graph/graph-records.js';

const input = (id: string, type: string, y: number, x = 900): CanvasNode => ({
  id,
  type,
  position: { x, y },
  data: { label: id },
});
const nodeOf = (page: Page, id: string) => page.locator(`.react-flow__node[data-id="${id}"]`);

/**
 * Maps endpoint paths to handlers. It returns once the last input node shows its text box, so that
 * the mouse steps that follow find the nodes in place.
 */
async function openTrip(answers: Record<string, (route: Route) => unknown> = {}) {
  const nodes = [
    input('ask', 'claudeInput', 0, 0),
    input('next', 'gptInput', 500),
    input('also', 'geminiInput', 1000),
  ];
  // Brings the widely spaced nodes close together for the mouse: `also` at (900, 1000) is drawn at
  // 900 × 0.6 + 60 = 600 across and 1000 × 0.6 + 70 = 670 down.
  const viewport = { x: 60, y: 70, zoom: 0.6 };
  const graphs: Record<string, SavedGraph> = { trip: { nodes, edges: [], viewport } };
  const page = await openCanvas({ graphs, answers });
  await nodeOf(page, 'also').getByRole('textbox').waitFor();
  return { page, graphs };
}

/**
 * Hovering moves the real pointer, so the two hovers around the pressed button make up a drag from
 * handle to handle. The second is forced, because whatever is drawn under the pointer during a
 * drag would otherwise hold up Playwright's checks.
 */
async function connect(page: Page, sourceId: string, targetId: string): Promise<void> {
  await nodeOf(page, sourceId).locator('.react-flow__handle.source').hover();
  await page.mouse.down();
  await nodeOf(page, targetId).locator('.react-flow__handle.target').hover({ force: true });
  await page.mouse.up();
}

/**
 * Works for edges out of `ask` only, as the id prefix shows. Focus and Shift+F10 open the menu
 * without having to hit a thin line with the pointer.
 */
async function chooseOfEdge(page: Page, targetId: string, command: string): Promise<void> {
  await page.locator(`.react-flow__edge[data-id^="edge-ask-${targetId}"]`).focus();
  await page.keyboard.press('Shift+F10');
  await page.getByRole('menuitem', { name: command }).click();
}

test('an answer goes on along a connection that the user has made, once, whoever else opens the graph', async () => {
  const requests: string[] = [];
  const authors: (string | undefined)[] = [];
  // Records the last message and the author header before it answers, so both lists grow in step.
  const answerWith = (text: string) => (route: Route) => {
    requests.push(route.request().postDataJSON().messages.at(-1).content);
    authors.push(route.request().headers()['x-kestrelbay-actor']);
    const events = [
      { type: 'assistantText', text },
      { type: 'done', result: { text } },
    ];
    // The stream is one JSON event per line, each ended by a line break.
    return route.fulfill({ body: events.map((event) => `${JSON.stringify(event)}\n`).join('') });
  };
  const answers = {
    '/api/claude-chat/stream': answerWith('Pack light.'),
    '/api/gpt-chat/stream': answerWith('Take a raincoat.'),
  };
  const { page, graphs } = await openTrip(answers);
  await connect(page, 'ask', 'next');
  await chooseOfEdge(page, 'next', 'Enable Auto-Forward');
  // Another window is told of the answers, too.
  const other = await page.context().newPage();
  // The second window gets the same handlers, so an answer that it sent on by itself would raise
  // the count in `requests`.
  await showCanvas(other, { graphs, answers });
  await nodeOf(other, 'also').waitFor();
  await nodeOf(page, 'ask').getByRole('textbox').fill('What do I need in Lisbon?');
  await page.keyboard.press('Enter');
  await page.getByText('Take a raincoat.').first().waitFor();
  expect(requests).toHaveLength(2);
  expect(requests[1]).toContain('Pack light.');
  // The memory must not take a model's words for the user's.
  expect(authors).toEqual([undefined, 'unknown-ai']);

  // The reload below proves something only if the saved graph already holds the finished answer.
  // Otherwise the page would come back without anything that could be forwarded again.
  const isSaved = () =>
    graphs.trip!.nodes.some(({ type, data }) => type === 'gptResponse' && data.streamStatus === 'complete');
  await vi.waitUntil(isSaved);
  await other.getByText('Take a raincoat.').first().waitFor();
  await page.reload();
  await page.getByText('Take a raincoat.').first().waitFor();
  // Longer than the 500 ms that a forwarded turn waits before it is sent, so a repeated one would
  // have reached `requests` by now.
  await page.waitForTimeout(1500);
  expect(requests).toHaveLength(2);
});

test('an answer takes no text from the user who writes to the next model, and goes along with it', async () => {
  const requests: { content: string }[][] = [];
  let finish = () => {};
  const isWritten = new Promise<void>((resolve) => {
    finish = resolve;
  });
  // The request is recorded at once, but its answer waits for `ready`. This leaves time to put the
  // cursor into the next node before the first answer is finished.
  const answerWith = (text: string, ready?: Promise<void>) => async (route: Route) => {
    requests.push(route.request().postDataJSON().messages);
    await ready;
    await route.fulfill({ body: `${JSON.stringify({ type: 'done', result: { text } })}\n` });
  };
  const { page } = await openTrip({
    '/api/claude-chat/stream': answerWith('Pack light.', isWritten),
    '/api/gpt-chat/stream': answerWith('Far too light.'),
    '/api/gemini-chat/stream': answerWith('Viel zu leicht.'),
  });
  for (const [from, to] of [
    ['ask', 'next'],
    ['next', 'also'],
  ] as const) {
    await connect(page, from, to);
    await page.locator(`.react-flow__edge[data-id^="edge-${from}-${to}"]`).focus();
    await page.keyboard.press('Shift+F10');
    await page.getByRole('menuitem', { name: 'Enable Auto-Forward' }).click();
  }
  // This draft has to be there before the chain starts: it is what makes the second answer wait at
  // `also`.
  await nodeOf(page, 'also').getByRole('textbox').fill('Translate into German:');
  await nodeOf(page, 'ask').getByRole('textbox').fill('What do I need in Lisbon?');
  await page.keyboard.press('Enter');
  // The cursor alone, without any text, must be enough to hold the answer back, so the click comes
  // before `finish()`.
  await nodeOf(page, 'next').getByRole('textbox').click();
  finish();
  await nodeOf(page, 'next').getByText('Claude has answered').waitFor();
  await page.keyboard.type('Criticise this');
  await page.keyboard.press('Enter');
  await nodeOf(page, 'also').getByText('GPT has answered').waitFor();
  // The held answer and the user's words arrive as two messages in this order, and the user's own
  // text comes last.
  expect(requests[1]!.slice(-2).map(({ content }) => content)).toEqual([
    expect.stringContaining('Pack light.'),
    expect.stringMatching(/\] Criticise this$/),
  ]);

  // Sends only the held answer, marked as the words of a model. The draft must not go along with
  // it, and is looked for in the last text box afterwards.
  await nodeOf(page, 'also').getByRole('button', { name: 'Send the answer alone' }).click();
  await page.getByText('Viel zu leicht.').first().waitFor();
  expect(requests[2]!.at(-1)!.content).toMatch(/source: gpt\), not by the user.\]\n\nFar too light.$/);
  await expect.poll(() => page.getByRole('textbox').last().inputValue()).toBe('Translate into German:');
});

test('what flows along a second connection can be chosen from its menu', async () => {
  const { page, graphs } = await openTrip();
  await connect(page, 'ask', 'next');
  await connect(page, 'ask', 'also');
  await chooseOfEdge(page, 'also', 'Manage Branches');
  await page.getByRole('dialog').getByRole('checkbox', { name: 'Tools' }).click();
  await page.getByRole('button', { name: 'Done' }).first().click();
  // Edges are saved in the order they were made, so index 1 is the one from `ask` to `also`.
  await vi.waitUntil(() => graphs.trip!.edges[1]?.branchConfig?.tracks.tools === false);
  await chooseOfEdge(page, 'also', 'Delete Edge');
  await vi.waitUntil(() => graphs.trip!.edges.length === 1);
});
