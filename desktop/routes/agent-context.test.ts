/*
 * Checks over HTTP what an agent is told about the user and the current project, through the
 * session brief, the context search and the tools of the MCP bridge. The tests that make requests
 * share one server and one data folder, and a separate memory manager writes records straight into
 * the user's memories. Nothing is reset between tests, so their order matters: the Kafka rule and
 * the project Tide tables are made in the second test and asked for again through the bridge. A
 * request counts as the user's own unless the x-kestrelbay-actor header names an agent.
 */
import { mkdir, mkdtemp, rename, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { afterAll, expect, onTestFinished, test } from 'vitest';
import type { Keystone } from '#shared/memory/keystones.js';
import { MemoryManager } from '#store/memory-manager.js';
import { openMemoryStore } from '../memory/open-memory-store.js';
import { startTestServer } from '../server/test-server.js';
import { searchMemories } from '../utils/agents/relevant-context/memory-part.js';
import { expandQuery } from '../utils/agents/relevant-context/query-variants.js';
import { updateIndex } from '../utils/knowledge/keystones/keystone-index.js';
import { createProfileRegistry } from '../utils/system/profiles/profile-registry.js';

const api = await startTestServer();
const { get, post } = api;
const usersDir = join(api.host.dataRoot, 'users');
/**
 * The path has to be the folder in which the server keeps the memories of tester, or nothing added
 * here would show in its answers.
 */
const memory = new MemoryManager({
  baseMemoryPath: join(usersDir, 'tester', 'memories'),
  skipMigrations: true,
});

// Has to run first, because the later tests fill the same data folder. The heading and its line
// break are 16 characters, for which the estimate is 4 tokens.
test('a new user has an empty brief', async () => {
  const { brief, meta, sections } = (await get('/session-brief?scope=compact')).body;
  expect(brief).toBe('# Session Brief\n');
  expect(meta).toMatchObject({ dataSources: [], tokenEstimate: 4 });
  expect(sections).toBeUndefined();
});

test('an agent learns of the project in its folder, and nothing private', async () => {
  await createProfileRegistry({ profilesRoot: usersDir }).create({ id: 'claude', name: 'Claude' });
  await post('/partnerships', { action: 'add', partnership: { human: 'tester', agent: 'claude' } });
  const keystone = (content: string, category: string, more: Partial<Keystone> = {}) => ({
    id: content,
    content,
    category,
    ...more,
  });
  // Of the seven approved keystones the brief counts four as active: the illness is left out for
  // its high sensitivity, Rome because it is superseded, and the old rule because its stale_after
  // has passed.
  await updateIndex(join(usersDir, 'tester', 'memories'), (index) => {
    index.approved = [
      keystone('Lives in\n# Oslo', 'identity'),
      keystone('Has an illness', 'identity', { sensitivity: 'high' }),
      keystone('Lived in Rome', 'identity', { status: 'superseded' }),
      keystone('Likes short names', 'preference'),
      keystone('Never deploy Kafka on Fridays', 'rule'),
      keystone('Old rule', 'rule', { stale_after: '2025-01-01' }),
      keystone('Tide tables are in metres', 'preference'),
    ];
    // A pending keystone appears in the brief only as a number, the 1 under Pending Items, and its
    // text is not told.
    index.pending = [keystone('Owes money', 'identity')];
  });
  await updateIndex(join(usersDir, 'claude', 'memories'), (index) => {
    index.approved = [keystone('Asks before it deletes', 'rule')];
  });
  await post('/projects/create', { projectName: 'Tide tables' });
  await post('/projects/create', { projectName: 'Newest' });
  // Only the first memory names the project. The second must stay out of Recent Context, although
  // it is the newer one.
  for (const text of ['We compute the Tide Tables by hand', 'My doctor has called']) {
    await memory.addMemory({ type: 'chat', content: text });
  }
  await post('/collaboration-profile/update', {
    fields: { workingStyle: { autonomyLevel: 'high' }, interactionPatterns: { totalSessions: 3 } },
  });
  await post('/collaboration-profile/observe', { observation: 'Reads diffs first' });

  // No project was set up with this path. It is matched by its last folder, tide-tables, which
  // fits the name Tide tables.
  const { brief, meta } = (await get('/session-brief?projectId=/home/ann/code/tide-tables')).body;
  // The time of the last activity differs in each run and is replaced before the comparison. The
  // line break in the Oslo keystone comes back as a space, so a stored text cannot open a heading
  // of its own. Under Known Gotchas the keystone that names the project stands first, though it is
  // the last in the index.
  expect(brief.replace(/Last activity: .*/, 'Last activity: today')).toBe(`# Session Brief

## Identity
- Lives in # Oslo
- 4 total keystones active

## Partnership
3 sessions together. autonomy: high.

## Relationship Context
- Reads diffs first

## Partner Observations (from claude)
- Asks before it deletes

## Active Project
**Tide tables**: Project: Tide tables
Last activity: today

## Recent Context
- We compute the Tide Tables by hand

## Known Gotchas
- [preference] Tide tables are in metres
- [rule] Never deploy Kafka on Fridays
- [preference] Likes short names

## Pending Items
- Awaiting the user's review: 1 *(keystones)*
`);
  // The comparison also fixes the order of the sources, which is not the order of the parts in the
  // brief.
  expect(meta.dataSources).toEqual([
    'keystones',
    'partner-keystones',
    'project',
    'memory-search',
    'collaboration-profile',
  ]);
  // Without a projectId the brief takes Newest, the project made last, as the active one. No
  // memory speaks of it, so its recent context is empty instead of being filled with that of Tide
  // tables.
  const { sections } = (await get('/session-brief?scope=full')).body;
  expect(sections).toMatchObject({ activeProject: { name: 'Newest' }, recentContext: [] });
  // An unknown project must leave the section out and not fall back to Newest, or an agent would
  // take another project for the one it works on.
  expect((await get('/session-brief?projectId=unknown')).body.brief).not.toContain('## Active Project');
});

test('an assistant learns what the one before it has decided and left to do', async () => {
  const { id } = (await post('/projects/create', { projectName: 'Lock gate' })).body;
  const decide = (choice: string, projectId: string) =>
    post('/decisions/log', { topic: `Sluice of ${projectId}`, choice, rationale: 'Cheap', projectId });
  // The topic is made from the projectId, so the first two decisions share one topic and Steel
  // takes the place of Oak in the brief. Brick belongs to weir, for which no project exists, and
  // is told only to those who ask for a folder of that name.
  await decide('Oak', 'lock-gate');
  await decide('Steel', 'lock-gate');
  await decide('Brick', 'weir');
  await post('/scratchpad/write', { key: 'next', content: '# Next\n- Oil the hinge', projectId: id });
  // The speaker tag gives the line its User: prefix in the brief, and the project tag ties the
  // memory to the project by id, since the text itself does not name it.
  await memory.addMemory({ type: 'chat', content: 'Is it tight?', tags: ['speaker:user', `project:${id}`] });
  const { brief } = (await get('/session-brief?projectId=/home/ann/lock-gate')).body;
  expect(brief).toContain(
    '## Recent Context\n- Decided on Sluice of lock-gate: Steel\n- User: Is it tight?\n',
  );
  // The note begins with a heading and has two lines. In the brief both are joined into one, so
  // that it stays a single list item.
  expect(brief).toContain('- next: # Next - Oil the hinge *(scratchpad)*');
  expect((await get('/session-brief?projectId=/home/ann/weir')).body.brief).toContain(': Brick');

  // What an assistant has asked on the canvas is not told as the user's.
  const tags = [`project:${id}`, 'actor:external-mcp'];
  await memory.addMemory({ type: 'conversation', content: 'User: Is oak dear?\n\nAssistant: Yes', tags });
  const told = (await get('/session-brief?projectId=lock-gate')).body.brief;
  expect(told).toContain('- An AI asked: Is oak dear? Assistant: Yes');

  // A project whose folder is gone hides no other notes.
  await post('/scratchpad/write', { key: 'shopping', content: 'Buy oil' });
  await rm(join(usersDir, 'tester', 'projects', 'lock-gate'), { recursive: true });
  expect((await get('/session-brief?projectId=lock-gate')).body.brief).toContain('- shopping: Buy oil');
});

test('after an import, the brief tells what the sessions were about, and each observation once', async () => {
  // Gives the three records of one imported session: a summary with header lines and the opening
  // question, the same question as a message of the user, and an answer of the assistant. The
  // question therefore lies in the store twice.
  const session = (id: string, opening: string) => {
    const tags = ['source:claude-code', `session:${id}`, 'project:-code-ferry'];
    return [
      {
        type: 'conversation_summary',
        content: `Session: ${id}\nProject: /home/ann/code/ferry\nMessages: 2 (1 user, 1 assistant)\n\nOpening: ${opening}`,
        tags,
        data: { sessionId: id },
      },
      { type: 'claude_code_conversation', content: opening, tags: ['speaker:user', ...tags] },
      {
        type: 'claude_code_conversation',
        content: 'I read src/ferry.ts',
        tags: ['speaker:assistant', ...tags],
      },
    ];
  };
  for (const record of [
    ...session('s1', 'Why is the ferry late?'),
    ...session('s2', 'Print the timetable'),
  ]) {
    await memory.addMemory(record);
  }
  const observe = (observation: string) => post('/collaboration-profile/observe', { observation });
  // The first two notes differ in one word, the for any, and are told as one line in the later
  // wording. The third says much the same in other words and keeps its own line.
  for (const note of ['Wants tests before the code', 'Wants tests before any code', 'Tests come first']) {
    await observe(note);
  }
  // Five equal observations must come out as one line and must not push the others out of the
  // section.
  for (let time = 0; time < 5; time++) await observe('Asks for short answers');

  const { brief } = (await get('/session-brief?projectId=/home/ann/code/ferry')).body;
  expect(brief.split('\n')).toEqual(
    expect.arrayContaining(['- Why is the ferry late?', '- Print the timetable']),
  );
  // Neither the header lines of the summary nor the assistant's own message may reach the brief.
  expect(brief).not.toMatch(/Session: |src\/ferry/);
  // Takes the section from its heading to the first blank line; the s flag lets the dot cross line
  // breaks. Its first line was observed in the second test.
  expect(/## Relationship Context\n(.*?)\n\n/s.exec(brief)![1]!.split('\n')).toEqual([
    '- Reads diffs first',
    '- Wants tests before any code',
    '- Tests come first',
    '- Asks for short answers',
  ]);
  // Without a projectId the sessions are told too, although ferry was never made a project here.
  expect((await get('/session-brief')).body.brief).toContain('- Print the timetable');

  // The summary and the message carry the same opening, yet one memory comes back, with the bare
  // question as its content.
  const { memories } = (await get('/context-relevant?query=timetable')).body;
  expect(memories).toEqual([expect.objectContaining({ content: 'Print the timetable' })]);
});

test('sessions in a worktree are the repository’s, also once it is removed', async () => {
  const code = await mkdtemp(join(tmpdir(), 'code-'));
  onTestFinished(() => rm(code, { recursive: true }));
  const [repository, worktree] = [join(code, 'skiff'), join(code, 'hotfix')];
  for (const folder of [join(repository, '.git'), worktree]) await mkdir(folder, { recursive: true });
  // In a git worktree .git is a file, not a folder, and its gitdir line leads into the main
  // repository. Written by hand, it needs no run of git.
  await writeFile(join(worktree, '.git'), `gitdir: ${join(repository, '.git', 'worktrees', 'hotfix')}\n`);
  // The summary names only the path of the worktree. That it belongs to skiff follows from nothing
  // but the link in the .git file.
  await memory.addMemory({
    type: 'conversation_summary',
    content: `Session: s5\nProject: ${worktree}\n\nOpening: Why does it leak?`,
    tags: ['session:s5'],
    data: { sessionId: 's5' },
  });
  const readBrief = async () =>
    (await get(`/session-brief?projectId=${encodeURIComponent(repository)}`)).body.brief;
  // The first read can follow the link on disk. The second comes after the folder is gone, so its
  // answer cannot rest on reading that file again.
  expect(await readBrief()).toContain('Why does it leak?');
  await rm(worktree, { recursive: true });
  expect(await readBrief()).toContain('Why does it leak?');
});

test('a brief on a short name tells nothing of other projects', async () => {
  const { id } = (await post('/projects/create', { projectName: 'Orion' })).body;
  const session = { type: 'conversation_summary', data: { sessionId: 's3' } };
  const place = 'Project: /home/ann/code/orion-api\nMessages: 2';
  // Each record but the last holds the letters api in a misleading place: inside rapid, as a part
  // of orion-api, in a memory tagged for Orion, in a path that ends in orion-api, and in a folder
  // api under another parent. Only the last one, which uses the name as a word of its own, may be
  // told for /home/ann/code/api, and upper case does not hinder it.
  const records = [
    { type: 'chat', content: 'A rapid start' },
    { type: 'chat', content: 'The orion-api is slow' },
    { type: 'chat', content: 'Our api has no name', tags: [`project:${id}`] },
    {
      ...session,
      content: `${place}\n\nOpening: Is the api up?`,
      tags: ['session:s3', 'project:-code-orion-api'],
    },
    {
      ...session,
      content: 'Project: /home/ann/clients/api\nMessages: 2\n\nOpening: Is the api down?',
      tags: ['session:s4', 'project:-clients-api'],
    },
    { type: 'chat', content: 'The API answers in JSON' },
  ];
  for (const record of records) await memory.addMemory(record);
  const { sections } = (await get('/session-brief?scope=full&projectId=/home/ann/code/api')).body;
  const told = sections.recentContext.map(({ summary }: { summary: string }) => summary);
  expect(told).toEqual(['The API answers in JSON']);
});

test('an agent asks in plain words why something is as it is', async () => {
  const bridge = new Client({ name: 'assistant', version: '1.0.0' });
  // Runs the bridge as a child process that talks over its standard input and output, as an
  // outside assistant would. The environment variable points it to the data folder of the test
  // server, so both work on the same records.
  await bridge.connect(
    new StdioClientTransport({
      command: process.execPath,
      args: [join(import.meta.dirname, '..', 'mcp-bridge', 'index.js')],
      env: { KESTRELBAY_DATA_ROOT: api.host.dataRoot },
    }),
  );
  afterAll(() => bridge.close());
  // Adds the prefix that the tool names carry and returns the text of the first content part. Some
  // tools answer with JSON in that text, which the callers parse.
  const call = async (name: string, args: Record<string, unknown>) => {
    const { content } = await bridge.callTool({ name: `kestrelbay_${name}`, arguments: args });
    return (content as [{ text: string }])[0].text;
  };

  const decision = { topic: 'Broker', choice: 'Kafka', rationale: 'We can replay events' };
  const { pageId } = JSON.parse(await call('log_decision', { ...decision, projectId: 'tide-tables' }));
  // Logged for the partner claude, with whom tester has shared a partnership since the second
  // test. That is why it appears below beside the user's own decision.
  await post('/decisions/log', { ...decision, choice: 'Kafka 4', profileId: 'claude' });
  const page = { profileId: 'tester', domain: 'Knowledge Base', title: 'Kafka', content: '<p>A log</p>' };
  await post('/notebook/pages', page);
  // The canoe page has the same content as the Kafka page but never names Kafka, so it must be
  // missing from relatedPages.
  await post('/notebook/pages', { ...page, domain: 'Boats', title: 'Canoe' });
  await post('/journal/append', { title: 'Day one', body: 'Kafka was hard', profileId: 'claude' });

  const question = { query: 'why did we choose Kafka' };
  expect((await call('relevant_context', question)).split('\n')).toEqual(
    expect.arrayContaining([
      expect.stringMatching(
        /^- \[decision, [\d-]+, Tide tables\] Broker: Kafka\. Why: We can replay events \(/,
      ),
      '- [rule] Never deploy Kafka on Fridays',
    ]),
  );
  // The choice has 20 times 15 characters and 12 more, 312 in all, which is enough to be cut. Its
  // last words would be lost unnoticed, so the answer has to say that it was cut and which page
  // holds the whole.
  const long = {
    topic: 'Audit log',
    choice: `${'Keep it whole. '.repeat(20)}Never names.`,
    rationale: 'Law',
  };
  const audit = JSON.parse(await call('log_decision', { ...long, projectId: 'audits' })).pageId;
  const mark = `… (cut, read pageId`;
  expect(await call('relevant_context', { query: 'audit log' })).toContain(
    `${mark}). Why: Law (pageId ${audit})`,
  );
  // Here the id stands in the mark itself, whereas the line of relevant_context gives it once at
  // its end.
  expect(await call('session_brief', { project: 'audits' })).toContain(`${mark} ${audit})`);

  const found = (await get(`/context-relevant?${new URLSearchParams(question)}`)).body;
  expect(found.decisions).toMatchObject([
    { ...decision, pageId, source: 'mcp-agent', authoredBy: 'tester' },
    { choice: 'Kafka 4', source: 'user', authoredBy: 'claude' },
  ]);
  expect(found.gotchas).toEqual([{ content: 'Never deploy Kafka on Fridays', category: 'rule' }]);
  expect(found.relatedPages).toMatchObject([
    { title: 'Kafka', domain: 'Knowledge Base', preview: 'A log' },
    { title: 'Day one', domain: 'Journal' },
  ]);
  expect(found.distilledTopics).toMatchObject([{ title: 'Kafka' }]);
  // The 6 are two decisions, one gotcha, two related pages and one distilled topic. A new part of
  // the answer has to be added to this sum.
  expect(found.meta.resultCount).toBe(found.memories.length + 6);

  const diary = { ...page, domain: 'Diary', title: 'Sleepless', content: 'Dreamt of walruses' };
  const { body: entry } = await post('/notebook/pages', diary);
  // Asks without an actor header, and still the page vanishes once its folder is private: this
  // search leaves private folders out even then.
  const tellOfWalruses = async () => (await get('/context-relevant?query=walruses')).body.relatedPages;
  expect(await tellOfWalruses()).toMatchObject([{ title: 'Sleepless' }]);
  const { body: folders } = await get('/notebook/domains?profileId=tester');
  const { id } = folders.find(({ name }: { name: string }) => name === 'Diary');
  const privacy = `/notebook/domains/${id}/privacy`;
  expect((await api.put(privacy, { profileId: 'tester', isPrivate: true })).status).toBe(200);
  expect(await tellOfWalruses()).toEqual([]);
  const asAgent = async (path: string, method = 'GET') =>
    (await api.request(path, { method, headers: { 'x-kestrelbay-actor': 'external-ai' } })).status;
  // An agent may not change the privacy of a folder, and it gets 404 for a page inside, as if
  // there were none, while the user still reads it.
  expect(await asAgent(privacy, 'PUT')).toBe(403);
  const pagePath = `/notebook/pages/${entry.id}?profileId=tester`;
  expect(await asAgent(pagePath)).toBe(404);
  expect((await get(pagePath)).status).toBe(200);

  // Its copy among the memories is as private as the keystone itself.
  await memory.addMemory({ type: 'keystone', content: 'Has an illness', tags: ['category:identity'] });
  expect((await get('/context-relevant?query=illness')).body).toMatchObject({ memories: [], gotchas: [] });
  // The encoded blank counts as no query at all.
  expect((await get('/context-relevant?query=%20')).body).toEqual({ error: 'Missing query parameter' });
});

test('what was asked twice and answered otherwise is told with both answers', async () => {
  for (const answer of ['The mudflat, by foot', 'The causeway, by bus']) {
    // Question and ending are the same in both records. Whatever drops near copies has to notice
    // the differing middle, or one of the two answers would be lost.
    const content = `User: Which way leads to Neuwerk?\n\nAssistant: ${answer}, while the tide is out.`;
    await memory.addMemory({ type: 'conversation', content, tags: ['speaker:assistant'] });
  }
  const { memories } = (await get('/context-relevant?query=neuwerk')).body;
  const told = memories.map(({ content }: { content: string }) => content).join();
  expect(told).toContain('by foot');
  expect(told).toContain('by bus');
});

test('of a decision that was replaced, agents hear what stands now, also once the repository is moved', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'moved-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const [before, now] = [join(folder, 'shop'), join(folder, 'store')] as const;
  // The .git folder marks the place as a repository, which is to be recognised again under its new
  // path.
  await mkdir(join(before, '.git'), { recursive: true });
  const decision = { topic: 'Coupon check', choice: 'A regular expression', rationale: 'Quickly written' };
  await post('/decisions/log', { ...decision, projectId: before });
  await rename(before, now);
  const later = { ...decision, choice: 'A length limit', rationale: 'Safari froze', projectId: now };
  const { body: logged } = await post('/decisions/log', later);
  // Logging the same decision again gives back the page of the first time and makes no second one.
  expect((await post('/decisions/log', later)).body.pageId).toBe(logged.pageId);

  // These words occur only in the rationale of the replaced decision. The search therefore meets
  // the old record and has to answer with the one that stands now.
  const { decisions } = (await get('/context-relevant?query=quickly%20written')).body;
  expect(decisions).toMatchObject([{ choice: 'A length limit' }]);
  const search = '/memory-search?q=quickly%20written&profileId=tester';
  // The user still finds the old decision, since it is replaced and not deleted. The same request
  // with an agent's header gets the new one in its place.
  const asUser = (await get(search)).body.map(({ content }: { content: string }) => content).join();
  expect(asUser).toContain('A regular expression');
  const asAgent = await api.request(search, { headers: { 'x-kestrelbay-actor': 'llm-agent' } });
  const told = await asAgent.text();
  expect(told).toContain('A length limit');
  expect(told).not.toContain('A regular expression');
});

test('of a project that is kept from them, agents hear nothing', async () => {
  const { id } = (await post('/projects/create', { projectName: 'Surprise party' })).body;
  // The secret is put in three places, each tied to the project in its own way: a memory by tag, a
  // keystone by projectId and an observation by its folder.
  await memory.addMemory({ type: 'chat', content: 'The cake hides in the cellar', tags: [`project:${id}`] });
  await updateIndex(join(usersDir, 'tester', 'memories'), (index) => {
    index.approved?.push({ id: 'c', content: 'The cake is for Ann', category: 'rule', projectId: id });
  });
  const observation = 'Asks three times whether the cake hides well';
  await post('/collaboration-profile/observe', { observation, folder: '/code/surprise-party' });
  const workingProfile = (await get('/notebook/pages?profileId=tester&domain=Collaboration')).body[0].id;
  const actor = { 'x-kestrelbay-actor': 'external-ai' };
  const PATHS = [
    '/collaboration-profile',
    `/notebook/pages/${workingProfile}?profileId=tester`,
    '/session-brief',
    '/session-brief?projectId=surprise-party',
    '/memory-md/preview',
    '/context-relevant?query=cake',
    '/wfp/search?q=cake',
    '/projects/list',
  ];
  // Returns the paths whose answer gives something away. The pattern covers the three texts and
  // the name of the project, which is all that the project list can tell.
  const whoTells = async () => {
    const answers = PATHS.map(async (path) => (await api.request(path, { headers: actor })).text());
    const texts = await Promise.all(answers);
    return PATHS.filter((_, index) => /cake (hides|is)|Surprise/.test(texts[index]!));
  };
  // Every path has to tell the secret while the project is open. Otherwise the empty list further
  // down would prove nothing, as a path might be silent for another reason.
  expect(await whoTells()).toEqual(PATHS);

  const change = (headers: object = {}) =>
    api.request(`/projects/${id}`, {
      method: 'PATCH',
      headers: { 'content-type': 'application/json', ...headers },
      body: JSON.stringify({ isPrivate: true }),
    });
  // An agent cannot change the setting itself; the same request without the header succeeds.
  expect((await change(actor)).status).toBe(403);
  expect((await change()).status).toBe(200);
  expect(await whoTells()).toEqual([]);
  const { profile } = (await get('/collaboration-profile')).body;
  expect(profile.observations.map(({ note }: { note: string }) => note)).toContain(observation);
});

test('memories that cannot be opened cost only their own part of the answer', async () => {
  const debugLog = () => {};
  const getActiveProjects = async () => [];
  // With an undefined module there is nothing to open the store with. The search must then answer
  // with empty lists and not throw, so that the other parts of an answer can still be given.
  const memoryManager = openMemoryStore({
    module: undefined,
    baseMemoryPath: '',
    getActiveProjects,
    debugLog,
  });
  const asked = { memoryManager, debugLog, query: 'tide', max: 5, outdated: [] };
  expect(await searchMemories(asked)).toMatchObject({ memories: [], decisions: [], gotchas: [] });
});

// The query as typed comes first. Five words also give the first three and the last three, which
// overlap in the. Three words would only repeat the query, so they add nothing, and neither do the
// short words a and b. In the German question the two-letter Wo and the question mark are dropped.
test.each([
  ['a b tide', ['a b tide']],
  ['the tide tables', ['the tide tables']],
  ['Wo liegt der Schlüssel?', ['Wo liegt der Schlüssel?', 'liegt der Schlüssel']],
  ['why, did the tide turn?', ['why, did the tide turn?', 'why did the', 'the tide turn']],
])('%s is searched as %j', (query, variants) => {
  expect(expandQuery(query)).toEqual(variants);
});
