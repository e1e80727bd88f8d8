/*
 * Runs the branch dialog in a real page, from the menu of an edge to the saved graph. Each test
 * passes a graph to openCanvas, works with it as a user would, and then reads the same graphs
 * object, in which the saved state appears. As saving and running take time, the tests wait for a
 * status before they compare data.
 */
import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { BranchConfig, SavedGraph } from '#shared/graph/graph-records.js';

/**
 * The id serves as the label too, so the names seen in the dialog are the ids.
 */
const node = (id: string, type: string, x: number) => ({
  id,
  type,
  position: { x, y: 0 },
  data: { label: id },
});

/** As in graphs that were made elsewhere. */
const withoutTracks = { enabled: true } as BranchConfig;

test('the user chooses what a branch lets pass, and a run shows it', async () => {
  const graphs: Record<string, SavedGraph> = {
    trip: {
      nodes: [
        { ...node('Me', 'userContext', 0), data: { label: 'Me', identity: 'Ada', currentProject: 'Trip' } },
        node('Display', 'textOutput', 500),
        node('Other', 'memo', 1000),
        { ...node('Old', 'codeNode', 1500), data: { label: 'Old', runnerOutput: 'From better days' } },
      ],
      edges: [{ id: 'branch', source: 'Me', target: 'Display', isBranch: true, branchConfig: withoutTracks }],
    },
  };
  const page = await openCanvas({ graphs });
  // Shift+F10 opens the context menu of the focused element, so the edge need not be hit with the
  // mouse.
  await page.locator('.react-flow__edge[data-id="branch"]').focus();
  await page.keyboard.press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Manage Branches' }).click();
  // The saved settings have no tracks, so this works only if missing ones are shown as checked.
  await page.getByLabel('Identity').uncheck();
  // Typing letter by letter would reveal any letter lost while the graph catches up.
  await page.getByLabel('Branch label').pressSequentially('Without me');
  await page.getByRole('button', { name: '+ Add New Branch' }).click();
  await page.getByRole('combobox', { name: 'Target node' }).click();
  // Me is the source and Display already has a branch, so both are missing from the options.
  await expect
    .poll(() => page.getByRole('option').allTextContents())
    .toEqual(['Other (memo)', 'Old (codeNode)']);
  await page.getByRole('option', { name: 'Other' }).click();
  await page.getByRole('button', { name: 'Create Branch' }).click();
  await page.getByText('To: Other (memo)').waitFor();
  await page.getByRole('button', { name: 'Done' }).click();

  await page.getByRole('button', { name: 'Run Flow' }).click();
  // Looks the node up again on each call, as saving may replace the objects in the graph.
  const read = () => graphs.trip!.nodes[1]!.data;
  await vi.waitUntil(() => read().status === 'updated');
  // The project passes and the name does not, because only the identity track was switched off.
  expect(read().runnerOutput).toContain('Trip');
  expect(read().runnerOutput).not.toContain('Ada');
  // No edge leads to Old, so the run skips it and leaves its earlier output alone.
  await vi.waitUntil(() => graphs.trip!.nodes[3]!.data.status === 'bypassed');
  expect(graphs.trip!.nodes[3]!.data.runnerOutput).toBe('From better days');
  expect(graphs.trip!.edges).toMatchObject([
    { branchConfig: { label: 'Without me', tracks: { identity: false, tools: true } } },
    { source: 'Me', target: 'Other', branchConfig: { enabled: true, label: 'Branch to Other' } },
  ]);
});

// Neither edge is marked as a branch; the connection is listed because it leads through a gate.
test('a gate that is shut can be opened again, also where the connection through it is no branch', async () => {
  const graphs: Record<string, SavedGraph> = {
    trip: {
      nodes: [
        node('Me', 'userContext', 0),
        { ...node('Gate', 'contextGate', 500), data: { label: 'Gate', enabled: false, status: 'blocking' } },
        node('Display', 'textOutput', 1000),
      ],
      edges: [
        { id: 'in', source: 'Me', target: 'Gate' },
        { id: 'out', source: 'Gate', target: 'Display' },
      ],
    },
  };
  const page = await openCanvas({ graphs });
  await page.locator('.node-blocked').waitFor();
  await page.locator('.react-flow__edge[data-id="in"]').focus();
  await page.keyboard.press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Manage Branches' }).click();
  // The edge ends at Gate, but the card names Display, the node behind it.
  await page.getByLabel('To: Display').check();
  await page.locator('.node-blocked').waitFor({ state: 'detached' });
  // The page shows the opened gate first; the saved graph follows, so it is awaited separately.
  await vi.waitUntil(() => graphs.trip!.nodes[1]!.data.status === 'passing');
});
