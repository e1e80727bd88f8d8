/*
 * Drives two windows of one browser context, which therefore share the locks behind the stream
 * slots. Seven questions compete for four slots, and each slot is then freed in another way: by a
 * failed answer, a cancelled one and a closed window. The number of requests that reach the route
 * shows how many got their turn.
 */
import type { Route } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { openPage } from '#desktop/testing/browser.js';
import { showCanvas } from '#desktop/testing/show-canvas.js';

const CHAT = '/api/claude-chat/stream';
const input = (index: number) => ({
  id: `input-${index}`,
  type: 'claudeInput',
  position: { x: index * 500, y: 0 },
  data: {},
});

test('four answers stream at once in all windows together, and the others wait for their turn', async () => {
  const streams: Route[] = [];
  // Routes are kept unanswered, so each stream holds its slot until the test ends it.
  const answers = { [CHAT]: (route: Route) => void streams.push(route) };
  const first = await openPage();
  const second = await first.context().newPage();
  for (const [page, graphId, questions] of [
    [second, 'trip', 4],
    [first, 'voyage', 3],
  ] as const) {
    const nodes = Array.from({ length: questions }, (_, index) => input(index));
    await page.bringToFront();
    await showCanvas(page, { graphId, graphs: { [graphId]: { nodes, edges: [] } }, answers });
    for (const { id } of nodes) {
      const box = page.locator(`[data-id="${id}"] textarea`);
      await box.fill('Which way?');
      await box.press('Enter');
    }
  }
  // Counted in the first window only: the second asked before it and holds all four slots.
  const waiting = first.getByText('Waiting for another answer…');
  await vi.waitUntil(() => streams.length === 4);
  await expect.poll(() => waiting.count()).toBe(3);

  // Whatever ends one of the answers makes room for the next.
  await streams[0]!.fulfill({ status: 500, json: { error: 'Overloaded' } });
  await vi.waitUntil(() => streams.length === 5);
  await second.bringToFront();
  // The first Cancel button belongs to the answer that has failed, and may go any moment.
  await second.getByRole('button', { name: 'Cancel' }).last().click();
  await vi.waitUntil(() => streams.length === 6);
  // Two streams were left here, so two slots come free for the one question still waiting.
  await second.close();
  await vi.waitUntil(() => streams.length === 7);
  await expect.poll(() => waiting.count()).toBe(0);
});
