/*
 * Runs tool nodes on a real canvas in a browser, with graphs and server answers made up here. The
 * tests cover when a result starts closed, what a group writes back to its node's data, and how a
 * proposed keystone is approved from the conversation. Most steps act through the page as a user
 * would, while the data itself is read and changed through openGraph. Changes arrive with a delay,
 * so the checks poll or wait.
 */
import { expect, test } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import type { GraphController } from '../../controller/graph-controller.js';

/**
 * Gives only the type. The callbacks passed to evaluate run inside the page, where openGraph is
 * found on its window.
 */
declare const window: { openGraph(): GraphController };

const node = (id: string, type: string, x: number, data: NodeData): CanvasNode => ({
  ...{ id, type, data },
  position: { x, y: 250 },
});
const open = (nodes: CanvasNode[]) =>
  openCanvas({ graphs: { trip: { nodes, edges: [], viewport: { x: 20, y: 20, zoom: 1 } } } });

// The limit lies between the two lengths: 400 characters start open, 401 start closed.
test('only a result that was long from the start is closed', async () => {
  const page = await open([
    node('short', 'toolCall', 0, { toolResult: 'a'.repeat(400), status: 'pending' }),
    node('long', 'toolCall', 450, { toolResult: 'b'.repeat(401), status: 'complete' }),
  ]);
  const nodeOf = (id: string) => page.locator(`.react-flow__node[data-id="${id}"]`);
  await nodeOf('long').getByRole('button', { name: 'Expand' }).waitFor();
  // What a tool that makes images reports is a success like any other.
  await nodeOf('long').getByText('Status: success').waitFor();
  await expect.poll(() => nodeOf('long').locator('.handle-streaming').count()).toBe(0);

  // The pending call has the streaming mark that the finished one lacks.
  await expect.poll(() => nodeOf('short').locator('.handle-streaming').count()).toBe(1);
  // Grows the open result far beyond the limit. Its text must then be visible without a click,
  // which shows that length is not judged again later, and the height check makes sure that the
  // node does not grow along with it.
  await page.evaluate(() =>
    window.openGraph().canvas.updateNodeData('short', { toolResult: 'c'.repeat(5000), status: 'error' }),
  );
  await nodeOf('short').getByText('c'.repeat(5000)).waitFor();
  expect((await nodeOf('short').boundingBox())!.height).toBeLessThan(500);
});

test('a group can be renamed and looked into, and remembers both', async () => {
  const toolCalls = [
    {
      toolName: 'memory-search',
      toolArgs: { query: 'huts' },
      toolResult: { results: ['Hut'] },
      status: 'success',
    },
    { toolName: 'fs-list', toolArgs: {}, toolResult: 'Running…', status: 'pending' },
  ];
  // One call did succeed, but the stored count says 0. The stored number has to win, so no
  // "Succeeded:" label may appear further down.
  const page = await open([
    node('group', 'toolCallGroup', 0, { label: 'Tools (2)', toolCalls, successCount: 0 }),
  ]);
  const data = () => page.evaluate(() => window.openGraph().canvas.getNode('group')!.data);
  const title = page.getByRole('textbox', { name: 'Title' });

  // Escape must drop the new title: the next click finds the button only if it is still called
  // "Tools (2)". Enter then keeps the second title.
  await page.getByRole('button', { name: 'Tools (2)' }).click();
  await title.fill('Dropped');
  await title.press('Escape');
  await page.getByRole('button', { name: 'Tools (2)' }).click();
  await title.fill('Looking for huts');
  await title.press('Enter');
  await page.getByText('1 running').waitFor();
  // The count that the canvas has written holds.
  await expect.poll(() => page.getByLabel('Succeeded:').count()).toBe(0);

  // Names match by substring unless they are exact.
  await page.getByRole('button', { name: 'Expand', exact: true }).click();
  await page.getByRole('button', { name: 'memory-search' }).click();
  await page.getByRole('button', { name: 'raw' }).click();
  await page.getByRole('button', { name: 'args' }).click();
  await page.getByText('"query": "huts"').waitFor();
  // The opened card is stored as the node's id, "-tool-" and the index 0. Comparing toolCalls as
  // well shows that switching to the raw view and the arguments left the calls as they were.
  await expect
    .poll(() => data())
    .toMatchObject({
      ...{ label: 'Looking for huts', showExpanded: true, expandedToolId: 'group-tool-0', toolCalls },
    });

  // Hiding the calls also forgets which card was open.
  await page.getByRole('button', { name: 'Hide', exact: true }).click();
  await expect.poll(() => data()).toMatchObject({ showExpanded: false, expandedToolId: undefined });
});

test('what a model was told to remember is approved where it was said', async () => {
  // The same object is in the call's result and in the pending list, so the offer can be matched
  // to what the server knows.
  const keystone = { id: 'k1', content: 'The user sails at dawn' };
  const list = { pending: [keystone], approved: [] as object[] };
  const toolResult = { success: true, keystone };
  // The edges lead from the user's message through the group to the answer, which makes the three
  // nodes one exchange.
  const graph = {
    nodes: [
      node('claudeInput-1', 'claudeInput', 0, { userMessage: 'Remember this.', interactionState: 'sent' }),
      node('group', 'toolCallGroup', 450, { toolCalls: [{ toolName: 'keystone-propose', toolResult }] }),
      node('claudeResponse-1', 'claudeResponse', 950, { content: 'I proposed it.' }),
    ],
    edges: [
      { id: 'a', source: 'claudeInput-1', target: 'group' },
      { id: 'b', source: 'group', target: 'claudeResponse-1' },
    ],
    viewport: { x: 20, y: 20, zoom: 0.8 },
  };
  const page = await openCanvas({
    graphs: { trip: graph },
    answers: {
      '/api/keystone2/list': () => list,
      '/api/keystone2/approve': () => {
        // Emptying the pending list hands its entries to the approved one in a single step, so the
        // next list request already reports the keystone as approved.
        list.approved = list.pending.splice(0);
        return { success: true };
      },
    },
  });
  const offer = page.getByText('Remember this in every conversation?');
  await offer.waitFor();
  // The offer has to be there both before and after the switch to Classic.
  await page.getByRole('button', { name: 'Classic', exact: true }).click();
  await offer.waitFor();
  await page.getByRole('button', { name: 'Approve' }).click();
  await page.getByText('Remembered: The user sails at dawn').waitFor();
});
