import sharp from 'sharp';
import { test } from 'vitest';
import { openPage } from '../../../../../desktop/testing/browser.js';
import { openCanvas } from '../../../../../desktop/testing/open-canvas.js';
import { servePage } from '../../../../../desktop/testing/serve-page.js';

const PNG = await sharp({ create: { width: 600, height: 400, channels: 3, background: '#486' } })
  .png()
  .toBuffer();
const BRIDGE = `window.kestrelbay = { copyImageToClipboard: async () => ({ok:true}), saveImageAs: async () => ({ok:true}), revealPath: async () => ({ok:true}) }`;
test('look', async () => {
  const entries = ['January', 'February', 'March', 'April', 'May', 'June', 'July'].map((label, i) => ({
    label,
    value: [12, 30, 22, 8, 41, 19, 3][i],
  }));
  const cats = ['identity', 'preference', 'rule', 'glossary', 'objective', 'constraint', 'note', 'x'].map(
    (label, i) => ({ label, value: [40, 22, 11, 8, 4, 2, 1, 1][i] }),
  );
  const nodes = [
    ['chart', { chartData: entries, chartTitle: 'Visits' }, 0, 0],
    [
      'chart',
      { chartType: 'line', chartData: entries, chartTitle: 'Visits', dataSource: 'keystones' },
      400,
      0,
    ],
    [
      'chart',
      {
        chartType: 'area',
        chartData: entries.map((e) => ({ ...e, value: e.value! * 1300 - 9000 })),
        chartTitle: 'Visits',
      },
      800,
      0,
    ],
    [
      'chart',
      {
        chartType: 'pie',
        chartData: cats,
        chartTitle: 'Keystones by Category (89 total)',
        dataSource: 'keystones',
      },
      1200,
      0,
    ],
    ['chart', {}, 1600, 0],
    ['imageGen', { label: 'Image Gen', provider: 'openai' }, 0, 480],
    [
      'imageGen',
      {
        label: 'Image Gen',
        provider: 'openai',
        prompt: 'Fog over the bay, in the style of an old woodcut',
        status: 'complete',
        filePath: 'a.png',
        projectId: 'p',
        fileName: 'a.png',
        fileSize: 123456,
        dimensions: { width: 1024, height: 1024 },
        model: 'dall-e-3',
      },
      400,
      480,
    ],
    [
      'imageGen',
      {
        label: 'Image Gen',
        provider: 'gemini',
        prompt: 'Fog',
        status: 'error',
        errorMessage:
          "OpenAI organization verification required to use gpt-image-2. Verify your organization on the settings page of OpenAI's platform (platform.openai.com, Settings > Organization > General).",
      },
      800,
      480,
    ],
    ['glimmerworkPiece', { label: 'Glimmerwork', category: 'beautiful', provider: 'anthropic' }, 1200, 480],
    [
      'glimmerworkPiece',
      {
        label: 'Glimmerwork',
        custom: true,
        category: 'tidal',
        provider: 'anthropic',
        status: 'complete',
        slug: 'tide',
        title: 'Tide',
        statement: 'Water keeps time, and the moon keeps water. Walk along the shore.',
        model: { label: 'Claude Opus 5' },
        seeds: ['a heron', 'rust and teal'],
        needsAttention: true,
      },
      1600,
      480,
    ],
  ] as const;
  const page = await openCanvas({
    graphs: {
      trip: {
        nodes: nodes.map(([type, data, x, y], i) => ({
          id: `n${i}`,
          type,
          data,
          position: { x, y },
          ...(type === 'chart' ? {} : { style: { width: 370 } }),
        })) as never,
        edges: [],
        viewport: { x: 20, y: 60, zoom: 0.9 },
      },
    },
    answers: {
      '/api/fs/raw': (route) => route.fulfill({ body: PNG, contentType: 'image/png' }),
      '/api/glimmerwork/draw': () => ({
        hand: { subject: 'a lighthouse keeper who forgot the sea', palette: 'rust and teal', mood: 'still' },
      }),
      '/api/glimmerwork/piece/tide': () => ({ html: '<h1>Hi</h1>', storedHtml: '<h1>Hi</h1>' }),
      '/api/preview/stage': () => ({ url: '/preview/x' }),
    },
  });
  await page.evaluate(BRIDGE);
  await page.setViewportSize({ width: 1860, height: 1250 });
  await page.getByRole('button', { name: 'Draw a hand' }).first().click();
  await page.getByText('rust and teal').first().waitFor();
  await page.waitForTimeout(800);
  await page.screenshot({ path: '/tmp/21-media-nodes/nodes.png' });
  await page.getByRole('button', { name: 'View', exact: true }).click();
  await page.waitForTimeout(500);
  await page.screenshot({ path: '/tmp/21-media-nodes/viewer.png' });
}, 120000);

test('library', async () => {
  const address = await servePage('src/frontend/src/media-library/testing/media-library-page.tsx');
  const page = await openPage();
  const types = ['generated', 'pasted', 'svg', 'book', 'mobile'];
  let images = Array.from({ length: 3000 }, (_, i) => ({
    fileName: `${i}_fog-over-the-bay-at-dawn.png`,
    filePath: `images/${i}.png`,
    projectId: `p${i % 3}`,
    projectName: ['Harbour', 'Profile', 'Long project name here'][i % 3],
    type: types[i % 5],
    size: i * 1000,
    ext: 'png',
    mtime: 0,
  }));
  await page.addInitScript(BRIDGE);
  await page.route(`${address}api/**`, (route) =>
    route.request().url().includes('fs/raw')
      ? route.fulfill({ body: PNG, contentType: 'image/png' })
      : route.fulfill({ json: { images } }),
  );
  const start = Date.now();
  await page.goto(address);
  await page.getByText('3,000 images').waitFor();
  console.log('ms', Date.now() - start);
  const again = Date.now();
  await page.reload();
  await page.getByText('3,000 images').waitFor();
  console.log('reload ms', Date.now() - again);
  for (const count of [3000, 30]) {
    images = images.slice(0, count);
    await page.reload();
    await page.getByText(' images across').waitFor();
    const times = await page.evaluate(async () => {
      const entries = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
      const list = entries.find(({ name }) => name.includes('media/library')) ?? { responseEnd: entries.length };
      return { answered: Math.round(list.responseEnd), images: entries.filter(({ name }) => name.includes('fs/raw')).length, first: Math.round(performance.getEntriesByName('first-contentful-paint')[0]?.startTime ?? 0) };
    });
    const long = await page.evaluate(() => new Promise((resolve) => { new PerformanceObserver((l) => resolve(l.getEntries().map((e) => `${Math.round(e.startTime)}+${Math.round(e.duration)}`).join())).observe({ type: 'longtask', buffered: true }); setTimeout(() => resolve('none'), 500); }));
    console.log(count, JSON.stringify(times), long);
  }
  console.log('typing', await page.evaluate(async () => {
    const input = document.querySelector('input[type=search]') as HTMLInputElement;
    const set = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!;
    const times = [];
    for (const text of ['1', '12', '1', '']) {
      const t = performance.now();
      set.call(input, text); input.dispatchEvent(new Event('input', { bubbles: true }));
      await new Promise((r) => requestAnimationFrame(() => setTimeout(r)));
      times.push(Math.round(performance.now() - t));
    }
    return times.join();
  }));
  for (const width of [900, 1440]) {
    await page.setViewportSize({ width, height: 800 });
    await page.getByRole('listitem').nth(1).hover();
    await page.waitForTimeout(500);
    await page.screenshot({ path: `/tmp/21-media-nodes/library-${width}.png` });
  }
  await page.getByTitle('Click to view full size').first().click();
  await page.waitForTimeout(400);
  await page.screenshot({ path: '/tmp/21-media-nodes/library-viewer.png' });
  images = [];
  await page.reload();
  await page.getByText('No images yet').waitFor();
  await page.screenshot({ path: '/tmp/21-media-nodes/library-empty.png' });
}, 120000);
