import { chromium, type Page } from 'playwright-core';
import type { CanvasNode, SavedGraph } from '#shared/graph/graph-records.js';
import { findBrowser } from '../../shell/browser/find-browser.js';
import { showCanvas } from '../show-canvas.js';
import type { Measure } from './measures.js';

const NODES = 1000;
const ANSWER = 'The night train leaves at nine and arrives with the bakeries.\n\n'.repeat(12);

/** How long a large graph takes to open, and how evenly it moves under the user's hand. */
export async function measureCanvas(): Promise<Measure[]> {
  const browser = await chromium.launch({ executablePath: findBrowser() ?? undefined });
  try {
    const page = await browser.newPage({ viewport: { width: 1400, height: 900 } });
    const options = { graphs: { trip: createConversation() } };
    // The first time, the browser also compiles the code.
    await showCanvas(page, options);
    await showCanvas(page, options);
    await page.locator('.react-flow__edge').first().waitFor({ state: 'attached' });
    const openMs = await page.evaluate<number>('performance.now()');
    // It is drawn step by step.
    await page
      .locator('.react-flow__node')
      .nth(NODES - 1)
      .waitFor({ state: 'attached' });
    await page.waitForTimeout(1000);
    return [
      { name: `opening a graph of ${NODES} nodes`, value: openMs, unit: 'ms', target: 1000 },
      {
        name: 'frame while panning it (95 of 100)',
        value: await measurePanning(page),
        unit: 'ms',
        target: 34,
      },
    ];
  } finally {
    await browser.close();
  }
}

/** The time that 95 of 100 frames keep while the user drags the view to and fro. */
async function measurePanning(page: Page): Promise<number> {
  await page.evaluate(`{
    window.frames = [];
    let last = performance.now();
    requestAnimationFrame(function note(now) {
      window.frames.push(now - last);
      last = now;
      requestAnimationFrame(note);
    });
  }`);
  // Between two rows of nodes: on one, the user would mark text.
  const y = await page.evaluate<number>(`Array.from({ length: 60 }, (_, row) => 80 + row * 10).find((y) =>
    document.elementFromPoint(700, y).matches('.react-flow__pane'))`);
  await page.mouse.move(700, y);
  await page.mouse.down();
  for (let step = 0; step < 120; step++) {
    await page.mouse.move(700 - 600 * Math.sin(step / 10), y - step * 4);
  }
  await page.mouse.up();
  const frames = await page.evaluate<number[]>('window.frames');
  return frames.sort((a, b) => a - b)[Math.floor(frames.length * 0.95)]!;
}

function createConversation(): SavedGraph {
  const nodes = Array.from({ length: NODES }, (_, index): CanvasNode => {
    const isInput = index % 2 === 0;
    return {
      id: `node-${index}`,
      type: isInput ? 'claudeInput' : 'claudeResponse',
      position: { x: (index % 40) * 720, y: Math.floor(index / 40) * 700 },
      data: isInput
        ? { label: 'You', userMessage: `Question ${index}: when do I leave?`, interactionState: 'sent' }
        : { label: 'Claude:', content: ANSWER, streamStatus: 'complete' },
    };
  });
  const edges = nodes
    .slice(1)
    .map(({ id }, index) => ({ id: `to-${id}`, source: `node-${index}`, target: id }));
  return { nodes, edges, viewport: { x: -2000, y: -2000, zoom: 0.8 } };
}
