/*
 * Runs the template routes over HTTP against a temporary data folder and checks what is saved,
 * shown, shared and deleted. A person's name picks the profile folder, and several starts in one
 * test work on the same data, which stands for restarts and for other profiles. Much of it turns
 * on one split: the shape of a canvas is for all profiles, while the texts go back only to the one
 * who typed them.
 */
import { cp, mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { TemplateEntry } from '#shared/projects/templates.js';
import { startTestServer } from '../server/test-server.js';
import { createTemplateRoutes } from './templates.js';

/**
 * Both are read when a server starts, so a test can point applicationDir elsewhere before its
 * first start.
 */
let dataRoot: string;
let applicationDir: string;
beforeEach(async () => {
  dataRoot = await mkdtemp(join(tmpdir(), 'templates-'));
  // Two folders up from desktop/routes, because the templates of the application are looked for
  // under desktop/data from there.
  applicationDir = join(import.meta.dirname, '..', '..');
});
afterEach(() => rm(dataRoot, { recursive: true }));

/** Each start of the application. */
const start = (person = 'ann') =>
  startTestServer(
    createTemplateRoutes({
      debugLog: () => {},
      KESTRELBAY_ROOT: dataRoot,
      applicationDir,
      resolvedPaths: { memoryPath: join(dataRoot, 'users', person, 'memories') } as never,
    }),
  );

async function listIds(api: Awaited<ReturnType<typeof start>>): Promise<string[]> {
  const { body } = await api.get('/templates/list');
  return body.templates.map(({ templateId }: TemplateEntry) => templateId);
}

/**
 * Node a mixes what the user set with what must not be kept. Node b has neither a type nor data,
 * to show the defaults.
 */
const NODES = [
  {
    id: 'a',
    type: 'claudeInput',
    position: { x: 250.4, y: 100 },
    data: {
      ...{ label: 'A', inputText: 'Hi', mine: 1 },
      ...{ content: 'private', toolResult: 'private', identity: { name: 'Ann' } },
    },
  },
  { id: 'b', position: { x: 400, y: 80 }, data: null },
];

test('a canvas is kept without what was said on it', async () => {
  const api = await start();
  // The blank category falls away and the name is trimmed. The second edge leads to a node that
  // isn't on the canvas, so one of the two remains.
  const { body } = await api.post('/templates/save', {
    name: ' Review ',
    category: ' ',
    graphNodes: NODES,
    graphEdges: [
      { source: 'a', target: 'b', data: { autoForward: true, label: 'x' } },
      { source: 'a', target: 'elsewhere' },
    ],
  });
  expect(body).toMatchObject({ success: true, nodeCount: 2, edgeCount: 1 });
  const { template } = (await api.get(`/templates/${body.templateId}`)).body;
  // Positions count from the smallest x and y of the canvas, here 250.4 and 80, and are rounded: a
  // lands at 0 and 20, and b at 149.6, so 150, and 0.
  expect(template).toEqual({
    templateId: expect.stringMatching(/^tpl_[\w-]{8}$/),
    name: 'Review',
    description: '',
    createdAt: expect.any(String),
    createdBy: 'user',
    nodeTemplates: [
      {
        tempId: 't1',
        type: 'claudeInput',
        relativePosition: { x: 0, y: 20 },
        data: { label: 'A', inputText: 'Hi', mine: 1 },
      },
      { tempId: 't2', type: 'textOutput', relativePosition: { x: 150, y: 0 }, data: {} },
    ],
    edgeTemplates: [{ sourceTempId: 't1', targetTempId: 't2', autoForward: true }],
  });
  // The user's template stands behind those of the application.
  expect((await listIds(api)).at(-1)).toBe(body.templateId);
});

test("the user's own notes stay for them alone, with their sizes, and what was decided is open again", async () => {
  const api = await start();
  const size = { width: 350, height: 90 };
  // The first note is the user's own. The second names claude as its source, so its content isn't
  // kept.
  const graphNodes = [
    { type: 'textContextBlock', size, data: { content: 'Mine', createdAt: '2020-01-01T09:00:00Z' } },
    { type: 'textContextBlock', data: { content: 'private', source: 'claude' } },
    { type: 'decisionPoint', data: { question: 'Which?', status: 'resolved', selectedOption: 'a' } },
  ];
  const { templateId } = (await api.post('/templates/save', { name: 'Notes', graphNodes })).body;
  const { template } = (await api.get(`/templates/${templateId}`)).body;
  // An empty object matches anything here, so only the first size is checked.
  expect(template.nodeTemplates).toMatchObject([{ size }, {}, {}]);
  expect(template.nodeTemplates.map(({ data }: { data: object }) => data)).toEqual([
    { content: 'Mine' },
    { source: 'claude' },
    { question: 'Which?', status: 'pending' },
  ]);
  // Bob's server works on the same data folder: he gets the block and its size, but none of its
  // text.
  const ofBob = (await (await start('bob')).get(`/templates/${templateId}`)).body.template;
  expect(ofBob.nodeTemplates[0]).toMatchObject({ type: 'textContextBlock', size, data: {} });
  expect(JSON.stringify(ofBob)).not.toContain('Mine');
});

test('what was typed keeps the marks of its project, also in a template of a template', async () => {
  const api = await start();
  let graphNodes: object[] = [{ type: 'textContextBlock', data: { content: 'Mine' } }];
  for (const projectId of ['first', 'second']) {
    const { templateId } = (await api.post('/templates/save', { name: projectId, projectId, graphNodes }))
      .body;
    // The loaded nodes become the next canvas, as when somebody starts from a template and saves
    // the result as another.
    graphNodes = (await api.get(`/templates/${templateId}`)).body.template.nodeTemplates;
  }
  // The newest project stands first, and the mark of the first save survives the second.
  const data = { content: 'Mine', madeFrom: ['project:second', 'project:first'] };
  expect(graphNodes).toMatchObject([{ data }]);
});

test('nothing is under way in a template of a canvas on which it was, nor in one of earlier versions', async () => {
  const running = { synthesisProcess: { stage: 'analyzing', progress: 50 }, costBreakdown: { total: 1 } };
  const graphNodes = [
    { type: 'enhancedLumoraResponse', data: { label: 'Orchestrator:', ...running } },
    { type: 'imageGen', data: { prompt: 'Fog', status: 'generating' } },
    { type: 'glimmerworkPiece', data: { slug: 'fog', status: 'generating' } },
    { type: 'claudeInput', data: { model: 'opus', actualInputTokens: 900, tokensRecordedAt: '2026-01-01' } },
    { type: 'toolCall', data: { toolName: 'fs-write', status: 'pending' } },
  ];
  // What becomes of a status depends on the type: an image goes back to idle, a piece counts as
  // complete and a tool call loses it. Token counts and costs go, while the chosen model stays.
  const resting = [
    { label: 'Orchestrator:' },
    { prompt: 'Fog', status: 'idle' },
    { slug: 'fog', status: 'complete' },
    { model: 'opus' },
    { toolName: 'fs-write' },
  ];
  const { templateId } = (await (await start()).post('/templates/save', { name: 'Busy', graphNodes })).body;
  // A new server for each load, so that nothing comes from the memory of the one before.
  const load = async () => {
    const { template } = (await (await start()).get(`/templates/${templateId}`)).body;
    return template.nodeTemplates.map(({ data }: { data: object }) => data);
  };
  expect(await load()).toEqual(resting);
  // The unfinished data goes straight into the user's text file under t1, t2 and so on, the ids of
  // the saved nodes. The same result then shows that running state is dropped from stored texts
  // too, not only while saving.
  const early = Object.fromEntries(graphNodes.map(({ data }, index) => [`t${index + 1}`, data]));
  const texts = join(dataRoot, 'users', 'ann', 'template-texts.json');
  await writeFile(texts, JSON.stringify({ [templateId]: early }));
  expect(await load()).toEqual(resting);
});

test('all profiles see how a canvas is built, and only its user what they typed, named and attached', async () => {
  const node = (type: string, data: object) => ({ type, data });
  // SECRET stands where the user's words, file names or project would be, so one search through
  // the answer finds each of them.
  const graphNodes = [
    node('glimmerworkPiece', {
      ...{ label: 'SECRET', guidance: 'SECRET', category: 'SECRET', custom: true, projectId: 'SECRET' },
      provider: 'openai',
    }),
    node('file', {
      label: 'SECRET.pdf',
      fileName: 'SECRET.pdf',
      filePath: 'SECRET.pdf',
      projectId: 'SECRET',
    }),
    node('codeNode', { label: 'Script', code: 'SECRET' }),
    node('decisionPoint', { question: 'SECRET', options: [{ label: 'SECRET' }] }),
    node('chart', { chartType: 'pie', chartData: [{ label: 'SECRET' }], chartTitle: 'SECRET' }),
    node('customNode-diary', { label: 'SECRET', mine: 'SECRET' }),
    node('ofLater', { label: 'SECRET', text: 'SECRET' }),
  ];
  const api = await start();
  const { templateId } = (await api.post('/templates/save', { name: 'Health', graphNodes })).body;
  const load = async (person: string) =>
    (await (await start(person)).get(`/templates/${templateId}`)).body.template.nodeTemplates;
  const own: { data: object }[] = await load('ann');
  // Nothing that Ann entered may be missing, though fields may have been added.
  expect(own.map(({ data }) => data)).toMatchObject(graphNodes.map(({ data }) => data));
  const shared: { data: object }[] = await load('bob');
  // This is the strict check. The match below only names fields that have to be there and lets
  // others pass.
  expect(JSON.stringify(shared)).not.toContain('SECRET');
  expect(shared.map(({ data }) => data)).toMatchObject([
    { label: 'Glimmerwork', provider: 'openai' },
    { label: 'Select File...' },
    { label: 'Script' },
    { status: 'pending' },
    { chartType: 'pie' },
    { label: 'Custom node' },
    {},
  ]);
});

test('what earlier versions have shown to all profiles goes back to its user', async () => {
  const shared = join(dataRoot, 'templates');
  await mkdir(shared, { recursive: true });
  await mkdir(join(dataRoot, 'users', 'ann'), { recursive: true });
  // Ann's index lists the project that the template's data names; nothing of the kind is written
  // for Bob.
  const projects = [{ id: 'health', name: 'Health' }];
  await writeFile(join(dataRoot, 'users', 'ann', 'projects_index.json'), JSON.stringify({ projects }));
  const data = { label: 'SECRET', guidance: 'SECRET', projectId: 'health' };
  const nodeTemplates = [{ tempId: 't1', type: 'glimmerworkPiece', relativePosition: { x: 0, y: 0 }, data }];
  const template = { templateId: 'tpl_early', name: 'Early', createdBy: 'user', nodeTemplates };
  // Goes straight into the shared folder with its texts inside, past the save route that would
  // have parted them.
  await writeFile(join(shared, 'tpl_early.json'), JSON.stringify(template));
  const load = async (person: string) =>
    (await (await start(person)).get('/templates/tpl_early')).body.template.nodeTemplates[0].data;
  // Others may have been there before.
  await load('bob');
  // Bob's start must not have claimed or dropped the texts, or nothing would be left for Ann here.
  expect(await load('ann')).toEqual(data);
  // Bob is left with the stock label; toEqual would not let another field pass.
  expect(await load('bob')).toEqual({ label: 'Glimmerwork' });
  expect(await load('ann')).toEqual(data);
});

test('what comes with the application is there from the first start, and again after it was deleted', async () => {
  const first = await start();
  const ids = await listIds(first);
  // These five come in a fixed order. The other two are read from the application's folder and are
  // sorted here, which leaves their order open.
  expect(ids.slice(0, 5)).toEqual([
    'builtin_two_model_comparison',
    'builtin_three_model_relay',
    'builtin_code_review',
    'builtin_research_pipeline',
    'builtin_context_aware_chat',
  ]);
  expect(ids.slice(5).sort()).toEqual(['builtin_endless_roguelike', 'builtin_manor_mystery']);
  await first.delete('/templates/builtin_code_review');
  expect(await listIds(first)).toHaveLength(6);
  // The next start puts it back at the end of the list, not in its old third place.
  expect((await listIds(await start())).at(-1)).toBe('builtin_code_review');
});

test('a file of the application replaces the starter of its id, and an unusable one stops nothing', async () => {
  // Set before the server starts, since the folder is handed over then. It holds only the three
  // files below, so the two templates of the real folder are absent.
  applicationDir = join(dataRoot, 'application');
  const files = join(applicationDir, 'desktop', 'data', 'builtin-templates');
  await mkdir(files, { recursive: true });
  const template = { templateId: 'builtin_code_review', name: 'New Review', nodeTemplates: [] };
  // One file without an id, one that isn't JSON and one that can be used; the first two are passed
  // over.
  await writeFile(join(files, 'a.json'), '{"name": "No id"}');
  await writeFile(join(files, 'b.json'), '{');
  await writeFile(join(files, 'c.json'), JSON.stringify(template));
  const { body } = await (await start()).get('/templates/list');
  // Still the five starters, because c.json takes the place of one instead of adding to them. The
  // replaced one stands last, and its missing edges count as 0.
  expect(body.templates).toHaveLength(5);
  expect(body.templates[4]).toMatchObject({ name: 'New Review', createdBy: 'built-in', edgeCount: 0 });
});

test('a damaged list costs no template, and those of a restored profile join it', async () => {
  const api = await start();
  const { templateId } = (await api.post('/templates/save', { name: 'Mine', graphNodes: NODES })).body;
  const templates = join(dataRoot, 'templates');
  const restored = join(dataRoot, 'users', 'ann', 'templates');
  // Copied while the index is still whole, so the restored folder holds a good one.
  await cp(templates, restored, { recursive: true });
  await writeFile(join(templates, 'template_index.json'), '[{');
  expect(await listIds(api)).toContain(templateId);

  await rm(templates, { recursive: true });
  // With the shared folder gone, the copy in Ann's folder is the only source left.
  const moved = await start();
  expect(await listIds(moved)).toContain(templateId);
  await moved.delete(`/templates/${templateId}`);
  // A template file left in the restored folder could come back at this start. The check after it
  // shows that only the index stayed there.
  expect(await listIds(await start())).not.toContain(templateId);
  expect(await readdir(restored)).toEqual(['template_index.json']);
});

// The index lies among the templates as a .json file too, and the second spelling means the same
// file where case is ignored. The third decodes to ../secret, which is the file beside the folder.
// The name con is a device on Windows, and the last looks like an id but has no file.
test.each(['template_index', 'Template_Index', '..%2Fsecret', 'con', 'tpl_gone'])(
  '%s is no template, and deleting it touches no file',
  async (id) => {
    await writeFile(join(dataRoot, 'secret.json'), '{}');
    const api = await start();
    const ids = await listIds(api);
    expect(await api.get(`/templates/${id}`)).toEqual({
      status: 404,
      body: { success: false, error: 'Template not found' },
    });
    // Deleting what isn't there counts as done.
    expect((await api.delete(`/templates/${id}`)).body).toEqual({ success: true });
    expect(await listIds(api)).toEqual(ids);
    expect(await readFile(join(dataRoot, 'secret.json'), 'utf8')).toBe('{}');
  },
);

// A name of blanks only is as good as none and is refused even when there are nodes.
test.each([
  [{ name: ' ', graphNodes: NODES }, 'Template name is required'],
  [{ name: 'Empty', graphNodes: [] }, 'No nodes to save'],
])('%j is refused', async (body, error) => {
  expect(await (await start()).post('/templates/save', body)).toEqual({
    status: 400,
    body: { success: false, error },
  });
});
