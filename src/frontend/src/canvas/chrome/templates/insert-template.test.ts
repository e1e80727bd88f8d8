import { expect, test, vi } from 'vitest';
import type { NodeData } from '#shared/graph/graph-records.js';
import { createTestCanvas } from '../../controller/test-canvas.js';
import { insertTemplate } from './insert-template.js';

const TEMPLATE = {
  ...{ templateId: 'tpl_1', name: 'Review', description: '', edgeTemplates: [] },
  ...{ createdAt: '2026-03-14T09:00:00Z', createdBy: 'user' },
};
const relativePosition = { x: 0, y: 0 };

test('a template joins what is on the canvas, in view, covering nothing and with the profile of today', async () => {
  vi.useFakeTimers({ now: 1000 });
  vi.stubGlobal('fetch', async () => Response.json({ identity: 'Ann', metadata: { hasProfile: true } }));
  vi.stubGlobal('document', { querySelector: () => ({ clientWidth: 1400, clientHeight: 900 }) });
  const { canvas, store } = createTestCanvas({
    nodes: [{ id: 'old', position: { x: 400, y: 300 }, data: {}, style: { width: 200, height: 100 } }],
    edges: [{ id: 'old', source: 'old', target: 'old' }],
  });
  store.setState({ viewport: { x: -200, y: -100, zoom: 0.5 } });
  await insertTemplate(canvas, {
    ...TEMPLATE,
    nodeTemplates: [
      { tempId: 't1', type: 'codeNode', relativePosition, data: {} },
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

test('what stands side by side in a template does so on the canvas, however wide it is there', async () => {
  vi.stubGlobal('document', { querySelector: () => ({ clientWidth: 1400, clientHeight: 900 }) });
  const { canvas } = createTestCanvas({});
  const relay = [[0, 0] as const, [500, 0] as const, [1000, 0] as const, [1000, 300] as const];
  const nodeTemplates = relay.map(([x, y], index) => ({
    ...{ tempId: `t${index}`, type: 'gptInput', relativePosition: { x, y }, data: {} },
  }));
  await insertTemplate(canvas, { ...TEMPLATE, nodeTemplates });
  const [first, ...others] = canvas.getNodes().map(({ position }) => position);
  expect(others.map(({ x, y }) => [x - first!.x, y - first!.y])).toEqual([
    [704, 0],
    [1408, 0],
    [1408, 300],
  ]);
});

test.each(['gptInput', 'orchestratorInput'])(
  'a fresh %s does not tell how its last message fared',
  async (type) => {
    vi.stubGlobal('document', { querySelector: () => ({ clientWidth: 1400, clientHeight: 900 }) });
    const { canvas } = createTestCanvas({});
    const data = { label: 'Grok Error - Try Again' };
    const nodeTemplates = [{ tempId: 't1', type, relativePosition, data }];
    await insertTemplate(canvas, { ...TEMPLATE, nodeTemplates });
    expect(canvas.getNodes()[0]!.data.label).toBeUndefined();
  },
);

test('the files of a template become files of this project', async () => {
  vi.stubGlobal('document', { querySelector: () => ({ clientWidth: 1400, clientHeight: 900 }) });
  const stored: unknown[] = [];
  vi.stubGlobal('fetch', async (path: string, options?: RequestInit) => {
    const body = options?.body ? JSON.parse(String(options.body)) : {};
    if (path === '/api/fs/read' && body.filePath === 'gone.md') {
      return Response.json({ error: 'File not found' }, { status: 404 });
    }
    if (path === '/api/fs/read') return Response.json({ content: `${body.projectId} ${body.filePath}` });
    if (path.startsWith('/api/fs/list')) return Response.json({ items: ['plan.md (File, 3 bytes)'] });
    stored.push(body);
    return Response.json({ filePath: body.filePath });
  });
  const { canvas } = createTestCanvas({});
  const add = async (data: NodeData) => {
    const nodeTemplates = [{ tempId: 't1', type: 'file', relativePosition, data }];
    await insertTemplate(canvas, { ...TEMPLATE, nodeTemplates });
    return canvas.getNodes().at(-1)!.data;
  };
  const projectId = 'test-project';
  expect(await add({ filePath: 'plan.md', projectId: 'other' })).toMatchObject({
    ...{ filePath: 'plan-2.md', projectId },
  });
  expect(stored).toEqual([{ filePath: 'plan-2.md', projectId, base64: 'other plan.md' }]);
  expect(await add({ filePath: 'plan.md', projectId })).toMatchObject({ filePath: 'plan.md' });
  expect(await add({ filePath: 'gone.md', projectId: 'other' })).toMatchObject({
    ...{ filePath: '', projectId, status: 'error' },
    errorMessage: 'The file did not come along: File not found',
  });
});
