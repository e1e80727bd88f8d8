/*
 * Runs the branch menu of a second connection step by step and prints the milliseconds passed
 * since the start after each one. The times add up, so the cost of a step is the difference
 * between its line and the one before. The helpers build the graph and work the edges, and the
 * saved graph object tells when a choice has arrived.
 */
import type { Page, Route } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { openCanvas } from '../../../../../desktop/testing/open-canvas.js';
import type { CanvasNode, SavedGraph } from '../../../../shared/graph/graph-records.js';

const input = (id: string, type: string, y: number, x = 900): CanvasNode => ({
  id,
  type,
  position: { x, y },
  data: { label: id },
});
const nodeOf = (page: Page, id: string) => page.locator(`.react-flow__node[data-id="${id}"]`);

async function openTrip(answers: Record<string, (route: Route) => unknown> = {}) {
  const nodes = [
    input('ask', 'claudeInput', 0, 0),
    input('next', 'gptInput', 500),
    input('also', 'geminiInput', 1000),
  ];
  // No viewport is given here, so where the nodes appear on the screen is left to the canvas.
  const graphs: Record<string, SavedGraph> = { trip: { nodes, edges: [] } };
  const page = await openCanvas({ graphs, answers });
  await nodeOf(page, 'also').getByRole('textbox').waitFor();
  return { page, graphs };
}

/**
 * The button goes down over the source handle and up over the target handle; the order of these
 * four steps is what makes it a connection.
 */
async function connect(page: Page, sourceId: string, targetId: string): Promise<void> {
  await nodeOf(page, sourceId).locator('.react-flow__handle.source').hover();
  await page.mouse.down();
  await nodeOf(page, targetId).locator('.react-flow__handle.target').hover({ force: true });
  await page.mouse.up();
}

async function chooseOfEdge(page: Page, targetId: string, command: string): Promise<void> {
  await page.locator(`.react-flow__edge[data-id^="edge-ask-${targetId}"]`).focus();
  await page.keyboard.press('Shift+F10');
  await page.getByRole('menuitem', { name: command }).click();
}

test('what flows along a second connection can be chosen from its menu', async () => {
  // Taken before the canvas opens, so the first figure includes loading the page.
  const t0 = Date.now();
  const { page, graphs } = await openTrip();
  console.log(Date.now() - t0, 'open');
  await connect(page, 'ask', 'next');
  console.log(Date.now() - t0, "await connect(page, 'ask', 'next');");
  await connect(page, 'ask', 'also');
  console.log(Date.now() - t0, "await connect(page, 'ask', 'also');");
  await chooseOfEdge(page, 'also', 'Manage Branches');
  console.log(Date.now() - t0, "await chooseOfEdge(page, 'also', 'Manage");
  await page.getByRole('dialog').getByRole('checkbox', { name: 'Tools' }).click();
  console.log(Date.now() - t0, "await page.getByRole('dialog').getByRole");
  await page.getByRole('button', { name: 'Done' }).first().click();
  console.log(Date.now() - t0, "await page.getByRole('button', { name: '");
  // The second edge and its `branchConfig` may not be saved yet, hence the optional steps: until
  // then the comparison is false and polling goes on, for 10 seconds at most.
  await vi.waitUntil(() => graphs.trip!.edges[1]?.branchConfig?.tracks.tools === false, { timeout: 10_000 });
  console.log(Date.now() - t0, 'await vi.waitUntil(() => graphs.trip!.ed');
  await chooseOfEdge(page, 'also', 'Delete Edge');
  console.log(Date.now() - t0, "await chooseOfEdge(page, 'also', 'Delete");
  // Two edges were made, so one left means that the deletion was saved.
  await vi.waitUntil(() => graphs.trip!.edges.length === 1, { timeout: 10_000 });
  console.log(Date.now() - t0, 'await vi.waitUntil(() => graphs.trip!.ed');
});
