import { expect, test, vi } from 'vitest';
import { createTestCanvas } from '../../controller/test-canvas.js';
import { insertTemplate } from './insert-template.js';

test('a template joins what is on the canvas, in view, covering nothing and with the profile of today', async () => {
  vi.useFakeTimers({ now: 1000 });
  vi.stubGlobal('fetch', async () => Response.json({ identity: 'Ann', metadata: { hasProfile: true } }));
  vi.stubGlobal('document', { documentElement: { clientWidth: 1400, clientHeight: 900 } });
  const { canvas, store } = createTestCanvas({
    nodes: [{ id: 'old', position: { x: 400, y: 300 }, data: {}, style: { width: 200, height: 100 } }],
    edges: [{ id: 'old', source: 'old', target: 'old' }],
  });
  store.setState({ viewport: { x: -200, y: -100, zoom: 0.5 } });
  await insertTemplate(canvas, {
    templateId: 'tpl_1',
    name: 'Review',
    description: '',
    createdAt: '2026-03-14T09:00:00Z',
    createdBy: 'user',
    nodeTemplates: [
      { tempId: 't1', type: 'codeNode', relativePosition: { x: 0, y: 0 }, data: {} },
      {
        tempId: 't2',
        type: 'contextProfile',
        relativePosition: { x: 10, y: 20 },
        data: { label: 'Me', identity: 'Bob' },
      },
    ],
    edgeTemplates: [
      { sourceTempId: 't1', targetTempId: 'gone' },
      { sourceTempId: 't2', targetTempId: 't1', autoForward: true },
      { sourceTempId: 't1', targetTempId: 't2' },
    ],
  });
  expect(canvas.getNodes().slice(1)).toMatchObject([
    {
      id: 'codeNode-1000-t1',
      position: { x: 640, y: 300 },
      data: { label: 'codeNode' },
      style: { width: 480, height: 420 },
    },
    {
      id: 'contextProfile-1000-t2',
      position: { x: 650, y: 760 },
      data: { label: 'Me', identity: 'Ann', status: 'loaded' },
    },
  ]);
  const [first, second] = canvas
    .getNodes()
    .slice(1)
    .map(({ id }) => id);
  expect(canvas.getEdges().slice(1)).toEqual([
    { id: 'e-tpl-1000-0', source: second, target: first, data: { autoForward: true } },
    { id: 'e-tpl-1000-1', source: first, target: second },
  ]);
});
