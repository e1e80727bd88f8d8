import { test } from 'vitest';
import { openCanvas } from '../../../../desktop/testing/open-canvas.js';
import type { CanvasNode } from '../../../shared/graph/graph-records.js';
import { CLAUDE_PREFERRED, keysOf } from '../canvas/testing/provider-answers.js';

const n = (id: string, type: string, x: number, data: object, y = 0): CanvasNode => ({
  id,
  type,
  position: { x, y },
  data,
});
const e = (source: string, target: string) => ({ id: `${source}-${target}`, source, target });
const answers = {
  '/api/health/providers': () => keysOf('anthropic', 'openai'),
  '/api/model-info': () => CLAUDE_PREFERRED,
  '/api/projects/list': () => [{ id: 'test-project', name: 'Spring trip' }],
};
function big(count: number) {
  const nodes: CanvasNode[] = [];
  const edges = [];
  for (let i = 0; i < count; i++) {
    const isQ = i % 2 === 0;
    nodes.push(
      n(
        `m${i}`,
        isQ ? 'claudeInput' : 'claudeResponse',
        i * 560,
        isQ
          ? {
              userMessage: `Question ${i}: where shall we go next?`,
              interactionState: 'sent',
              timestamp: new Date(1.7e12 + i * 1e5).toISOString(),
            }
          : {
              content:
                `**Answer ${i}**\n\n- one\n- two\n\nA longer paragraph about travelling by night train through the mountains, with a window open. `.repeat(
                  3,
                ),
              timestamp: new Date(1.7e12 + i * 1e5).toISOString(),
              streamStatus: 'complete',
            },
      ),
    );
    if (i) edges.push(e(`m${i - 1}`, `m${i}`));
  }
  return { nodes, edges };
}
test('two windows, pieces, scrolling', async () => {
  const graphs: any = { big: big(2000), trip: { nodes: [n('i', 'claudeInput', 0, {})], edges: [] } };
  const page = await openCanvas({ graphId: 'big', graphs, answers });
  await page.getByRole('button', { name: 'Classic' }).click();
  await page.getByText('Answer 1999').first().waitFor();
  await page.waitForTimeout(1500);
  const figures = await page.evaluate(async () => {
    const d = globalThis as any;
    const long: number[] = [];
    new d.PerformanceObserver((l: any) => l.getEntries().forEach((e: any) => long.push(Math.round(e.duration)))).observe({ type: 'longtask' });
    const { canvas } = d.openGraph();
    const wait = (ms: number) => new Promise((r) => setTimeout(r, ms));
    for (let i = 0; i < 40; i++) { canvas.updateNodeData('m1999', { content: 'word '.repeat(i) }); await wait(30); }
    const streaming = long.splice(0);
    const s = d.document.querySelector('[aria-label=Conversation]');
    let worst = 0, last = performance.now();
    for (let i = 0; i < 200; i++) { s.scrollTop -= 400; await new Promise((r) => d.requestAnimationFrame(r)); const t = performance.now(); worst = Math.max(worst, t - last); last = t; }
    const scrolling = long.splice(0);
    for (let i = 0; i < 20; i++) { s.scrollTop = Math.random() * s.scrollHeight; await wait(100); }
    return { streaming, worst, scrolling, jumps: long.splice(0) };
  });
  console.log(JSON.stringify(figures));
  // two windows
  const { showCanvas } = await import('../../../../desktop/testing/show-canvas.js');
  const one = await openCanvas({ graphId: 'trip', graphs, answers: { ...answers, '/api/claude-chat/stream': (r: any) => r.fulfill({ body: '{"type":"assistantText","text":"By train."}\n{"type":"done","result":{"text":"By train."}}' }) } });
  const two = await one.context().newPage();
  await showCanvas(two, { graphId: 'trip', graphs, answers });
  for (const p of [one, two]) await p.getByRole('button', { name: 'Classic' }).click();
  await one.locator('textarea').fill('How?');
  await one.keyboard.press('Enter');
  await two.getByText('How?').first().waitFor();
  await two.getByText('By train.').waitFor();
  await two.screenshot({ path: '/tmp/chat-view/two.png' });
  // odd answers
  graphs.odd = { nodes: [
    n('q', 'enhancedLumoraInput', 0, { userMessage: 'What do you all think?', interactionState: 'sent' }),
    n('r', 'enhancedLumoraResponse', 700, { content: 'They agree on Lisbon.', timestamp: '2026-03-01T09:00:00Z', roundtableResults: [{ model: 'gpt-5', provider: 'openai', text: 'Lisbon' }, { model: 'claude-x', provider: 'anthropic', text: 'Lisbon too' }] }),
    n('img', 'imageGen', 1200, { label: 'Map', fileName: 'map.png', filePath: 'map.png', projectId: 'p' }),
    n('q2', 'claudeInput', 1400, { userMessage: 'A long message '.repeat(40), interactionState: 'ready', error: 'x' }),
    n('a2', 'claudeResponse', 2000, { content: 'Half of', streamStatus: 'error', error: 'The answer ended before it was complete', timestamp: '2026-03-02T09:00:00Z' }),
  ], edges: [e('q', 'r'), e('r', 'img'), e('r', 'q2'), e('q2', 'a2')] };
  const odd = await openCanvas({ graphId: 'odd', graphs, answers: { ...answers, '/api/persist-graph': (r: any) => r.fulfill({ status: 500, json: { error: 'The disk is full' } }) } });
  await odd.getByRole('button', { name: 'Classic' }).click();
  await odd.getByText('gpt-5').click();
  await odd.locator('textarea').fill('Next');
  await odd.waitForTimeout(1500);
  await odd.screenshot({ path: '/tmp/chat-view/odd.png' });
  const bad = await openCanvas({ graphId: 'bad', graphs, answers: { ...answers, '/api/graph/bad': (r: any) => r.fulfill({ status: 500, json: { error: 'The disk is asleep' } }) } });
  await bad.evaluate(() => 1);
  await bad.getByText('The disk is asleep').waitFor();
});
