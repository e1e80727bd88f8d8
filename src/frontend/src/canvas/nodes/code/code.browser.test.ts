/*
 * Opens a canvas with a prepared graph in a real browser page and checks the code nodes through
 * what a user can find there: roles, labels and text. Later changes to a node come either from the
 * controller on `window`, as when an agent writes, or from typing and clicking.
 */
import { expect, test, vi } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import type { GraphController } from '../../controller/graph-controller.js';

declare const window: { openGraph(): GraphController };

/**
 * The type doubles as the id, so a graph can hold one node of each type, and `update` finds a node
 * by its type.
 */
const node = (type: string, x: number, data: NodeData): CanvasNode => ({
  ...{ id: type, type, data },
  position: { x, y: 0 },
  style: { width: 500, height: 300 },
});

test('code that becomes a page can be seen as one, and output is followed to its end', async () => {
  const page = await openCanvas({
    graphs: {
      trip: {
        nodes: [
          node('codeFile', 0, { filePath: 'src\\sun.ts', content: 'const sun = "<b>";' }),
          node('shellOutput', 550, { command: 'make', status: 'running' }),
        ],
        edges: [],
        viewport: { x: 20, y: 250, zoom: 1 },
      },
    },
    answers: { '/api/preview/stage': () => ({ url: '/preview/none' }) },
  });
  const update = (id: string, data: NodeData) =>
    page.evaluate(([id, data]) => window.openGraph().canvas.updateNodeData(id, data), [id, data] as const);

  const source = page.getByRole('region', { name: 'sun.ts source' });
  await source.locator('.hljs-keyword', { hasText: 'const' }).waitFor();
  // The whole text must survive being split into coloured spans, with its quotes and angle
  // brackets.
  await expect.poll(() => source.textContent()).toBe('const sun = "<b>";');
  await update('codeFile', { language: 'html', content: '<h1>The sun</h1>' });
  await page.getByRole('button', { name: 'Render preview' }).click();
  await page.locator('iframe[title="sun.ts preview"]').waitFor();
  // The page was still wanted at this point, so this checks that the source returns by itself once
  // the content is no longer HTML.
  await update('codeFile', { language: 'text', content: 'The sun' });
  await source.getByText('The sun').waitFor();

  await page.getByText('Waiting for output...').waitFor();
  // 201 lines do not fit a node 300 high, so the pane has to scroll. The status changes in the
  // same update because an exit code is shown only once the command no longer runs.
  await update('shellOutput', { output: `${'line\n'.repeat(200)}the end`, status: 'failed', exitCode: 2 });
  await page.getByText('exit 2').waitFor();
  const output = page.getByRole('region', { name: 'Output' });
  // The difference is how far the pane is from its end. Less than 2 and not exactly 0, since
  // scroll positions can be fractions of a pixel.
  await vi.waitFor(async () =>
    expect(
      await output.evaluate((pane) => pane.scrollHeight - pane.scrollTop - pane.clientHeight),
    ).toBeLessThan(2),
  );
});

test('an empty file is written in its node, and named after what is in it', async () => {
  const page = await openCanvas({
    graphs: {
      trip: {
        nodes: [node('codeFile', 0, { filePath: 'src/untitled.ts', language: 'typescript', content: '' })],
        edges: [],
        viewport: { x: 20, y: 250, zoom: 1 },
      },
    },
  });
  await page.getByRole('textbox', { name: 'untitled.ts source' }).fill('print("sun")');
  await page.getByRole('button', { name: 'untitled.ts' }).click();
  await page.getByRole('textbox', { name: 'Title', exact: true }).fill('src/sun.py');
  await page.keyboard.press('Enter');
  // The node was stored as `typescript`, so `python` appears only if renaming also resets the
  // language.
  await page.getByText('python', { exact: true }).waitFor();
  await expect
    .poll(() => page.getByRole('textbox', { name: 'sun.py source' }).inputValue())
    .toBe('print("sun")');
});
