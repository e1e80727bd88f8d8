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
test('profile', async () => {
  const graphs: any = { big: big(2000) };
  const page = await openCanvas({ graphId: 'big', graphs, answers });
  await page.getByRole('button', { name: 'Classic' }).click();
  await page.getByText('Answer 1999').first().waitFor();
  await page.waitForTimeout(2500);
  const cdp = await page.context().newCDPSession(page);
  await cdp.send('Profiler.enable');
  for (const what of ['stream', 'scroll']) {
    await cdp.send('Profiler.start');
    const ms = await page.evaluate(async (what) => {
      const d = globalThis as any;
      const t = performance.now();
      const { canvas } = d.openGraph();
      const wait = (ms: number) => new Promise((r) => setTimeout(r, ms));
      const s = d.document.querySelector('[aria-label=Conversation]');
      for (let i = 0; i < 40; i++) {
        if (what === 'stream') { canvas.updateNodeData('m1999', { content: 'word '.repeat(i) }); await wait(30); }
        else { s.scrollTop -= 400; await new Promise((r) => d.requestAnimationFrame(r)); }
      }
      return performance.now() - t;
    }, what);
    const { profile } = await cdp.send('Profiler.stop');
    const self = new Map<number, number>();
    profile.samples!.forEach((id, i) => self.set(id, (self.get(id) ?? 0) + profile.timeDeltas![i]!));
    const rows = new Map<string, number>();
    for (const { id, callFrame: f } of profile.nodes) {
      const key = `${f.functionName}@${f.url.split('/').at(-1)}:${f.lineNumber}:${f.columnNumber}`;
      rows.set(key, (rows.get(key) ?? 0) + (self.get(id) ?? 0) / 1000);
    }
    console.log(what, ms, [...rows].sort((a, b) => b[1] - a[1]).slice(0, 16).map(([k, v]) => `${v.toFixed(0)}ms ${k}`).join('\n'));
  }
});
