/*
 * Tests charts in a browser page, with the server's answers replaced. A chart is found by its
 * accessible name, which `ChartBody` joins from all its entries, so one string checks labels,
 * values and order. The first test loads from sources, the second pastes JSON and goes through the
 * kinds of chart.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openCanvas } from '#desktop/testing/open-canvas.js';
import type { NodeData } from '#shared/graph/graph-records.js';

/**
 * `answers` is spread last, so a test may also replace the graph.
 */
function openChart(data: NodeData, answers: Parameters<typeof openCanvas>[0] = {}) {
  const node = { id: 'node', type: 'chart', position: { x: 0, y: 0 }, data };
  return openCanvas({
    graphs: { trip: { nodes: [node], edges: [], viewport: { x: 400, y: 150, zoom: 1 } } },
    ...answers,
  });
}

const chart = (page: Page, values: string) => page.getByRole('img', { name: values, exact: true });

test('a chart counts what the application knows, and a failure leaves it as it is', async () => {
  // 13 entries of 12 types, two more types than a chart shows.
  const types = ['memo', 'fact', 'fact', 'idea', ...'abcdefghi'];
  // The second record has no category and counts as "note". The route reads this variable at each
  // request, so setting it to null makes the next one fail.
  let keystones: unknown = { approved: [{ category: 'rule' }, {}, { category: 'rule' }] };
  const page = await openChart(
    { dataSource: 'keystones' },
    {
      answers: {
        '/api/keystone2/list': (route) =>
          keystones ?? route.fulfill({ status: 500, json: { error: 'The disk is full' } }),
        '/api/memory-info': () => ({ totalEntries: types.length, typeCounts: {} }),
        '/api/memory-search': () => ({ results: types.map((type) => ({ type })) }),
      },
    },
  );
  await chart(page, 'rule: 2, note: 1').waitFor();
  await page.getByRole('heading', { name: 'Keystones by Category (3 total)' }).waitFor();
  keystones = null;
  await page.getByRole('button', { name: 'Refresh data' }).click();
  await page.getByText('The data could not be loaded: The disk is full').waitFor();
  await chart(page, 'rule: 2, note: 1').waitFor();

  await page.getByRole('button', { name: 'Keystones by Category', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Memory by Type' }).click();
  // "fact", "memo" and "idea" leave seven of the ten places, so "h" and "i" are cut off.
  const rest = [...'abcdefg'].map((type) => `${type}: 1`).join(', ');
  await chart(page, `fact: 2, memo: 1, idea: 1, ${rest}`).waitFor();
});

test('pasted data is drawn in every form', async () => {
  const page = await openChart({});
  const paste = page.getByRole('textbox');
  await paste.fill('{"data":{}}');
  await page.getByRole('button', { name: 'Render Chart' }).click();
  await page.getByText('data must be an array').waitFor();
  // One value with a colour, one below 0, one that is no number and one written as text.
  const data = [
    { label: 'North', value: 30, color: '#123456' },
    { label: 'South', value: -10 },
    { label: 'None', value: 'x' },
    { label: 'West', value: '10' },
  ];
  await paste.fill(JSON.stringify({ title: 'Wind', data }));
  await page.getByRole('button', { name: 'Render Chart' }).click();
  await chart(page, 'North: 30, South: -10, West: 10').waitFor();
  // It stays to be mended.
  await page.getByText('Not drawn, as there is no number: None: x').waitFor();
  // "5%" is read as 5, so now nothing is left out and the form disappears.
  await paste.fill((await paste.inputValue()).replace('"x"', '"5%"'));
  await page.getByRole('button', { name: 'Render Chart' }).click();
  const drawing = chart(page, 'North: 30, South: -10, None: 5, West: 10');
  await drawing.locator('path[fill="#123456"]').waitFor();
  await paste.waitFor({ state: 'detached' });
  for (const type of ['line', 'area', 'pie']) {
    await page.getByRole('button', { name: type, exact: true }).click();
    await page.getByRole('button', { name: type, pressed: true }).waitFor();
    // A coordinate that could not be calculated would stand in the markup as NaN.
    await expect.poll(() => drawing.innerHTML()).not.toContain('NaN');
  }
  // 30 of 45, as South counts as 0 in the sum of 30, 0, 5 and 10.
  await drawing.getByText('North 67%').waitFor();
  await page.getByText('Not drawn, as no share is below 0: South: -10').waitFor();
  // North takes the first 240 degrees, clockwise from the top. Its box begins about 61 pixels left
  // of the centre, so this point is some 49 pixels to the right of it, inside the slice.
  await drawing.locator('path[fill="#123456"]').hover({ position: { x: 110, y: 70 } });
  await page.getByText('North: 30', { exact: true }).waitFor();
});
