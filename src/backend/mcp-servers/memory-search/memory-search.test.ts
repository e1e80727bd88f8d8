import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdtemp, readFile, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { build } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createTestStore, toLines } from '#store/test-store.js';

const said = (content: string, ...tags: string[]) => ({
  id: content,
  timestamp: '2026-03-01T12:00:00.000Z',
  type: 'chat',
  content,
  tags: ['speaker:user', ...tags],
});

const essay = {
  sourceName: 'Harbours.md',
  title: 'Harbours',
  documentType: 'essay',
  contentNature: 'factual',
  originalTimestamp: null,
  ingestedAt: '2026-03-02T12:00:00.000Z',
  userTags: ['sea'],
  aiGeneratedTags: ['trade', 'tides'],
  userSummary: 'About quays.',
  aiSummary: 'Calm.',
  wordCount: 4,
  characterCount: 21,
  safeFilename: 'harbours_1',
};
const documents = [
  essay,
  { ...essay, sourceName: 'Elsewhere.md', title: 'Elsewhere', safeFilename: '../private/diary' },
  { ...essay, sourceName: 'Lost.md', title: 'Lost', documentType: 'notes', safeFilename: 'lost' },
];
const wholeText = (fullText: string) => JSON.stringify({ content: { fullText } });

const files = {
  'global/2026-01.jsonl': toLines(
    { id: '1', timestamp: '2026-01-05T12:00:00.000Z', type: 'milestone', content: 'Authentication works' },
    { id: '2', type: 'journal_entry', content: 'A long day', tags: ['topic:AUTH', 'mood:tired', 'pinned'] },
    {
      id: '3',
      type: 'journal_entry',
      content: 'The author called',
      tags: ['mood:glad'],
      data: { title: 'Ferry to the Faroe Islands' },
    },
  ),
  'global/2026-03.jsonl': toLines(
    said('The harbour sleeps at night. Do the harbour lights ever sleep? Harbour!', 'conversation:sea'),
    said('THE HARBOUR SLEEPS AT NIGHT. Every harbour has a master of its own.', 'conversation:sea'),
    {
      ...said('My harbour is a secret that I keep to myself.', 'conversation:private', 'source:claude'),
      type: 'claude_conversation',
    },
    { ...said('A harbour from a time before all clocks.'), timestamp: '1970-01-01T00:00:00.000Z' },
    { ...said('A harbour master writes notes like this one.'), type: 'note' },
    said('A harbour that only a summary still remembers.', 'summary'),
    said('I led a harbour of forty people for ten years.', 'conversation:test-openai-role-application'),
    { ...said('I, the model, know a harbour or two as well.'), tags: ['speaker:assistant'] },
  ),
  'ingested-documents/documents_index.json': JSON.stringify({ documents }),
  'ingested-documents/harbours_1.json': wholeText('Boats rest in harbours'),
  'private/diary.json': wholeText('Nobody may read this'),
};

const root = join(import.meta.dirname, '../../../..');
const store = createTestStore();
const agents: Client[] = [];
let outDir: string;
let script: string;
let agent: Client;
let archive: Awaited<ReturnType<typeof store.open>>;

beforeAll(async () => {
  // Beside the packages, which the built script has to find.
  outDir = await mkdtemp(join(root, 'node_modules', '.memory-search-test-'));
  script = join(outDir, 'memory-search.js');
  await build({
    configFile: false,
    logLevel: 'error',
    build: {
      ssr: true,
      outDir,
      rollupOptions: {
        input: { 'memory-search': join(import.meta.dirname, 'memory-search-process.ts') },
        output: { entryFileNames: '[name].js' },
      },
    },
  });
  archive = await store.open(files);
  agent = await connectAgent(archive.basePath);
});
afterAll(async () => {
  await Promise.all(agents.map((client) => client.close()));
  await rm(outDir, { recursive: true });
});

const environment = (memoryPath: string) => ({
  ...(process.env as Record<string, string>),
  KESTRELBAY_DATA_ROOT: join(memoryPath, '..'),
  KESTRELBAY_MEMORY_PATH: memoryPath,
  KESTRELBAY_DEV_LOGS: 'true',
});

/** What another program does to read the memories. */
async function connectAgent(memoryPath: string): Promise<Client> {
  const client = new Client({ name: 'agent', version: '1.0.0' });
  const env = environment(memoryPath);
  // Whatever the server writes that is not of the protocol.
  client.onerror = (error) => expect.fail(error.message);
  await client.connect(
    new StdioClientTransport({ command: process.execPath, args: [script], env, stderr: 'ignore' }),
  );
  agents.push(client);
  return client;
}

async function ask(name: string, args: object = {}, client = agent): Promise<string> {
  const { content, isError } = await client.callTool({ name, arguments: { ...args } });
  const [{ text }] = content as [{ text: string }];
  return isError ? `(error) ${text}` : text;
}

test('an agent finds out what it can ask for', async () => {
  const { tools } = await agent.listTools();
  expect(tools.map(({ name }) => name)).toEqual([
    'memory-search',
    'quotes-composer',
    'memory-info',
    'list-ingested-documents',
    'get-document-chunks',
    'get-specific-chunk-content',
  ]);
  expect(agent.getServerVersion()).toEqual({ name: 'memory-search', version: '1.0.0' });
  expect(tools[0]!.inputSchema.required).toEqual(['query']);
  expect(agent.getInstructions()).toContain('memory-info');
  for (const { annotations } of tools)
    expect(annotations).toEqual({ readOnlyHint: true, openWorldHint: false });
});

test('a search finds texts and tags in any case, and tells how many there are', async () => {
  expect(
    await ask('memory-search', { query: 'AUTH', maxResults: 2 }),
  ).toBe(`Found 3 matching entries for "AUTH"
🔤 Using exact string matching

Showing top 2:

--- Entry 1 ---
Type: milestone
Date: 2026-01-05T12:00:00.000Z

Authentication works


--- Entry 2 ---
Type: journal_entry
Tags: topic:AUTH, mood:tired, pinned

A long day
`);
});

test.each([
  [{ query: 'auth', typeFilter: 'milestone' }, 'Found 1 matching'],
  [{ query: 'auth', tags: ['mood:glad', 'mood:tired'] }, 'Found 2 matching'],
  [{ query: 'auth', tags: ['mood'] }, 'Found 0 results'],
  [{ query: '' }, 'Found 11 matching'],
  [{ query: 'Ferry to the Faroe Islands' }, 'The author called'],
  [{ query: 'how does the sync work?' }, '**Try These Keywords**: "sync", "work?"\n'],
  [{ query: 'what works' }, '**Try These Keywords**: \n'],
])('a search for %j answers "%s"', async (args, answer) => {
  expect(await ask('memory-search', args)).toContain(answer);
});

test.each([
  ['memory-search', {}],
  ['memory-search', { query: 'a', maxResults: 101 }],
  ['quotes-composer', { query: 'a', includeTags: 'speaker:user' }],
  ['get-specific-chunk-content', { sourceName: 'Harbours.md', section: 'diary' }],
])('%s refuses %j', async (name, args) => {
  expect(await ask(name, args)).toMatch(/^\(error\) .*Invalid arguments/);
});

const night = 'The harbour sleeps at night.';
const lights = 'Do the harbour lights ever sleep?';
const master = 'Every harbour has a master of its own.';
const secret = 'My harbour is a secret that I keep to myself.';
const application = 'I led a harbour of forty people for ten years.';

test.each([
  [{ minLen: 20 }, [night, lights, master, secret]],
  [{}, [lights, master, secret]],
  [{ maxLen: 40 }, [lights, master]],
  [{ maxLines: 1 }, [lights]],
  [{ maxResults: 1 }, [lights]],
  [{ perConversationCap: 1 }, [lights, secret]],
  [{ excludeConversations: ['private'] }, [lights, master, application]],
  [{ minTimestamp: Date.UTC(2026, 3) }, []],
  [{ includeTypes: ['note'] }, ['A harbour master writes notes like this one.']],
  [{ includeTags: ['speaker:assistant'] }, []],
  [
    { includeTags: ['speaker:assistant'], includeAssistant: true },
    ['I, the model, know a harbour or two as well.'],
  ],
])("quotes with %j are the user's own words", async (args, expected) => {
  const answer = await agent.callTool({ name: 'quotes-composer', arguments: { query: 'Harbour', ...args } });
  const { quotes } = answer.structuredContent as { quotes: { text: string }[] };
  expect(answer.quotes).toEqual(quotes);
  expect(quotes.map(({ text }) => text)).toEqual(expected);
  // Many agents show their model the text alone.
  const [{ text }] = answer.content as [{ text: string }];
  expect(text.split('\n')).toEqual([
    `Collected ${expected.length} quotes for query: "Harbour"`,
    ...quotes.map((quote) => expect.stringContaining(`- "${quote.text}" (`)),
  ]);
});

test('the archive is summed up, also when it is empty', async () => {
  const info = await ask('memory-info');
  expect(info).toContain(
    'Total Entries: 11\n\n## Entry Types\n- milestone: 1 entries\n- journal_entry: 2 entries\n',
  );
  expect(info).toContain(
    'Total Unique Tags: 11\n\nTag Categories:\n- topic: 1 tags\n- mood: 2 tags\n- uncategorized: 2',
  );
  expect(info).toContain('First Entry Date: 2026-01-05\n');

  const newcomer = await connectAgent((await store.open()).basePath);
  const emptyInfo = await ask('memory-info', {}, newcomer);
  expect(emptyInfo).toContain(
    'Total Entries: 0\n\n## Entry Types\n\n## Available Tags\nTotal Unique Tags: 0\n',
  );
  expect(emptyInfo).toContain('First Entry Date: Unknown\nLast Entry Date: Unknown\n');
  expect(await ask('list-ingested-documents', {}, newcomer)).toMatch(/^No ingested documents found/);
});

test('documents are listed and read by name or title', async () => {
  expect(
    await ask('list-ingested-documents', { documentType: 'essay', maxResults: 1 }),
  ).toBe(`Found 2 layered ingested documents. Showing top 1:

--- Document: Elsewhere.md ---
📝 Type: essay | 🎭 Nature: factual
📅 Written: Unknown | 💾 Ingested: 2026-03-02
📊 Word Count: 4 | 🔤 Characters: 21
🏷️ User Tags: sea
🤖 AI Tags: trade, tides
📝 User Summary: About quays....
🧠 AI Analysis: Calm....`);
  expect(await ask('list-ingested-documents', { documentType: 'Essay' })).toMatch(/^Found 0 layered/);

  const overview = await ask('get-document-chunks', { sourceName: 'Harbours', includeFullText: false });
  expect(overview).toMatch(
    /^# Document Content: Harbours.md\n\n\*\*📊 Document Metadata:\*\*\n- Type: essay/,
  );
  expect(overview).toMatch(/\n\n## 📝 User Summary\nAbout quays.\n\n## 🧠 AI Literary Analysis\nCalm.\n\n$/);
  expect(await ask('get-document-chunks', { sourceName: 'Harbours.md', contentQuery: 'ship' })).toBe(
    `${overview}## 📄 Complete Document Content\n*(No matches found for query: "ship")*\n\nBoats rest in harbours\n`,
  );
});

test('of a whole book an agent gets the passages that it asks for, and the rest in parts', async () => {
  const book = `${'Wind and water. '.repeat(2000)}The keeper counted 412 gulls.${' Rain again.'.repeat(2000)} The end.`;
  const { basePath } = await store.open({ ...files, 'ingested-documents/harbours_1.json': wholeText(book) });
  const reader = await connectAgent(basePath);
  const read = (args: object) => ask('get-document-chunks', { sourceName: 'Harbours', ...args }, reader);
  const found = await read({ contentQuery: 'COUNTED 412' });
  expect(found).toMatch(/Matches query.*\n\n….*The keeper counted 412 gulls\..*…\n$/);
  expect(found.length).toBeLessThan(1500);
  expect(await read({})).toMatch(/^\[Part 1 of 3\]\n\n# Document Content/);
  expect(await read({ part: 3 })).toMatch(/The end\.\n$/);
});

test('a server that nobody told whose memories to read says so', async () => {
  const nowhere = join(archive.basePath, 'nowhere');
  const env = {
    ...environment(archive.basePath),
    KESTRELBAY_MEMORY_PATH: '',
    HOME: nowhere,
    USERPROFILE: nowhere,
  };
  const client = new Client({ name: 'agent', version: '1.0.0' });
  await client.connect(new StdioClientTransport({ command: process.execPath, args: [script], env }));
  agents.push(client);
  expect(await ask('memory-info', {}, client)).toContain('Connect an AI Client');
  expect(await ask('list-ingested-documents', {}, client)).toContain('Connect an AI Client');
  // Once there, an empty folder would pass for the user's.
  expect(existsSync(nowhere)).toBe(false);
});

test.each([
  [{ sourceName: 'Harbours.md' }, '# Full Document: Harbours.md\n\nBoats rest in harbours'],
  [{ sourceName: 'Harbours', section: 'user-summary' }, '# User Summary: Harbours.md\n\nAbout quays.'],
  [
    { sourceName: 'Harbours', section: 'ai-analysis' },
    '# AI Literary Analysis: Harbours.md\n\nCalm.\n\n**AI-Generated Themes:** trade, tides',
  ],
  [{ sourceName: 'Harbours', section: 'metadata' }, '**AI Tags:** trade, tides\n**File:** harbours_1.json'],
  [{ sourceName: 'Lost' }, '# Full Document: Lost.md\n\nFull document content file not found: lost.json'],
  [{ sourceName: 'Elsewhere' }, 'Error loading full document content: Error: Path traversal is not allowed'],
  [
    { sourceName: 'harbours' },
    'Document "harbours" not found. Available documents: Harbours.md, Elsewhere.md, Lost.md',
  ],
])('the part %j of a document is "%s"', async (args, answer) => {
  const text = await ask('get-specific-chunk-content', args);
  expect(text).toContain(answer);
  expect(text).not.toContain('Nobody may read this');
});

test('a damaged index costs one answer, and what is mended or added counts at once', async () => {
  const { basePath, write } = await store.open(files);
  const reader = await connectAgent(basePath);
  await write('ingested-documents/documents_index.json', '{"documents": [');
  expect(await ask('list-ingested-documents', {}, reader)).toMatch(/^\(error\) Error: /);
  await write('ingested-documents/documents_index.json', '{}');
  expect(await ask('list-ingested-documents', {}, reader)).toMatch(/^Found 0 layered/);
  await write('global/2026-04.jsonl', toLines(said('Fresh tea')));
  expect(await ask('memory-search', { query: 'fresh tea' }, reader)).toMatch(/^Found 1 /);
});

test('what the user keeps from assistants is not told, whatever becomes of the marks', async () => {
  const kept = {
    keystone: { ...said('Tea PIN is “4711”'), type: 'keystone' },
    twin: said('tea  pin is "4711"'),
    project: said('Tea for the secret project', 'project:p1'),
    folder: said('Tea in my diary', 'domain:Diary'),
  };
  const open = [
    { ...said('Tea at five'), type: 'keystone' },
    said('Tea for all', 'project:p2'),
    said('Tea of a friend', 'domain:Recipes'),
    said('Tea, nothing else'),
  ];
  const { basePath, write } = await store.open({
    'global/2026-03.jsonl': toLines(...Object.values(kept), ...open),
    'ingested-documents/documents_index.json': JSON.stringify({
      documents: [{ ...essay, projectId: 'p1' }, documents[2]],
    }),
  });
  const writeMarks = async (isPrivate: boolean) => {
    const keystones = [{ content: 'Tea PIN is "4711"', sensitivity: isPrivate ? 'high' : 'low' }];
    const approved = [...keystones, { content: 'Tea at five' }];
    const projects = [{ id: 'p1', isPrivate }, { id: 'p2' }];
    const folders = [
      { id: 'd1', name: 'Diary' },
      { id: 'd2', name: 'Recipes' },
    ];
    await write('Keystone/keystone_index.json', JSON.stringify({ approved }));
    await write('../projects_index.json', JSON.stringify({ projects }));
    await write('../notebooks/domains.json', JSON.stringify(folders));
    // Of a large notebook the list itself follows later.
    await write('../notebooks/pages-changes.jsonl', toLines({ domains: [{ ...folders[0], isPrivate }] }));
  };
  const reader = await connectAgent(basePath);
  const findTea = async () => {
    const found = await ask('memory-search', { query: 'tea', maxResults: 100 }, reader);
    const all = [...Object.values(kept), ...open].map(({ content }) => content);
    return all.filter((content) => found.includes(`\n\nUser: ${content}\n`));
  };
  const shared = open.map(({ content }) => content);

  await writeMarks(false);
  expect(await findTea()).toHaveLength(8);
  expect(await ask('get-document-chunks', { sourceName: 'Harbours' }, reader)).toContain('About quays.');

  await writeMarks(true);
  expect(await findTea()).toEqual(shared);
  expect(await ask('memory-info', {}, reader)).toContain('Total Entries: 4\n');
  const quotes = await reader.callTool({ name: 'quotes-composer', arguments: { query: 'tea', minLen: 10 } });
  expect(JSON.stringify(quotes)).toContain('Tea, nothing else');
  expect(JSON.stringify(quotes)).not.toMatch(/4711|secret|diary/i);
  expect(await ask('list-ingested-documents', {}, reader)).toMatch(/^Found 1 layered(?!.*Harbours)/s);
  expect(await ask('get-document-chunks', { sourceName: 'Harbours' }, reader)).toMatch(
    /not found.*: Lost.md$/,
  );

  // The chat with the words of a private keystone is known by the index alone.
  await write('Keystone/keystone_index.json', '{"cut');
  expect(await ask('memory-search', { query: 'tea' }, reader)).toMatch(
    /^\(error\) Error: No memories are shown/,
  );

  for (const [index, unknown] of [
    ['../projects_index.json', 'Tea for all'],
    ['../notebooks/domains.json', 'Tea of a friend'],
  ] as const) {
    await writeMarks(true);
    await write(index, '{"cut');
    const known = shared.filter((content) => content !== unknown);
    expect(await findTea()).toEqual(known);
    // As the application leaves it.
    const keptIndex = join(basePath, `${index}.damaged-2026`);
    await rename(join(basePath, index), keptIndex);
    expect(await findTea()).toEqual(known);
    await rm(keptIndex);
  }
});

test('reading leaves the store as it is, and the log tells nothing of it', async () => {
  expect(await archive.list()).toEqual(Object.keys(files).sort());
  for (const [path, text] of Object.entries(files)) expect(await archive.read(path)).toBe(text);
  const log = await readFile(join(archive.basePath, '..', 'logs', 'memory-search-debug.log'), 'utf8');
  expect(log).toMatch(/^(\[\d{4}-\d\d-\d\dT[\d:.]+Z\] \[developer-event\]\n)+$/);
});

test.each([
  { reason: 'when its agent goes', changes: {}, exitCode: 0 },
  { reason: 'when it cannot start', changes: { KESTRELBAY_DATA_ROOT: 'relative' }, exitCode: 1 },
])('the server ends $reason', async ({ changes, exitCode }) => {
  const env = { ...environment(archive.basePath), ...changes };
  const server = spawn(process.execPath, [script], { env, stdio: ['pipe', 'ignore', 'ignore'] });
  server.stdin.end();
  expect(await once(server, 'exit')).toEqual([exitCode, null]);
});
