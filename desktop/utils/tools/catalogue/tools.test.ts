import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';
import { expect, test, vi } from 'vitest';
import type { ProjectsIndex } from '#shared/projects/projects.js';
import { updateIndex, upsertPending } from '../../knowledge/keystones/keystone-index.js';
import type { SafeFetchResult } from '../../system/http/safe-fetch.js';
import { buildTestBmp } from '../../system/images/build-test-bmp.js';
import { BUILT_IN_TOOLS } from './built-in-tools.js';
import { filterContextualTools } from './contextual-tools.js';
import { openTools } from './test-tools.js';
import { describePage } from './web-tools.js';

test('every provider can take every tool', () => {
  const names = BUILT_IN_TOOLS.flatMap(({ name, aliases = [] }) => [name, ...aliases]);
  expect(new Set(names).size).toBe(names.length);
  for (const { name, parameters } of BUILT_IN_TOOLS) {
    expect(name).toMatch(/^[A-Za-z0-9_-]{1,64}$/);
    const { properties, required = [] } = parameters as { properties: object; required?: string[] };
    expect(Object.keys(properties)).toEqual(expect.arrayContaining(required));
  }
});

test('a request carries the tools that can do something, and not many words about them', async () => {
  const measure = (tools: object[]) => JSON.stringify(tools).length;
  const all = BUILT_IN_TOOLS.map(({ name, description, parameters }) => ({ name, description, parameters }));
  expect(measure(all)).toBeLessThan(24_000);

  const empty = await openTools();
  const offered = await empty.leaveOutIdleTools(all, { currentProjectId: 'atlas' });
  expect(measure(offered)).toBeLessThan(16_000);
  const names = offered.map(({ name }) => name);
  // That there is nothing yet is an answer, too.
  expect(names).toEqual(expect.arrayContaining(['list_todos', 'list-notebook-pages', 'fs-read']));
  expect(names).not.toContain('search-conversation-history');

  const idle = all.filter(({ name }) => !names.includes(name));
  const full = await openTools({
    'memories/Keystone/keystone_index.json': JSON.stringify({ pending: [{ id: 'k', content: 'Likes tea' }] }),
    'memories/global/2026-05.jsonl': ['conversation_summary', 'document_chunk']
      .map((type) => `${JSON.stringify({ id: type, type, content: 'Tides' })}\n`)
      .join(''),
    'profile/kestrelbAY-profile.json': '{"kestrelbAY_profile": {}}',
  });
  await full.call('add_todo', { text: 'Buy tea' });
  await full.call('add_idea', { summary: 'A boat' });
  const bypassedNodes = [{ id: 'n', content: 'At the pier' }];
  const useful = await full.leaveOutIdleTools(idle, { currentProjectId: 'atlas', bypassedNodes });
  const stillIdle = idle.filter((tool) => !useful.includes(tool)).map(({ name }) => name);
  expect(stillIdle).toEqual([
    'read-notebook-page',
    'search-notebook-pages',
    'read_news_digest',
    'read_twitter_digest',
    'generate_image',
  ]);
  expect((await full.leaveOutIdleTools(all, {})).map(({ name }) => name)).not.toContain('fs-read');
});

test.each([
  ['Run_Command', { code: 'V1_EXECUTION_DISABLED', disabled: true }],
  ['no-such-tool', { error: 'Unknown tool: no-such-tool' }],
  ['constructor', { error: 'Unknown tool: constructor' }],
])('%s runs nothing', async (name, answer) => {
  const { call } = await openTools();
  expect(await call(name)).toEqual(answer);
});

test('a document is listed and read, in one piece or in chunks', async () => {
  const documents = [
    { id: 'd1', sourceName: 'lease.pdf', title: 'lease', safeFilename: 'lease', wordCount: 2 },
    { id: 'd2', sourceName: 'book.pdf', title: 'book', safeFilename: 'book', wordCount: 2 },
  ];
  const chunk = {
    id: 'c1',
    type: 'document_chunk',
    content: 'Chapter one',
    tags: ['source_document:novel.txt', 'chunk_index:1'],
  };
  const { call } = await openTools({
    'memories/ingested-documents/documents_index.json': JSON.stringify({ documents }),
    'memories/ingested-documents/lease.json': '{"content": {"fullText": "Notice period"}}',
    'memories/ingested-documents/book.json': JSON.stringify({
      content: { fullText: `${'a'.repeat(19_999)}🌊${'b'.repeat(9000)} Whale` },
    }),
    'memories/global/2026-05.jsonl': `${JSON.stringify(chunk)}\n`,
  });
  expect(await call('list-ingested-documents')).toEqual({ documents, totalDocuments: 2 });
  expect(await call('list-ingested-documents', { maxResults: 1 })).toEqual({
    documents: documents.slice(1),
    totalDocuments: 2,
  });
  expect(await call('get-document-chunks', { sourceName: 'lease' })).toMatchObject([
    { sourceName: 'lease.pdf', fullContent: { content: { fullText: 'Notice period' } } },
  ]);
  expect(await call('get-document-chunks', { sourceName: 'novel.txt' })).toMatchObject([{ chunkIndex: 1 }]);
  const read = (sourceName: string, chunkIndex: number) =>
    call('get-specific-chunk-content', { sourceName, chunkIndex });
  expect(await read('novel.txt', 1)).toMatchObject({ content: 'Chapter one' });
  expect(await read('lease.pdf', 1)).toMatchObject({ content: 'Notice period' });
  expect(await read('novel.txt', 2)).toEqual({ error: 'novel.txt has no chunk 2' });

  expect(await call('get-document-chunks', { sourceName: 'book', chunkQuery: 'whale' })).toMatchObject([
    {
      chunkIndex: 2,
      chunkCount: 2,
      fullContent: { content: { fullText: expect.stringMatching(/^🌊b+ Whale$/) } },
    },
  ]);
  expect((await read('book', 1)).content).toHaveLength(19_999);
  expect(await read('book', 3)).toEqual({ error: 'book has no chunk 3' });

  const damaged = await openTools({ 'memories/ingested-documents/documents_index.json': '{}' });
  expect(await damaged.call('list-ingested-documents')).toEqual({
    error: 'Document listing failed',
    details: expect.any(String),
  });
});

test('a keystone counts once the user has said yes to its very words', async () => {
  const { call, userConsent } = await openTools();
  const { keystone } = await call('keystone-propose', { content: 'Likes tea', category: 'preference' });
  expect(await call('keystone.propose', { content: ' Likes  tea' })).toMatchObject({ success: false });
  expect(await call('keystone-list')).toEqual({ keystones: [], total: 0 });
  expect((await call('keystone-list', { status: 'pending' })).keystones).toMatchObject([{ id: keystone.id }]);
  expect(userConsent.asked).toEqual([]);

  const approve = (more = {}) => call('keystone-approve', { id: keystone.id, ...more });
  userConsent.outcome = 'declined';
  expect(await approve()).toEqual({ error: expect.stringContaining('said no') });
  expect(await call('keystone-list')).toEqual({ keystones: [], total: 0 });
  userConsent.outcome = 'granted';
  // Whoever asks again and again gets no other answer.
  expect(await approve()).toEqual({ error: expect.stringContaining('said no') });
  await approve({ content: 'Likes green tea' });
  expect(userConsent.asked.map(({ message }) => message)).toEqual([
    expect.stringContaining('“Likes tea”'),
    expect.stringContaining('“Likes green tea”'),
  ]);
  expect((await call('keystone-list', { category: 'preference' })).keystones).toMatchObject([
    { id: keystone.id, content: 'Likes green tea', confidence: 1 },
  ]);
  expect(await call('keystone-approve', { id: keystone.id })).toMatchObject({ error: expect.any(String) });
});

test('a keystone is replaced by what was approved in its place, and by nothing else', async () => {
  const { call, profileDir } = await openTools();
  const approve = (id: string, content?: string) => call('keystone-approve', { id, content });
  const list = async () =>
    (await call('keystone-list')).keystones.map(({ content }: { content: string }) => content);
  const propose = (content: string, supersedes?: string) =>
    updateIndex(join(profileDir, 'memories'), (index) => upsertPending(index, { content, supersedes })!.id);

  const tea = await propose('Likes tea');
  await approve(tea);
  await approve(await propose('Likes mate', tea), 'Likes tea');
  expect(await list()).toEqual(['Likes tea']);
  const coffee = await propose('Likes coffee', tea);
  await approve(coffee);
  expect(await list()).toEqual(['Likes coffee']);
  // What was replaced may become true again.
  await approve(await propose('Likes juice', coffee), 'Likes tea');
  expect(await list()).toEqual(['Likes tea']);
});

const CATEGORY = { id: 'sea', name: 'Sea', color: null, createdAt: '', contextSummary: 'Salt water' };
const BLOCK = { id: 'b', title: 'Ports', content: 'Hull, Cork', createdAt: '', updatedAt: '' };
const project = (id: string, fields: object = {}) => ({ id, name: id, categories: ['sea'], ...fields });

test('a project reads the texts that it shares with others', async () => {
  const categories = [
    { ...CATEGORY, contextBlocks: [BLOCK] },
    { ...CATEGORY, id: 'land', name: 'Land' },
  ];
  const { call } = await openTools(
    {},
    { projects: [project('atlas'), project('old', { archived: true })], categories },
  );
  expect(await call('get_project_shared_context')).toEqual({
    categories: [{ name: 'Sea', blocks: [{ title: 'Ports', content: 'Hull, Cork' }] }],
  });
});

test('projects are listed as they were used, or those alone that are asked for', async () => {
  const projects = [
    project('Boat', { lastOpenedAt: '2026-01-01T08:00:00.000Z' }),
    project('Atlas', { lastOpenedAt: '2026-03-01T08:00:00.000Z', description: 'Ports of the Baltic' }),
    project('old', { archived: true }),
  ];
  const { call } = await openTools({}, { projects });
  expect((await call('project-list')).projects).toMatchObject([{ id: 'Atlas' }, { id: 'Boat' }]);
  expect((await call('project-list', { query: 'baltic' })).projects).toMatchObject([{ id: 'Atlas' }]);
});

test.each<[string, string[], ProjectsIndex | null, string | undefined]>([
  ['no project', ['other'], { projects: [project('a'), project('b')], categories: [CATEGORY] }, undefined],
  [
    'shared texts and other projects',
    ['get_project_shared_context', 'search_project_graphs', 'other'],
    { projects: [project('a'), project('b')], categories: [CATEGORY] },
    'a',
  ],
  [
    'neither',
    ['other'],
    {
      projects: [project('a'), project('b', { archived: true })],
      categories: [{ ...CATEGORY, contextSummary: ' ' }],
    },
    'a',
  ],
  [
    'an index that cannot be read',
    ['get_project_shared_context', 'search_project_graphs', 'other'],
    null,
    'a',
  ],
])('with %s a model is offered %j', async (_case, offered, index, projectId) => {
  const tools = ['get_project_shared_context', 'search_project_graphs', 'other'].map((name) => ({ name }));
  const loadProjectsIndex = async () => {
    if (!index) throw new Error('damaged');
    return index;
  };
  // The filter reads nothing else of it.
  const projectIndexUtils = { loadProjectsIndex } as Parameters<
    typeof filterContextualTools
  >[1]['projectIndexUtils'];
  const filtered = await filterContextualTools(tools, { projectId, projectIndexUtils });
  expect(filtered.map(({ name }) => name)).toEqual(offered);
});

test('a picture goes to the model beside the result, never in it', async () => {
  const { call, profileDir } = await openTools({ 'files/notes.png': 'no picture', 'files/empty.png': '' });
  vi.stubEnv('KESTRELBAY_USER_DATA_DIR', profileDir);
  const noise = { type: 'gaussian', mean: 128, sigma: 60 } as const;
  const draw = (width: number) =>
    sharp({ create: { width, height: width, channels: 3, background: 'teal', noise } })
      .png()
      .toBuffer();
  await writeFile(join(profileDir, 'files', 'pier.png'), await draw(40));
  await writeFile(join(profileDir, 'files', 'big.png'), await draw(1800));

  const result = await call('fetch-notebook-image', { imagePath: 'pier.png' });
  expect(result).toMatchObject({
    success: true,
    mimeType: 'image/png',
    previewUrl: '/api/fs/raw?filePath=pier.png&projectId=profile',
  });
  expect(JSON.stringify(result)).not.toContain('base64');
  expect(result._imageForClaude.source).toMatchObject({ type: 'base64', media_type: 'image/png' });

  const { source } = (await call('fetch-notebook-image', { imagePath: 'big.png' }))._imageForClaude;
  expect(source.media_type).toBe('image/jpeg');
  expect(source.data.length).toBeLessThan(5_000_000);

  // What the name says counts for nothing with a provider.
  const jpeg = await sharp(await draw(40))
    .jpeg()
    .toBuffer();
  await writeFile(join(profileDir, 'files', 'renamed.png'), jpeg);
  await writeFile(
    join(profileDir, 'files', 'a.bmp'),
    buildTestBmp({ width: 9, height: 9, bitsPerPixel: 24 }),
  );
  for (const imagePath of ['renamed.png', 'a.bmp']) {
    const shown = await call('fetch-notebook-image', { imagePath });
    expect(shown._imageForClaude.source.media_type).toBe('image/jpeg');
  }
  for (const imagePath of ['notes.png', 'empty.png', 'none.png', '../projects_index.json']) {
    expect(await call('fetch-notebook-image', { imagePath })).toEqual({ error: expect.any(String) });
  }
});

test('a figure is shown, and kept with the project', async () => {
  const { call, workspace } = await openTools();
  const svg = '<svg xmlns="http://www.w3.org/2000/svg"/>';
  const figure = await call('render_svg', { svg: ` ${svg}`, title: 'Tides, today' });
  expect(figure).toMatchObject({ success: true, svg, title: 'Tides, today', projectId: 'atlas' });
  expect(await readFile(join(workspace, figure.filePath), 'utf8')).toBe(svg);
  expect(await readdir(join(workspace, 'generated-svgs'))).toEqual([figure.fileName]);
  expect(await call('render_svg', { svg }, {})).toEqual({ success: true, svg });
  expect(await call('render_svg', { svg: '<svg><script/></svg>' })).toEqual({
    success: false,
    error: 'inline <script> is not allowed',
  });
});

test('pages are read from the public web only', async () => {
  const { call } = await openTools({
    'projects/atlas/a.html': '<link href="a.css"><img alt="" src="b.png?a&amp;b&copy=2">',
  });
  expect(await call('web-fetch', { url: 'http://127.0.0.1:1/' })).toEqual({
    error: expect.stringMatching(/\(DESTINATION_BLOCKED\)$/),
  });
  expect(await call('web-extract-assets', { source: 'https://example.org' })).toEqual({
    code: 'V1_EXECUTION_DISABLED',
    disabled: true,
  });
  expect((await call('web-extract-assets', { source: 'a.html' })).assets).toEqual([
    { element: 'link', url: 'a.css' },
    { element: 'img', url: 'b.png?a&b&copy=2' },
  ]);
});

const HTML = `<html><head><title>Tides</title><style>p { color: red }</style></head>
<body><!-- <p>old</p> --><h1>High &amp; low</h1><p>At <b>noon</b>,<br>in Caf&eacute;&nbsp;Hull&hellip;</p><script>if (1 < 2) run()</script></body>`;

test.each([
  ['text/html; charset=utf-8', HTML, { title: 'Tides', content: '# High & low\n\nAt noon,\nin Café Hull…' }],
  ['text/html', '<script>start()</script>', { content: '', note: expect.stringContaining('scripts') }],
  ['text/plain; charset=iso-8859-1', Buffer.from([0xfc]), { content: 'ü' }],
  ['text/plain; charset=unheard-of', 'ü', { content: 'ü' }],
  ['image/png', 'x', { error: 'This is no page to read but image/png' }],
])('a page of type %s', async (contentType, body, expected) => {
  const page: SafeFetchResult = {
    url: 'https://example.org/',
    redirects: 0,
    statusCode: 200,
    headers: { 'content-type': contentType },
    body: Buffer.from(body as string),
  };
  expect(await describePage(page)).toMatchObject(expected);
});
