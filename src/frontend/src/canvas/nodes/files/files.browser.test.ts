/*
 * Drives file nodes and the file browser in a real page, against a workspace that is a plain
 * object in the test. openNode puts one node on a canvas and answers the file requests from that
 * object, so a test can look at what was written. A switch makes writes fail, to show that neither
 * the node nor an edited text suffers. Checks go through visible texts, the node's data and the
 * workspace.
 */
import type { Page, Route } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import type { GraphController } from '../../controller/graph-controller.js';

/**
 * Only a type for the callbacks that run inside the page; it creates nothing in the test itself.
 */
declare const window: { openGraph(): GraphController };

const TIME = 'Modified: 3/14/2026, 10:00:00 AM';
/**
 * The path serves as name and label too. Size and type are left out.
 */
const fileOf = (filePath: string): NodeData => ({
  ...{ label: filePath, fileName: filePath, filePath },
  ...{ projectId: 'test-project', status: 'attached' },
});
/**
 * The callback runs in the page and cannot see the test's variables, so the id is passed along as
 * an argument. What comes back is a copy of the data.
 */
const dataOf = (page: Page, id: string) =>
  page.evaluate((id) => window.openGraph().canvas.getNode(id)!.data, id);

/** A canvas with one node, and a workspace that keeps what is written to it. */
async function openNode(
  type: string,
  data: NodeData,
  workspace: Record<string, string> = {},
  others: CanvasNode[] = [],
) {
  // An object, so that a test can flip the switch later and the routes see it at the next request.
  const server = { isFull: false };
  // Makes both write routes, which differ only in how they get the text out of the body. A refused
  // write returns before it touches the workspace.
  const write = (readText: (body: { content: string; base64: string }) => string) => (route: Route) => {
    if (server.isFull) return route.fulfill({ status: 400, json: { error: 'The disk is full' } });
    const body = route.request().postDataJSON();
    workspace[body.filePath] = readText(body);
    return { success: true, filePath: body.filePath };
  };
  const node: CanvasNode = { id: 'node', type, position: { x: 0, y: 0 }, data };
  const page = await openCanvas({
    graphs: { trip: { nodes: [node, ...others], edges: [], viewport: { x: 100, y: 250, zoom: 1 } } },
    answers: {
      '/api/fs/read': (route) => ({ content: workspace[route.request().postDataJSON().filePath] }),
      '/api/fs/write': write(({ content }) => content),
      '/api/fs/write-binary': write(({ base64 }) => atob(base64)),
      '/api/fs/list': (route) => {
        // A trailing slash is dropped, so "context/" and "context" list the same files.
        const folder = new URL(route.request().url()).searchParams.get('path')!.replace(/\/$/, '');
        const files = Object.entries(workspace).filter(([path]) => path.startsWith(`${folder}/`));
        const lines = files.map(([path, text]) => {
          // Has the form that readListedEntry takes apart: "context/plan.md" with the text "old"
          // becomes "plan.md (File, 3 bytes, ...)" within "context".
          return `${path.slice(folder.length + 1)} (File, ${text.length} bytes, ${TIME})`;
        });
        // The top folder shows one fixed folder, whatever the workspace holds.
        return { items: folder === '.' ? [`context (Directory, ${TIME})`] : lines };
      },
    },
  });
  // A name given as text matches any part of a button's name, regardless of case.
  return { page, workspace, server, press: (name: string) => page.getByRole('button', { name }).click() };
}

test('a chosen file is kept in the workspace, overwrites nothing, and goes along with the open message', async () => {
  // With this name and no path, hasFile says no and the node shows its picker.
  const empty = { filePath: '', fileName: 'Click to select file', status: 'idle' };
  const message = { id: 'message', type: 'claudeInput', position: { x: 500, y: 0 }, data: {} };
  const { page, workspace, server } = await openNode('file', empty, { 'context/plan.md': 'old' }, [message]);
  const plan = { name: 'plan.md', mimeType: 'text/markdown', buffer: Buffer.from('new') };

  const picker = page.locator('.react-flow input[type=file]');

  server.isFull = true;
  await picker.setInputFiles(plan);
  await page.getByText('Failed to save file: The disk is full').waitFor();
  // The path is still empty because the node is updated only after the file has been stored.
  expect((await dataOf(page, 'node')).filePath).toBe('');

  server.isFull = false;
  // Choosing the same file again works because the picker empties its input after each choice.
  await picker.setInputFiles(plan);
  await page.getByText('Connected to chat').waitFor();
  const { filePath } = await dataOf(page, 'node');
  // The new path is read from the node, so the test does not depend on how a free name is formed.
  expect(workspace).toEqual({ 'context/plan.md': 'old', [filePath as string]: 'new' });

  // The edge goes with the message. The file's status stays attached, but without an edge it reads
  // as ready to connect.
  await page.evaluate(() => window.openGraph().canvas.removeNodes(['message']));
  await page.getByText('Ready to connect').waitFor();
});

test('an edited text is lost neither to a failed save nor to a visit elsewhere', async () => {
  // Mixed line breaks on purpose: a text field knows only \n, so saving its value as it is would
  // change lines nobody touched.
  const files = { 'plan.md': 'one\r\ntwo\nthree' };
  const { page, workspace, server, press } = await openNode('file', fileOf('plan.md'), files);
  await press('Edit Code');
  await page.getByRole('textbox', { name: 'plan.md' }).fill('one\ntwo\nfour\nfive');
  // Nothing has been saved yet. The open text survives because useOpenFiles holds it outside the
  // canvas.
  await press('Leave the canvas');
  await press('Come back');

  server.isFull = true;
  await press('Save & Exit');
  // Looked up within the dialog, since "Save" also matches the buttons of the node behind it.
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
  await page.getByText('Failed to save file: The disk is full').waitFor();
  await expect
    .poll(() => page.getByRole('textbox', { name: 'plan.md' }).inputValue())
    .toBe('one\ntwo\nfour\nfive');

  server.isFull = false;
  await press('Save & Exit');
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
  await page.getByRole('button', { name: 'Edit Code' }).waitFor();
  // The untouched breaks are as before, \r\n and then \n; the new one after "four" comes out as
  // \r\n.
  expect(workspace['plan.md']).toBe('one\r\ntwo\nfour\r\nfive');

  await press('Edit Code');
  await page.getByRole('textbox', { name: 'plan.md' }).fill('six');
  await press('Save & Exit');
  await press('Discard');
  await page.getByRole('button', { name: 'Edit Code' }).waitFor();
  // Discarding wrote nothing, so "six" never reached the workspace.
  expect(workspace['plan.md']).toBe('one\r\ntwo\nfour\r\nfive');
});

test('what is no text cannot be edited, since saving would destroy it', async () => {
  // Both characters at the end are ones that isReadable refuses, so loading fails before an editor
  // can open.
  const { page, press } = await openNode('file', fileOf('sun.pdf'), { 'sun.pdf': '%PDF \uFFFD\0' });
  await press('Edit Code');
  await page.getByText('It is not a text file').waitFor();
  await expect.poll(() => page.getByRole('textbox').count()).toBe(0);
});

test('a node shows the first 1,000 characters of its file, and a page beside it', async () => {
  // The first page has 4 + 996 = 1,000 characters and must be shown whole. The second has 1,001
  // and is cut to 1,000 with "..." after them.
  const pages = { 'sun.HTM': `<h1>${'a'.repeat(996)}`, 'moon.html': 'b'.repeat(1001) };
  const { page, press } = await openNode('file', fileOf('sun.HTM'), pages);
  await press('Show Preview');
  await vi.waitUntil(async () => (await dataOf(page, 'node')).contentPreview === pages['sun.HTM']);
  await page.evaluate((data) => window.openGraph().canvas.updateNodeData('node', data), fileOf('moon.html'));
  // The preview is still on from the first file; hiding and showing it makes the node load the
  // beginning of the new one.
  await press('Hide Preview');
  await press('Show Preview');
  await page.getByText(`${'b'.repeat(1000)}...`).waitFor();

  await press('Render');
  // A second press adds a second display and does not reuse the first.
  await press('Render');
  await vi.waitUntil(() => page.evaluate(() => window.openGraph().canvas.getEdges().length === 2));
  const displays = await page.evaluate(() => window.openGraph().canvas.getNodes().slice(1));
  // The displays hold all 1,001 characters, not the shortened beginning.
  expect(displays.map(({ type, data }) => [type, data.textToDisplay])).toEqual([
    ['textOutput', pages['moon.html']],
    ['textOutput', pages['moon.html']],
  ]);
  await vi.waitUntil(async () => (await page.locator('iframe[title="moon.html Preview"]').count()) === 2);
});

test('files are found in their folders and dragged onto the canvas', async () => {
  const data = { currentPath: '.', projectId: 'test-project', status: 'idle' };
  const { page, press } = await openNode('fileBrowser', data, { 'context/plan (old).md': 'old' });
  await press('context');
  const canvas = page.locator('.react-flow__pane');
  await page.getByText('plan (old).md').dragTo(canvas, { targetPosition: { x: 700, y: 500 } });
  await page.getByText('File "plan (old).md" attached to canvas').waitFor();
  const [browser, file] = await page.evaluate(() => window.openGraph().canvas.getNodes());
  // The browser node has not moved, since the rows keep their pointer events to themselves.
  expect(browser!.position).toEqual({ x: 0, y: 0 });
  // The size of 3 comes from the listing's line for the text "old", carried along by the drag.
  expect(file!.data).toMatchObject({ filePath: 'context/plan (old).md', fileSize: 3 });
  await press('Up one level');
  await page.getByText('Path: .', { exact: true }).waitFor();
});
