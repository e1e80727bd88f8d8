import { chromium, type Page } from 'playwright-core';
import type { CanvasNode, SavedGraph } from '#shared/graph/graph-records.js';
import { findBrowser } from '../../shell/browser/find-browser.js';
import { showCanvas } from '../show-canvas.js';
import type { Measure } from './measures.js';

const NODES = 1000;
const ANSWER = 'The night train leaves at nine and arrives with the bakeries.\n\n'.repeat(12);

const WORDS_PER_SECOND = 50;
/** What has come of each answer within a minute. */
const MINUTE = 'The night train leaves at **nine** and arrives with the bakeries. '
  .repeat(6)
  .concat('\n\n')
  .repeat(45);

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
    await untilDrawn(page);
    return [
      { name: `opening a graph of ${NODES} nodes`, value: openMs, unit: 'ms', target: 1000 },
      {
        name: 'frame while panning it (95 of 100)',
        value: await measurePanning(page),
        unit: 'ms',
        target: 34,
      },
      ...(await measureAnswers(await browser.newPage({ viewport: { width: 1400, height: 900 } }))),
    ];
  } finally {
    await browser.close();
  }
}

/** It is drawn step by step. */
async function untilDrawn(page: Page): Promise<void> {
  await page
    .locator('.react-flow__node')
    .nth(NODES - 1)
    .waitFor({ state: 'attached' });
  await page.waitForTimeout(1000);
}

/** The time that 95 of 100 frames keep while the user drags the view to and fro. */
async function measurePanning(page: Page): Promise<number> {
  await noteFrames(page);
  // Between two rows of nodes: on one, the user would mark text.
  const y = await page.evaluate<number>(`Array.from({ length: 60 }, (_, row) => 80 + row * 10).find((y) =>
    document.elementFromPoint(700, y).matches('.react-flow__pane'))`);
  await page.mouse.move(700, y);
  await page.mouse.down();
  for (let step = 0; step < 120; step++) {
    await page.mouse.move(700 - 600 * Math.sin(step / 10), y - step * 4);
  }
  await page.mouse.up();
  return readFrame(page);
}

async function noteFrames(page: Page): Promise<void> {
  await page.evaluate(`{
    window.frames = [];
    let last = performance.now();
    requestAnimationFrame(function note(now) {
      window.frames.push(now - last);
      last = now;
      requestAnimationFrame(note);
    });
  }`);
}

/** The time that 95 of 100 frames have kept. */
async function readFrame(page: Page): Promise<number> {
  const frames = await page.evaluate<number[]>('window.frames');
  return frames.sort((a, b) => a - b)[Math.floor(frames.length * 0.95)]!;
}

/** How evenly the canvas moves while four long answers are written on it, in a graph that is large already. */
async function measureAnswers(page: Page): Promise<Measure[]> {
  await page.addInitScript(playAnswers, { begun: MINUTE, wordsPerSecond: WORDS_PER_SECOND });
  await showCanvas(page, { graphs: { trip: createConversation() } });
  await untilDrawn(page);
  // All of them are to be in sight.
  for (let click = 0; click < 4; click++) await page.getByRole('button', { name: 'Zoom out' }).click();
  await page.evaluate(`{
    const { canvas, actions } = openGraph();
    const { x, y } = canvas.getViewCenter();
    for (const index of [0, 1, 2, 3]) {
      const id = 'input-' + index;
      const position = { x: x + (index - 2) * 720, y: y + 500 };
      canvas.setNodes((nodes) => [...nodes, { id, type: 'claudeInput', position, data: {} }]);
      actions.submitClaudeStream('When do I leave?', id);
    }
  }`);
  await page.getByText('Now it goes on').nth(3).waitFor({ state: 'attached' });
  await page.waitForTimeout(1000);
  await noteFrames(page);
  await page.waitForTimeout(5000);
  const frame = await readFrame(page);
  return [{ name: 'frame while four answers are written (95 of 100)', value: frame, unit: 'ms', target: 34 }];
}

/** Runs in the page: the server would share the machine's time with it. */
function playAnswers({ begun, wordsPerSecond }: { begun: string; wordsPerSecond: number }): void {
  const { fetch } = window;
  window.fetch = async (input, options) => {
    if (!String(input).endsWith('/api/claude-chat/stream')) return fetch(input, options);
    const encoder = new TextEncoder();
    const body = new ReadableStream({
      start(controller) {
        const write = (text: string) =>
          controller.enqueue(encoder.encode(`${JSON.stringify({ type: 'text-piece', text })}\n`));
        write(begun);
        write('Now it goes on. ');
        setInterval(() => write('word '), 1000 / wordsPerSecond);
      },
    });
    return new Response(body);
  };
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
