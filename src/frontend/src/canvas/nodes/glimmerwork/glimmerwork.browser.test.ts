/*
 * Drives the glimmerwork node in a real browser page, with the server played by canned answers.
 * `openNode` puts one node on a canvas and returns the page together with the bodies sent to the
 * generate endpoint, so a test can check both what the user sees and what was asked. The three
 * tests cover a commission from the hand to the download, a piece that was finished unseen, and
 * failures. Entries in `answers` replace the defaults of the same path.
 */
import { text } from 'node:stream/consumers';
import type { Page, Route } from 'playwright-core';
import { expect, test } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { GraphController } from '../../controller/graph-controller.js';

declare const window: { openGraph(): GraphController };

/**
 * Full draws are dealt in this order. The second hand brings another palette and a mood that the
 * first lacks, so a redraw shows both that a locked palette survives and that new facets are
 * added.
 */
const HANDS = [
  { subject: 'a heron', palette: 'rust and teal' },
  { subject: 'a lighthouse', palette: 'grey', mood: 'still' },
];
const PIECE = {
  ...{ slug: 'tide-1f2e', title: 'Tide', statement: 'Water keeps time.', needsAttention: true },
  ...{ model: { id: 'm', label: 'A local model', provider: 'local' }, seeds: ['a heron', 'rust and teal'] },
};

async function openNode(data: NodeData, answers: Record<string, (route: Route) => unknown> = {}) {
  const asked: JsonRecord[] = [];
  // One iterator for each opened node: a draw without `axes` takes the next hand, while a reroll,
  // which names its axes, is answered with the mood and uses up none.
  const hands = HANDS.values();
  const page = await openCanvas({
    graphs: {
      trip: {
        nodes: [{ id: 'node', type: 'glimmerworkPiece', position: { x: 0, y: 0 }, data }],
        edges: [],
        viewport: { x: 400, y: 100, zoom: 1 },
      },
    },
    answers: {
      '/api/glimmerwork/providers': () => ({ providers: [{ id: 'local', name: 'Local model' }] }),
      '/api/glimmerwork/draw': (route) =>
        route.request().postDataJSON().axes ? { hand: { mood: 'wild' } } : { hand: hands.next().value },
      '/api/glimmerwork/generate': (route) => {
        asked.push(route.request().postDataJSON());
        return PIECE;
      },
      '/api/glimmerwork/pieces': () => ({ pieces: [] }),
      '/api/glimmerwork/piece/tide-1f2e': () => ({
        html: '<script src="/gw-lib/three.js"></script>',
        storedHtml: '<script src="https://example.org/three.js"></script>',
        manifest: null,
      }),
      ...answers,
    },
  });
  return { page, asked };
}

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('a piece is commissioned with the hand that the user keeps, and can be taken along', async () => {
  const { page, asked } = await openNode({ provider: 'anthropic', mode: 'world', projectId: 'p' });
  await press(page, 'Draw a hand');
  // The title is matched by a part of it. Locking the palette of the first hand must keep "rust
  // and teal" when the second hand arrives with "grey".
  await page.getByRole('listitem').filter({ hasText: 'rust and teal' }).getByTitle('Lock — keep').click();
  await press(page, 'Redraw');
  await page.getByText('a lighthouse').waitFor();
  await page.getByRole('listitem').filter({ hasText: 'still' }).getByTitle('Reroll this one').click();
  await page.getByText('wild').waitFor();

  await page.getByRole('combobox', { name: 'Glimmerwork' }).click();
  await page.getByRole('option', { name: 'Custom…' }).click();
  const create = page.getByRole('button', { name: /^Create Glimmerwork/ });
  // A custom category without a word cannot be commissioned. The word typed below then appears
  // capitalised in the name of the button.
  await expect.poll(() => create.isDisabled()).toBe(true);
  await page.getByLabel('Word').fill('tidal');
  await page.getByRole('button', { name: 'Create Glimmerwork Tidal' }).click();
  await page.getByText('by A local model').waitFor();
  // One request in all. The seeds are the lighthouse of the second hand, the rerolled mood and the
  // locked palette. Mood stands before palette here, though the hand came with them the other way
  // round.
  expect(asked).toEqual([
    {
      ...{ category: 'tidal', custom: true, guidance: '', projectId: 'p', place: 'trip/node' },
      // The only dreamer there is, who never builds worlds.
      ...{ provider: 'local', mode: 'open' },
      seeds: ['a lighthouse', 'wild', 'rust and teal'],
    },
  ]);
  const { data } = (await page.evaluate(() => window.openGraph().canvas.getNode('node')))!;
  // The request went out with mode `open`, yet the node keeps the `world` it was given.
  expect(data).toMatchObject({ status: 'complete', slug: 'tide-1f2e', mode: 'world' });
  // The seeds shown are those that came back with the piece, not those that were sent.
  await page.getByText('dealt: a heron · rust and teal').waitFor();

  await press(page, 'View');
  await page.locator('iframe[title="Tide piece"]').waitFor();
  // The wait for the download has to start before the click, or the event could pass unnoticed.
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, 'Download source')]);
  expect(download.suggestedFilename()).toBe('tide-1f2e.html');
  expect(await text(await download.createReadStream())).toContain('https://example.org/three.js');
  await press(page, 'View source');
  await page.getByText('https://example.org/three.js').waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
});

test('a piece that was finished while the application was closed is there, and so are those before it', async () => {
  // Newest first, as the node expects. Tide was created at 10:00, after the commission at 09:50,
  // so it replaces Fog in a node that still says `generating`.
  const pieces = [
    { ...PIECE, created: '2026-05-02T10:00:00.000Z' },
    { ...PIECE, slug: 'fog-1', title: 'Fog', created: '2026-05-01T10:00:00.000Z' },
  ];
  const { page } = await openNode(
    { slug: 'fog-1', status: 'generating', commissionedAt: '2026-05-02T09:50:00.000Z' },
    { '/api/glimmerwork/pieces': (route) => route.fulfill({ json: { pieces } }) },
  );
  await page.getByRole('heading', { name: 'Tide' }).waitFor();
  await page.getByRole('combobox', { name: 'Pieces so far' }).click();
  await page.getByRole('option', { name: /^Fog/ }).click();
  await page.getByRole('heading', { name: 'Fog' }).waitFor();
});

test('what went wrong is told, for a commission as for a piece that is gone', async () => {
  // Builds a route handler that answers with the given status and body.
  const refuse = (status: number, json: object) => (route: Route) => route.fulfill({ status, json });
  const { page } = await openNode(
    { ...PIECE, status: 'complete' },
    {
      '/api/glimmerwork/piece/tide-1f2e': refuse(404, { error: 'Piece not found' }),
      '/api/glimmerwork/generate': refuse(502, { error: 'timed out' }),
    },
  );
  await press(page, 'View');
  // The viewer tells the status alone, whereas a failed commission below shows the server's own
  // words.
  await page.getByText('HTTP 404').waitFor();
  await press(page, 'Close (Esc)');
  await press(page, 'Create Glimmerwork Beautiful');
  await page.getByRole('alert').getByText('timed out').waitFor();
});
