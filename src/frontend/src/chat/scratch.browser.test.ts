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
test('look', async () => {
  const graphs = {
    trip: {
      nodes: [
        n('ctx', 'contextProfile', -500, { label: 'Context Profile' }),
        n('q1', 'claudeInput', 0, {
          userMessage: 'Where could we go in spring, by train, with two children?',
          interactionState: 'sent',
          timestamp: '2026-03-01T09:00:00Z',
        }),
        n('t1', 'toolCallGroup', 560, {
          toolCalls: [
            {
              toolName: 'memory-search',
              toolArgs: { query: 'trips' },
              toolResult: { results: [1, 2] },
              status: 'success',
            },
            { toolName: 'web-search', toolArgs: {}, toolResult: 'x', status: 'error' },
          ],
        }),
        n('a1', 'claudeResponse', 1200, {
          content:
            'Some ideas:\n\n1. **Lisbon** – mild and bright\n2. **Porto** – by the river\n\n```js\nconst trip = 1;\n```',
          segments: [
            { type: 'thought', content: 'They like trains.' },
            {
              type: 'assistantText',
              content:
                'Some ideas:\n\n1. **Lisbon** – mild and bright\n2. **Porto** – by the river\n\n```js\nconst trip = 1;\n```',
            },
          ],
          timestamp: '2026-03-01T09:00:10Z',
          streamStatus: 'complete',
        }),
        n('q2', 'gptInput', 1800, {
          userMessage: 'And you?',
          interactionState: 'sent',
          timestamp: '2026-03-01T09:02:00Z',
        }),
        n('t2', 'toolCall', 2000, {
          toolName: 'write_file_content',
          toolArgs: { filePath: 'map.html', content: '<!doctype html><html><body>Map</body></html>' },
          toolResult: { success: true, filePath: 'map.html' },
          status: 'success',
        }),
        n('a2', 'gptResponse', 2400, {
          content: 'Choose:\nA) Lisbon\nB) Porto\nC) Stay at home',
          timestamp: '2026-03-01T09:02:10Z',
          streamStatus: 'complete',
        }),
        n(
          'q2b',
          'claudeInput',
          1800,
          { userMessage: 'Cheaper?', interactionState: 'sent', timestamp: '2026-03-01T09:01:00Z' },
          400,
        ),
        n(
          'a2b',
          'claudeResponse',
          2400,
          { content: 'Stay at home.', timestamp: '2026-03-01T09:01:10Z', streamStatus: 'complete' },
          400,
        ),
      ],
      edges: [
        e('ctx', 'q1'),
        e('q1', 't1'),
        e('t1', 'a1'),
        e('a1', 'q2'),
        e('q2', 't2'),
        e('t2', 'a2'),
        e('a1', 'q2b'),
        e('q2b', 'a2b'),
      ],
    },
    big: big(2000),
    empty: { nodes: [n('i', 'claudeInput', 0, { label: 'Chat' })], edges: [] },
  };
  for (const graphId of ['trip', 'empty', 'big'] as const) {
    const page = await openCanvas({
      graphId,
      graphs,
      answers:
        graphId === 'empty'
          ? { ...answers, '/api/health/providers': () => keysOf(), '/api/local-models': () => [] }
          : answers,
    });
    const logs: string[] = [];
    page.on('console', (m) => m.type() === 'error' && logs.push(m.text()));
    page.on('pageerror', (m) => logs.push(String(m)));
    await page.getByRole('button', { name: 'Classic' }).waitFor();
    const ms = await page.evaluate(async () => {
      const d = globalThis as any;
      const b = [...d.document.querySelectorAll('button')].find((x: any) => x.textContent === 'Classic');
      const t = performance.now();
      b.click();
      await new Promise((r) => d.requestAnimationFrame(() => d.requestAnimationFrame(r)));
      return performance.now() - t;
    });
    await page.waitForTimeout(800);
    for (const width of [1440, 900]) {
      await page.setViewportSize({ width, height: 900 });
      await page.waitForTimeout(300);
      await page.screenshot({ path: `/tmp/chat-view/${graphId}-${width}.png` });
    }
    const end = await page.evaluate(() => {
      const s = (globalThis as any).document.querySelector('[aria-label=Conversation]');
      return [s.scrollTop + s.clientHeight, s.scrollHeight];
    });
    console.log(graphId, ms, end, logs.slice(0, 5));
  }
});
