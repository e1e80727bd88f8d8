/*
 * Checks what sending a message does about attached files that cannot go along, with a stub in
 * place of fetch and a test canvas that collects toasts. Each test sends more than once, because
 * the user is to be told once while the node keeps showing what is wrong. Which nodes the user has
 * been told of is remembered by id for the whole module, so the tests use different node ids.
 */
import { expect, test, vi } from 'vitest';
import { answers } from '#lib/server/use-answer.js';
import type { FileStatus } from '#shared/projects/files.js';
import { createTestCanvas } from '../controller/test-canvas.js';
import { buildChatHistory } from './build-chat-history.js';

test('the user hears of a file that is gone, which goes along again once it is back', async () => {
  const files: Record<string, FileStatus['file']> = {};
  // Without options the request asks for a file's status, named in the query; with options it asks
  // for the content, named in the body. Both look into files, so adding an entry there brings a
  // file back for both.
  vi.stubGlobal('fetch', async (path: string, options?: RequestInit) => {
    const { searchParams } = new URL(path, 'http://localhost');
    if (!options) return Response.json({ file: files[searchParams.get('filePath')!] ?? null });
    const { filePath } = JSON.parse(String(options.body));
    return files[filePath]
      ? Response.json({ content: `Text of ${filePath}` })
      : Response.json({ error: 'File not found' }, { status: 404 });
  });
  const position = { x: 0, y: 0 };
  const names = ['plan.md', 'tides.txt'];
  const attached = names.map((filePath) => {
    const data = { filePath, projectId: 'p', status: 'attached', fileTime: 'earlier' };
    return { id: filePath, type: filePath === 'plan.md' ? 'file' : 'fileContextBlock', position, data };
  });
  const input = { id: 'input', type: 'gptInput', position, data: {} };
  const edges = names.map((source) => ({ id: source, source, target: 'input' }));
  const { canvas, toasts } = createTestCanvas({ nodes: [...attached, input], edges });
  const send = async () => {
    // Drops the answers kept from earlier requests, so that each send learns the state of the
    // files at that moment.
    answers.clear();
    return JSON.stringify(await buildChatHistory(canvas, input, 'Now?'));
  };

  expect(await send()).not.toMatch(/plan|tides/);
  // A second send while the files are still gone must add no toast to the single one expected
  // next.
  await send();
  expect(toasts).toEqual(['Sent without plan.md, tides.txt. What is wrong stands on the canvas.']);
  expect(canvas.getNode('plan.md')!.data).toMatchObject({
    ...{ status: 'error', errorMessage: 'This file is no longer there.' },
  });

  for (const name of names) files[name] = { bytes: 5, modifiedAt: '2026-05-01T10:00:00.000Z' };
  // JSON escapes line breaks, so the pattern can reach from one message into a later one.
  expect(await send()).toMatch(/plan\.md.*Text of tides\.txt/);
  expect(canvas.getNode('plan.md')!.data).toMatchObject({ status: 'attached', fileSize: 5 });
  // Still the toast from before: that a file is back shows on its node alone.
  expect(toasts).toHaveLength(1);
});

test('the user hears once of a file that is no picture, and sees it on its node', async () => {
  // The status says that the file is there. Only its content, a scrap of HTML under a .png name,
  // gives it away.
  vi.stubGlobal('fetch', async (_path: string, options?: RequestInit) =>
    Response.json(options ? { content: btoa('<p>404</p>') } : { file: { bytes: 9, modifiedAt: 'today' } }),
  );
  const position = { x: 0, y: 0 };
  const data = { filePath: 'page.png', projectId: 'p', status: 'attached' };
  const input = { id: 'input', type: 'lumoraInput', position, data: {} };
  const { canvas, toasts } = createTestCanvas({
    nodes: [{ id: 'page', type: 'imageContext', position, data }, input],
    edges: [{ id: 'edge', source: 'page', target: 'input' }],
  });
  for (const message of ['Now?', 'And now?']) {
    await buildChatHistory(canvas, input, message, { forAssistant: true });
  }
  // One entry after two sends: the second finds the node already known.
  expect(toasts).toEqual([expect.stringMatching(/^page\.png is left out\. It is no picture/)]);
  expect(canvas.getNode('page')!.data).toMatchObject({ status: 'error', errorMessage: expect.any(String) });
});
