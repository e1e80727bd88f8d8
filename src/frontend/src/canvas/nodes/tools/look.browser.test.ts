/*
 * Lays tool nodes in many states on one canvas, opens it in a browser and takes three screenshots
 * for a person to look at. Nothing is asserted: the test fails when a step throws or times out,
 * not when a node looks wrong. The graph and the answers of the server are made up here and handed
 * to openCanvas. Clicks between the pictures then switch single nodes to another view, so the
 * order of the steps decides what each picture shows.
 */
import { test } from 'vitest';
import { openCanvas } from '../../../../../../desktop/testing/open-canvas.js';

/**
 * A whole page with a coloured background, which makes its rendered view easy to tell from its
 * code in the pictures.
 */
const html =
  '<!doctype html><html><head><title>x</title></head><body style="font:16px sans-serif;background:#fde68a"><h1>Hello page</h1><button onclick="kestrelbay.emit(\'result\', {score: 7})">Report</button></body></html>';
/**
 * The extra fields are spread last, so a style given there replaces the default width as a whole
 * and is not merged with it: the "sized" node ends up 520 by 640.
 */
const n = (id: string, type: string, x: number, y: number, data: any, extra: any = {}) => ({
  id,
  type,
  position: { x, y },
  style: { width: 420 },
  data,
  ...extra,
});
/**
 * The list view shows 20 entries at most, so these 25 also bring out its "+5 more..." line.
 */
const long = {
  results: Array.from({ length: 25 }, (_, i) => ({
    title: `Hit ${i + 1}: a hut on the northern route that has water and a stove`,
    score: i,
  })),
};
/**
 * Answers each request for a raw file, whatever path the query asks for.
 */
const png = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
test('look', async () => {
  // The ids are what the clicks below look nodes up by. Several results are chosen for the order
  // in which the renderer tests them: "img" also has success set, yet shows as a picture, and
  // "byp" has both a text and a list, so it shows the text with a "1 result" badge. The group
  // starts with its first call open, since "group-tool-0" is the node's id, "-tool-" and the index
  // 0.
  const nodes = [
    n('run', 'toolCall', 0, 0, {
      label: 'Tool: write_file_content',
      toolName: 'write_file_content',
      toolArgs: { filePath: 'a.html' },
      toolResult: 'Running…',
      status: 'pending',
    }),
    n('ok', 'toolCall', 460, 0, {
      label: 'Tool: write_file_content',
      toolName: 'write_file_content',
      toolArgs: { filePath: 'pages/hello.html', content: html },
      toolResult: { success: true, filePath: 'pages/hello.html', size: 213 },
      status: 'success',
    }),
    n('err', 'toolCall', 920, 0, {
      label: 'Tool: fs-write',
      toolName: 'fs-write',
      toolArgs: { filePath: 'x' },
      toolResult: { error: 'The disk is full', details: 'No space left on device' },
      status: 'error',
      errorDetails: 'ENOSPC: no space left on device, write',
    }),
    n('img', 'toolCall', 1380, 0, {
      label: 'Tool: generate_image',
      toolName: 'generate_image',
      toolArgs: { prompt: 'a sun' },
      toolResult: {
        success: true,
        filePath: 'images/sun.png',
        projectId: 'p',
        dimensions: { width: 1024, height: 1024 },
        fileSize: 204800,
        model: 'painter-2',
      },
      status: 'complete',
    }),
    n('long', 'toolCall', 0, 500, {
      label: 'Tool: search',
      toolName: 'search',
      toolArgs: '{"query":"huts"}',
      toolResult: long,
      status: 'success',
    }),
    n('tree', 'toolCall', 460, 500, {
      label: 'Tool: get_system_info',
      toolName: 'get_system_info',
      toolArgs: {},
      toolResult: { cpu: 8, disks: [{ name: 'a' }, { name: 'b' }], os: { name: 'x', version: 3 } },
      status: 'blocked',
      isLocked: true,
    }),
    n('byp', 'toolCall', 920, 500, {
      label: 'Tool: say',
      toolName: 'say',
      toolArgs: {},
      toolResult: { resultText: 'Two lines\nof text', results: [1] },
      status: 'unknown',
      bypassed: true,
    }),
    n('group', 'toolCallGroup', 1380, 500, {
      label: 'Tools (4)',
      groupType: 'mixed',
      streamActive: true,
      showExpanded: true,
      expandedToolId: 'group-tool-0',
      successCount: 1,
      errorCount: 1,
      toolCalls: [
        { toolName: 'memory-search', toolArgs: { query: 'huts' }, toolResult: long, status: 'success' },
        {
          toolName: 'fs-read',
          toolArgs: { path: 'a.md' },
          toolResult: 'gone',
          status: 'error',
          errorDetails: 'ENOENT',
        },
        { toolName: 'fs-list', toolArgs: {}, toolResult: 'Running…', status: 'pending' },
        {
          toolName: 'blocked-one',
          toolArgs: {},
          toolResult: { blocked: true, reason: 'again' },
          status: 'blocked',
        },
      ],
    }),
    n('closed', 'toolCallGroup', 0, 800, {
      label: '',
      groupType: 'file_operations',
      toolCalls: [{ toolName: 'read_file', status: 'success', toolResult: 'x' }],
      summary: '1 operation: 1 succeeded',
    }),
    n(
      'sized',
      'toolCall',
      1860,
      0,
      {
        label: 'Tool: write_file_content',
        toolName: 'write_file_content',
        toolArgs: { filePath: 'pages/hello.html', content: html.repeat(20) },
        toolResult: { success: true, filePath: 'pages/hello.html', size: 213 },
        status: 'success',
      },
      { width: 520, height: 640, style: { width: 520, height: 640 } },
    ),
  ];
  // Carries the HTML from the stage request over to the preview request. The stage answer has to
  // run first, or the preview would be an empty page, and a later stage request replaces what an
  // earlier one left.
  let staged = '';
  const page = await openCanvas({
    graphs: { trip: { nodes, edges: [], viewport: { x: 20, y: 80, zoom: 1 } } } as any,
    answers: {
      '/api/fs/raw': (r: any) => r.fulfill({ body: png, contentType: 'image/png' }),
      '/api/preview/stage': (r: any) => {
        staged = r.request().postDataJSON().html;
        return { url: '/preview/abc' };
      },
      '/preview/abc': (r: any) => r.fulfill({ body: staged, contentType: 'text/html' }),
    },
  });
  // Errors are printed but do not fail the test. Uncaught exceptions of the page come as a
  // separate event, hence the second listener.
  page.on('console', (m) => m.type() === 'error' && console.log(m.text().slice(0, 400)));
  page.on('pageerror', (m) => console.log('PAGEERROR', m.message));
  // Wide enough for the rightmost node at zoom 1: it starts at 1860, is 520 wide and is shifted by
  // the viewport's 20, which makes 2400.
  await page.setViewportSize({ width: 2460, height: 1500 });
  // A fixed pause, since there is no single condition that tells when all pictures and previews
  // have settled. The three pauses come to 3.1 seconds, well within the test's limit of 120
  // seconds.
  await page.waitForTimeout(1500);
  await page.screenshot({ path: '/tmp/jshots/tools-1.png' });
  const node = (id: string) => page.locator(`.react-flow__node[data-id="${id}"]`);
  await node('ok').getByRole('button', { name: 'Render' }).click();
  await node('sized').getByRole('button', { name: 'View Code' }).click();
  await node('err').getByRole('button', { name: 'raw' }).click();
  await node('long').getByRole('button', { name: 'Expand' }).click();
  // This node is locked, so the click on its "os" field may not get through. The catch prints that
  // and lets the remaining steps run.
  await node('tree')
    .getByRole('button', { name: /os/ })
    .click()
    .catch(() => console.log('locked click fails'));
  await node('group').getByRole('button', { name: 'raw' }).click();
  await node('closed').getByRole('button', { name: 'Expand' }).click();
  await node('img').getByRole('button', { name: 'Args' }).click();
  await page.waitForTimeout(800);
  await page.screenshot({ path: '/tmp/jshots/tools-2.png' });
  // Goes back to the page after its code was shown, so that the third picture has the view after a
  // full round.
  await node('sized').getByRole('button', { name: 'Render' }).click();
  // This group has an empty label and so no title to look for; the button is found by the word
  // "Rename" in its name.
  await node('closed')
    .getByRole('button', { name: /Rename/ })
    .click();
  await page.waitForTimeout(800);
  await page.screenshot({ path: '/tmp/jshots/tools-3.png' });
}, 120000);
