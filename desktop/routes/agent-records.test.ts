/*
 * Checks over HTTP the records that agents and the user keep, namely decisions, journal entries,
 * scratchpad notes and the working profile, and who may read or change them. Requests through get
 * and post count as the user's own, while postAsAgent and askAsAgent send the actor header and so
 * meet the limits set for agents. One server and one data folder serve all tests and nothing is
 * reset in between. Topics, project names and note keys are therefore kept apart, and some counts
 * rest on what earlier tests have left behind.
 */
import { mkdir, mkdtemp, readFile, rename, rm, symlink, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { marked } from 'marked';
import { expect, onTestFinished, test } from 'vitest';
import type { DecisionSummary, ScratchList, ScratchNote } from '#shared/agents/agent-records.js';
import { PROFILE_HEADER } from '#shared/application/profile-header.js';
import { startTestServer } from '../server/test-server.js';
import { createProfileRegistry } from '../utils/system/profiles/profile-registry.js';

const api = await startTestServer();
const { get, post, profileDir } = api;
// A second profile beside the open one, tester. It has no partnership at first, so tests can show
// what agents may not reach and what a partnership opens.
await createProfileRegistry({ profilesRoot: join(api.host.dataRoot, 'users') }).create({
  id: 'ben',
  name: 'Ben',
});

/**
 * Gives status and body like post, but names an agent as the sender, so two otherwise equal calls
 * show what depends on who asks.
 */
async function postAsAgent(path: string, content: object) {
  const headers = { 'content-type': 'application/json', 'x-kestrelbay-actor': 'llm-agent' };
  const response = await api.request(path, { method: 'POST', headers, body: JSON.stringify(content) });
  return { status: response.status, body: await response.json() };
}

async function findPages(domain: string, profileId = 'tester') {
  return (await get(`/notebook/pages?profileId=${profileId}&domain=${domain}`)).body;
}

/**
 * Gives the content as it is stored, which is Markdown or HTML depending on who has saved the page
 * last.
 */
async function readPage(id: string): Promise<string> {
  return (await get(`/notebook/pages/${id}?profileId=tester`)).body.content;
}

/**
 * Saves a page through the notebook route, in place of an editor, and so past the routes that know
 * the format of a decision or a profile.
 */
const writePage = (id: string, content: string) =>
  api.put(`/notebook/pages/${id}`, { profileId: 'tester', content });

// A blank title counts as missing, but empty content does not: the rows that send it are refused
// for their key or project, and only null is Missing content. The key con is refused because
// Windows reserves that name for a device.
test.each([
  ['/decisions/log', {}, 400, 'Missing topic'],
  ['/decisions/log', { topic: 'a', rationale: 'b' }, 400, 'Missing choice'],
  ['/journal/append', { title: ' ' }, 400, 'title is required'],
  ['/collaboration-profile/update', { fields: 'all' }, 400, 'Missing fields object'],
  ['/collaboration-profile/observe', {}, 400, 'Missing observation'],
  ['/scratchpad/write', { key: 'a.b', content: '' }, 400, expect.stringMatching(/^Invalid key/)],
  ['/scratchpad/write', { key: 'a', content: null }, 400, 'Missing content'],
  ['/scratchpad/write', { key: 'con', content: '' }, 400, expect.stringContaining('Windows')],
  ['/scratchpad/write', { key: 'a', content: '', projectId: '../b' }, 500, expect.stringContaining('safe')],
  ['/scratchpad/promote', { key: 'a', profileId: 'ben' }, 400, 'Missing domain'],
  ['/decisions/log', { topic: 'a', choice: 'b', rationale: 'c', profileId: 'gone' }, 500, expect.any(String)],
])('%s refuses %j', async (path, body, status, error) => {
  // Compares the whole body, so a refusal may carry nothing but its error.
  expect(await post(path, body)).toEqual({ status, body: { error } });
});

test('a decision is found by the words of a question, also after an editor has saved its page', async () => {
  const kafka = {
    topic: 'Message broker',
    choice: 'Kafka',
    rationale: 'Replays',
    source: 'user\nsource: me',
  };
  const first = (await post('/decisions/log', kafka)).body;
  // The agent claims to be the user. The page must name mcp-agent all the same, because the source
  // follows the actor header and not the text that was sent.
  const log = (choice: string) => postAsAgent('/decisions/log', { ...kafka, choice, source: 'user' });
  const second = (await log('NATS')).body;
  // The same choice logged again gives the same answer as before, with the same page, so a
  // repeated call does no harm.
  expect((await log('NATS')).body).toEqual(second);
  expect(await readPage(second.pageId)).toContain('source: mcp-agent\n---\n');
  expect(await readPage(second.pageId)).toContain('by an AI agent (logged via MCP bridge). The choice');
  // The source sent above holds a line break and a second source field. The break becomes a space,
  // so the page keeps exactly one such line and no field can be slipped in.
  expect((await readPage(first.pageId)).match(/^source: .*$/gm)).toEqual(['source: user source: me']);
  await post('/decisions/log', { topic: 'Tests', choice: 'Vitest', rationale: 'Fast' });

  // The newer decision comes first. The answer of the log call is reused here, and since toEqual
  // ignores undefined values, success: undefined takes that one field out of the comparison.
  const expected = [
    {
      ...second,
      success: undefined,
      choice: 'NATS',
      rationale: 'Replays',
      project: null,
      source: 'mcp-agent',
    },
    {
      ...first,
      success: undefined,
      choice: 'Kafka',
      rationale: 'Replays',
      project: null,
      source: expect.stringMatching(/^user/),
    },
  ];
  const search = async () =>
    (await get('/decisions/search?q=why did we choose that message broker')).body.decisions;
  expect(await search()).toEqual(expected);
  // Saves both pages again in the two shapes an editor may leave: the first as rendered HTML, the
  // second as its raw text inside one paragraph. The search has to read the same fields from
  // either.
  for (const { pageId } of expected) {
    const html = await marked.parse(await readPage(pageId));
    await writePage(pageId, pageId === first.pageId ? html : `<p>${await readPage(pageId)}</p>`);
  }
  expect(await search()).toEqual(expected);
  expect((await get('/decisions/list?limit=1')).body).toMatchObject({
    count: 1,
    decisions: [{ topic: 'Tests' }],
  });

  // Nine characters 50 times, less the last blank, make 449. A list cuts them to 300 unless
  // whole=true is given.
  const rationale = 'Because. '.repeat(50).trim();
  await post('/decisions/log', { topic: 'Long', choice: 'Yes', rationale });
  const readLatest = async (query = '') =>
    (await get(`/decisions/list?limit=1${query}`)).body.decisions[0].rationale;
  expect([await readLatest(), await readLatest('&whole=true')]).toEqual([rationale.slice(0, 300), rationale]);

  // Every page names its source, such as "user".
  await post('/decisions/log', { topic: 'Use tabs', choice: 'No', rationale: 'Width' });
  expect((await get('/decisions/search?q=use')).body.decisions[0].topic).toBe('Use tabs');
});

test('a decision is read to its end, whatever headings and fields its texts have', async () => {
  // The texts contain the very things that give a page its structure: headings named like its own
  // sections and a line that looks like its projectId field. Read naively, the choice would end at
  // its first heading.
  const texts = {
    choice: 'Vitest\n\n## Rationale\nSee below.\nprojectId: none',
    rationale:
      'Speed.\n\n# Decision\n\n## Context\n20 minutes\n\n```md\n## Context\n# install\n```\n\n## Consequences\nMocks',
    context: 'CI',
  };
  const { pageId } = (await post('/decisions/log', { topic: 'Test speed', ...texts })).body;
  const [{ choice, rationale, project }] = (await get('/decisions/search?q=test speed&whole=true')).body
    .decisions;
  // Headings are moved down until the highest in a text has level three, and the others keep their
  // distance: in the rationale one # becomes three and two become four. Lines inside the code
  // block stay as they are, and the line projectId: none does not become the project.
  expect({ choice, rationale, project }).toEqual({
    choice: 'Vitest\n\n### Rationale\nSee below.\nprojectId: none',
    rationale:
      'Speed.\n\n### Decision\n\n#### Context\n20 minutes\n\n```md\n## Context\n# install\n```\n\n#### Consequences\nMocks',
    project: null,
  });
  // A correction goes through the same shift of headings, so the page's own Context section with
  // CI stays the only one at its level.
  await api.put(`/decisions/${pageId}`, { rationale: 'Less\n## Context\nmore' });
  expect(await readPage(pageId)).toMatch(/\n## Rationale\nLess\n### Context\nmore\n\n## Context\nCI$/);
});

test('a decision is corrected without the rest of its page', async () => {
  // Measured is no section of a decision page, so this heading may keep its level and still has to
  // be read as part of the rationale.
  const rationale = 'Cheap\n\n## Measured\n\n40 a month';
  const given = { topic: 'Mooring', choice: 'Buoy', rationale, context: 'Winter' };
  const { pageId } = (await post('/decisions/log', given)).body;
  const change = (texts: object) => api.put(`/decisions/${pageId}`, texts);
  // No field, a blank one and one that is no text all leave nothing to change and are refused, so
  // none of them can empty a section.
  for (const nothing of [{}, { choice: ' ' }, { rationale: { text: 'Free' } }]) {
    expect(await change(nothing)).toMatchObject({ status: 400 });
  }
  expect(await change({ choice: 'Jetty\n\nFrom May on' })).toMatchObject({ status: 200 });
  expect((await get('/decisions/search?q=mooring')).body.decisions[0]).toMatchObject({
    choice: 'Jetty\n\nFrom May on',
    rationale,
  });
  // The old rationale must go together with its subheading, or Measured would stand there twice,
  // and Context after it must survive.
  await change({ rationale: 'Free\n\n## Measured\n\nNothing' });
  expect(await readPage(pageId)).toMatch(
    /From May on\n\n## Rationale\nFree\n\n## Measured\n\nNothing\n\n## Context\nWinter$/,
  );
  // The page no longer has the form of a decision. The correction is refused with a conflict and
  // the user's text stays as written, instead of being overwritten with a rebuilt page.
  await writePage(pageId, '<p>Mine</p>');
  expect(await change({ choice: 'Quay' })).toMatchObject({ status: 409 });
  expect(await readPage(pageId)).toBe('<p>Mine</p>');
});

test('agents keep notes for code that is no project here, and the user sees them all', async () => {
  const note = { key: 'next', content: 'Mount it' };
  // A null in ifUpdatedAt means that the note must not exist yet. The 409 for Gull cam therefore
  // shows that both spellings lead to the same notes.
  const write = (folder: string) => postAsAgent('/scratchpad/write', { ...note, folder, ifUpdatedAt: null });
  expect((await write('gull-cam')).status).toBe(200);
  expect((await write('Gull cam')).status).toBe(409);
  expect((await write('crane')).status).toBe(200);
  expect((await get('/scratchpad/read?key=next&folder=gull-cam')).body.content).toBe('Mount it');
  // Notes for a folder are not part of the general scratchpad. Only the list with everywhere=true
  // shows them.
  expect((await get('/scratchpad/list')).body.count).toBe(0);
  const listProjects = async () => {
    const { entries } = (await get('/scratchpad/list?everywhere=true')).body;
    return entries.map(({ project }: { project: { name: string } }) => project.name).sort();
  };
  expect(await listProjects()).toEqual(['crane', 'gullcam']);

  // They go with the project that the user makes of it.
  await post('/projects/create', { projectName: 'Gull cam' });
  expect((await get('/scratchpad/read?key=next&folder=gull-cam')).body.content).toBe('Mount it');
  // The same note now goes by the project's name and no longer by the folder's. The capital sorts
  // before small letters.
  expect(await listProjects()).toEqual(['Gull cam', 'crane']);
  // Of a private one, agents know nothing, and keep theirs.
  const { id } = (await post('/projects/create', { projectName: 'Crane' })).body;
  await api.patch(`/projects/${id}`, { isPrivate: true });
  // The private project Crane must not take over the note that an agent wrote for a folder of that
  // name: the list still shows the folder's own entry.
  expect(await listProjects()).toEqual(['Gull cam', 'crane']);
  expect((await get('/scratchpad/read?key=next&folder=crane')).body.content).toBe('Mount it');
  expect((await askAsAgent('/scratchpad/read?key=next&folder=crane')).status).toBe(200);
});

test('agents name a project as they know it', async () => {
  // Name, id and folder form all have to lead to the same project, and the page of the decision
  // stores the id, whichever form was sent.
  const { id: projectId } = (await post('/projects/create', { projectName: 'Alpine trip' })).body;
  await post('/scratchpad/write', { key: 'plan', content: 'By train', projectId: 'Alpine trip' });
  expect((await get(`/scratchpad/read?key=plan&projectId=${projectId}`)).body.content).toBe('By train');
  const decision = { topic: 'Way', choice: 'Train', rationale: 'Calm', projectId: 'alpine-trip' };
  const { pageId } = (await post('/decisions/log', decision)).body;
  expect(await readPage(pageId)).toContain(`projectId: ${projectId}\n`);
});

test('repositories whose folders are called alike share nothing, however their paths are written', async () => {
  const code = await mkdtemp(join(tmpdir(), 'code-'));
  onTestFinished(() => rm(code, { recursive: true }));
  const [acme, globex] = [join(code, 'acme', 'backend'), join(code, 'globex', 'backend')];
  const worktree = join(code, 'worktrees', 'invoices');
  for (const folder of [join(acme, '.git'), join(globex, '.git'), worktree]) {
    await mkdir(folder, { recursive: true });
  }
  // Makes invoices a worktree of acme, as git links one: through a file that points into the main
  // repository.
  await writeFile(join(worktree, '.git'), `gitdir: ${join(acme, '.git', 'worktrees', 'invoices')}\n`);
  // The type matters on Windows alone, where a junction needs no special rights; other systems
  // ignore it.
  await symlink(acme, join(code, 'link'), 'junction');
  // Lays down a note in a folder named by backend alone, without any path, which is how notes were
  // kept before repositories were told apart.
  const earlier = join(profileDir, 'memories', '.scratchpad', 'backend');
  await mkdir(earlier, { recursive: true });
  await writeFile(join(earlier, 'old.md'), 'From before');

  // With the default null a write succeeds only where the key is still free. A 409 below thus
  // means that the folder is recognised as one that already has the note.
  const write = (folder: string, key: string, content: string, ifUpdatedAt: string | null = null) =>
    postAsAgent('/scratchpad/write', { key, content, folder, ifUpdatedAt });
  const readNote = async (folder: string, key: string) =>
    (await (
      await askAsAgent(`/scratchpad/read?${new URLSearchParams({ key, folder })}`)
    ).json()) as ScratchNote;
  const readBrief = async (projectId: string) =>
    (await (await askAsAgent(`/session-brief?${new URLSearchParams({ projectId })}`)).json()).brief;
  const decide = (projectId: string, choice: string) =>
    postAsAgent('/decisions/log', { topic: 'Database', choice, rationale: 'Contract', projectId });

  expect((await write(acme, 'next', 'Fix invoice 4711')).status).toBe(200);
  await decide(acme, 'Postgres');
  // While there is no other, a name is enough.
  expect((await readNote('backend', 'next')).content).toBe('Fix invoice 4711');
  // The worktree, a link to the folder and a path with a slash at its end are three ways to write
  // acme. None may start a scratchpad of its own, and each brief tells what was stored under the
  // plain path.
  for (const folder of [worktree, join(code, 'link'), `${acme}/`]) {
    expect((await write(folder, 'next', 'Lost')).status).toBe(409);
    expect(await readBrief(folder)).toMatch(/Database: Postgres.*next: Fix invoice 4711/s);
  }
  expect(await readBrief(globex)).not.toMatch(/Postgres|4711/);
  // The same key is free for globex although acme has it, and the checks around this line look
  // both ways: neither brief tells anything of the other repository.
  expect((await write(globex, 'next', 'Upgrade Node')).status).toBe(200);
  await decide(globex, 'MySQL');
  expect(await readBrief(acme)).not.toMatch(/MySQL|Upgrade/);

  // What earlier versions have kept for all of that name is found by each, and lost by none.
  const { updatedAt } = await readNote(globex, 'old');
  expect((await write(globex, 'old', 'Globex alone', updatedAt)).status).toBe(200);
  expect((await readNote(acme, 'old')).content).toBe('From before');

  const { entries } = (await get('/scratchpad/list?everywhere=true')).body as ScratchList;
  const listed = entries.filter(({ key }) => key === 'next' || key === 'old');
  // Reads each listed note again by the id in its list entry, so the ids have to work as a folder
  // too. Two parts of the path are compared, since the temporary folder above them differs in each
  // run.
  const told = listed.map(async ({ key, project }) => [
    project?.name.split('/').slice(-2).join('/'),
    (await readNote(project?.id ?? '', key)).content,
  ]);
  expect(await Promise.all(told)).toEqual(
    expect.arrayContaining([
      ['acme/backend', 'Fix invoice 4711'],
      ['globex/backend', 'Upgrade Node'],
      ['globex/backend', 'Globex alone'],
      ['backend', 'From before'],
    ]),
  );
});

test('a repository is known in each of its folders and after a move, and is taken for no other', async () => {
  const code = await mkdtemp(join(tmpdir(), 'code-'));
  onTestFinished(() => rm(code, { recursive: true }));
  const [barge, moved] = [join(code, 'acme', 'barge'), join(code, 'work', 'old-barge')];
  await mkdir(join(barge, '.git'), { recursive: true });
  await mkdir(join(barge, 'src'));
  await mkdir(join(code, 'work'));
  const readBrief = async (projectId: string) =>
    (await (await askAsAgent(`/session-brief?${new URLSearchParams({ projectId })}`)).json()).brief;
  const decide = (topic: string, projectId: string) =>
    postAsAgent('/decisions/log', { topic, choice: 'Steel', rationale: 'Strong', projectId });

  // Work is logged from src, a folder within the repository, and has to count for the repository
  // as a whole.
  await decide('Hull', join(barge, 'src'));
  await postAsAgent('/scratchpad/write', { key: 'pier', content: 'Test it', folder: join(barge, 'src') });
  expect(await readBrief(barge)).toMatch(/Hull: Steel.*pier: Test it/s);
  // The folder gets another parent and another name, so neither part of the path can help to
  // recognise it; the brief must still tell both records.
  await rename(barge, moved);
  expect(await readBrief(moved)).toMatch(/Hull: Steel.*pier: Test it/s);
  // Of a client whose code is gone, the next one with a folder of that name hears nothing.
  await rm(moved, { recursive: true });
  // Another repository called barge, under another parent, while the first no longer exists
  // anywhere. A match by name alone would hand it the first one's records.
  await mkdir(join(barge, '..', '..', 'globex', 'barge', '.git'), { recursive: true });
  expect(await readBrief(join(code, 'globex', 'barge'))).not.toMatch(/Hull|pier/);

  // A part of a repository can be what the user has as a private project.
  const { id } = (await post('/projects/create', { projectName: 'Vault' })).body;
  await api.patch(`/projects/${id}`, { isPrivate: true });
  // The repository was moved and removed above, so it is made anew at its first place, now with a
  // subfolder called like the private project.
  await mkdir(join(barge, '.git'), { recursive: true });
  await mkdir(join(barge, 'vault', 'src'), { recursive: true });
  await decide('Lock', join(barge, 'vault', 'src'));
  // The decision shows only to the user and to agents who name the folder vault. A search without
  // a folder and the brief of the repository around it keep silent about it.
  expect((await get('/decisions/search?q=lock')).body.decisions).toHaveLength(1);
  expect((await (await askAsAgent('/decisions/search?q=lock')).json()).decisions).toEqual([]);
  expect(await readBrief(join(barge, 'vault'))).toContain('Lock: Steel');
  expect(await readBrief(barge)).not.toContain('Lock');
});

test('a project and the only repository of its name have one note of each name, and the repository keeps its own', async () => {
  const { id } = (await post('/projects/create', { projectName: 'Ledger' })).body;
  const folder = '/srv/globex/ledger';
  const write = (content: string, place: string, ifUpdatedAt?: string) =>
    postAsAgent('/scratchpad/write', { key: 'deploy', content, folder: place, ifUpdatedAt });
  const readNote = async (place: string) =>
    (await get(`/scratchpad/read?${new URLSearchParams({ key: 'deploy', folder: place })}`))
      .body as ScratchNote;
  // Stored for the project by its id. The next write names only a path ending in ledger, and it
  // has to change this note instead of starting a second one, which is why it first reads the time
  // of the last change.
  await write('On Monday', id);
  expect((await write('Never', folder, (await readNote(folder)).updatedAt)).status).toBe(200);
  for (const place of [id, 'ledger', folder]) expect((await readNote(place)).content).toBe('Never');
  const { entries } = (await get('/scratchpad/list?everywhere=true')).body as ScratchList;
  // Both ways of writing must leave one entry in the list, shown under the project.
  expect(entries.filter(({ key }) => key === 'deploy')).toMatchObject([{ project: { id } }]);

  // Deleting the project reports what was made from the folder itself. The repository can still
  // read this note after the project is forgotten, and it goes only when the reported things are
  // sent back for deletion.
  const { madeThere } = (await api.delete(`/projects/${id}`)).body;
  await post(`/projects/${id}/forget`, {});
  expect((await readNote(folder)).content).toBe('Never');
  expect(madeThere).toMatchObject([{ kind: 'note', text: `deploy, from ${folder}` }]);
  await post('/projects/made-there/delete', { things: madeThere });
  expect((await get(`/scratchpad/list?folder=${folder}`)).body.count).toBe(0);
});

test('work on code that is called like a private project is found again there, and nowhere else', async () => {
  const { id } = (await post('/projects/create', { projectName: 'Shop' })).body;
  await api.patch(`/projects/${id}`, { isPrivate: true });
  const decision = { topic: 'Cart', choice: 'Redis', rationale: 'Fast' };
  const repository = '/srv/globex/shop';
  const listCarts = async () =>
    (await get('/decisions/search?q=cart')).body.decisions.map(({ project }: DecisionSummary) => project);
  // An agent's folder happens to be called like a private project. The record is kept under its
  // path and is not mixed with the project, so it does not become the project's and does not
  // reveal that there is one.
  await postAsAgent('/decisions/log', { ...decision, projectId: repository });
  expect(await listCarts()).toEqual([repository]);
  const readBrief = async (project: string) =>
    (await (await askAsAgent(`/session-brief?projectId=${project}`)).json()).brief;
  expect(await readBrief(repository)).toContain('Decided on Cart: Redis');
  // Neither a general brief nor the bare name nor another repository called shop may tell of it.
  for (const other of ['', 'shop', '/srv/acme/shop']) expect(await readBrief(other)).not.toContain('Cart');

  // Whoever guesses what the user has decided there gets the answer that any decision gets.
  const { body: kept } = await post('/decisions/log', { ...decision, projectId: id });
  // Asked twice, because a repeat of a known decision normally gets the first answer back. Neither
  // reply may carry the id or time of the user's decision, and both times must be later than it.
  // ISO times compare correctly as strings.
  for (let time = 0; time < 2; time++) {
    const { body } = await postAsAgent('/decisions/log', { ...decision, projectId: 'shop' });
    expect(body).toMatchObject({ success: true, topic: 'Cart', pageId: expect.any(String) });
    expect([body.decisionId, body.timestamp]).not.toContain(kept.decisionId);
    expect(body.timestamp > kept.timestamp).toBe(true);
  }
  // The two calls above have added nothing to the user's list: it holds the repository's decision
  // and the user's own.
  expect((await listCarts()).sort()).toEqual([repository, 'Shop']);
  // What looks like a path to the project's id is none.
  for (const asked of [`${id}/`, `./${id}`, `x/../${id}`]) {
    expect(await readBrief(encodeURIComponent(asked))).not.toContain('Cart');
  }
});

test('a decision for all projects is told in each, unless that has decided otherwise', async () => {
  const decide = (choice: string, projectId?: string) =>
    postAsAgent('/decisions/log', { topic: 'Commits', choice, rationale: 'Changelog', projectId });
  // Without a project the decision holds everywhere. JSON leaves the undefined projectId out of
  // the request.
  await decide('Conventional');
  await decide('Free', '/srv/own-way');
  const readBrief = async (project: string) => (await get(`/session-brief?projectId=${project}`)).body.brief;
  expect(await readBrief('/srv/payments')).toContain('Decided on Commits: Conventional');
  // Matching with the g flag collects every such line, so the general decision has to be gone and
  // not just stand below the project's own.
  expect((await readBrief('/srv/own-way')).match(/Decided on Commits.*/g)).toEqual([
    'Decided on Commits: Free',
  ]);
});

/**
 * Used by tests further up as well, which works because they run only after the whole module has
 * been evaluated.
 */
const askAsAgent = (path: string) => api.request(path, { headers: { 'x-kestrelbay-actor': 'llm-agent' } });

test('what agents write on code that is called like a private project is told to nobody else', async () => {
  const create = async (projectName: string) => (await post('/projects/create', { projectName })).body;
  // Two projects bear the name orion-api in turn: the first is renamed before the second takes it.
  // C++ and C# are a similar trap, since without their signs both are just c.
  const legacy = await create('orion-api');
  await api.patch(`/projects/${legacy.id}`, { name: 'Orion legacy' });
  const [orion, , sharp] = [await create('orion-api'), await create('C++'), await create('C#')];
  for (const { id } of [orion, sharp]) await api.patch(`/projects/${id}`, { isPrivate: true });
  for (const folder of ['/home/ann/code/orion-api', 'C#']) {
    const decision = {
      topic: `Buyer of ${folder}`,
      choice: 'Ferrous',
      rationale: 'Price',
      projectId: folder,
    };
    await postAsAgent('/decisions/log', decision);
    await postAsAgent('/scratchpad/write', { key: 'sale', content: 'By June', folder });
  }
  // The user sees both decisions under the folder as the agent named it, while an agent that
  // searches without a folder sees none.
  const { decisions } = (await get('/decisions/search?q=ferrous')).body;
  expect(decisions.map(({ project }: { project: string }) => project).sort()).toEqual([
    '/home/ann/code/orion-api',
    'C#',
  ]);
  expect((await (await askAsAgent('/decisions/search?q=ferrous')).json()).decisions).toEqual([]);
  // The renamed project, C++ and a folder c each resemble one of the two folders. None of them may
  // lead to the notes that were written there.
  for (const folder of ['Orion legacy', 'C%2B%2B', '/code/c']) {
    expect((await askAsAgent(`/scratchpad/read?key=sale&folder=${folder}`)).ok).toBe(false);
  }
  // Nor does it come to them with the project, or by its deletion.
  await api.delete(`/projects/${orion.id}`);
  expect((await (await askAsAgent('/decisions/search?q=ferrous')).json()).decisions).toEqual([]);
});

test('what agents know of some code outlasts its project', async () => {
  const folder = '/home/ann/code/hydra';
  const { id } = (await post('/projects/create', { projectName: 'hydra' })).body;
  // The decision names the folder and not the id, and the project is open here. Deleting it has to
  // leave both records with the code, where the next agent in that folder hears them.
  const decision = { topic: 'Queue', choice: 'RabbitMQ', rationale: 'Known', projectId: folder };
  await postAsAgent('/decisions/log', decision);
  await postAsAgent('/scratchpad/write', { key: 'left', content: 'The consumer', folder });
  expect((await api.delete(`/projects/${id}`)).status).toBe(200);
  expect((await (await askAsAgent(`/session-brief?projectId=${folder}`)).json()).brief).toMatch(
    /Decided on Queue: RabbitMQ.*- left: The consumer/s,
  );
  // With the project gone, the folder's path stands in its place as the name.
  expect((await get('/decisions/search?q=rabbitmq')).body.decisions).toMatchObject([{ project: folder }]);
});

test('code folders that are named by signs alone have notes of their own', async () => {
  // Nothing is left of such a name once its signs are dropped. The two folders would then share
  // their notes, or the notes would land in the general scratchpad, which the read without a
  // folder rules out.
  await postAsAgent('/scratchpad/write', { key: 'moon', content: 'Land', folder: '/code/🚀' });
  const count = async (path: string) => (await (await askAsAgent(`/scratchpad/list${path}`)).json()).count;
  expect([await count('?folder=/code/🚀'), await count('?folder=/code/💼')]).toEqual([1, 0]);
  expect((await askAsAgent('/scratchpad/read?key=moon')).ok).toBe(false);
});

test('a decision of an earlier version, which names its private project only in its text, is told to no agent', async () => {
  const { id } = (await post('/projects/create', { projectName: 'Tide tables' })).body;
  await api.patch(`/projects/${id}`, { isPrivate: true });
  // Each key is a way in which the text of an old page may name the project: by id, by name or by
  // folder. The last key names no private project and serves as the control that agents may still
  // find.
  const decisions = {
    [id]: 'By id',
    'tide-tables': 'By name',
    '/home/ana/Tide Tables': 'By folder',
    other: 'Told',
  };
  for (const topic of Object.values(decisions)) {
    await post('/decisions/log', { topic, choice: 'Metres', rationale: 'Charts' });
  }
  // No route writes pages in the old form, so the files are changed on disk: the projectId is
  // taken out of the index and, where there is one to name, put into the text of the page.
  const path = join(profileDir, 'notebooks', 'pages.json');
  const pages = JSON.parse(await readFile(path, 'utf8'));
  for (const page of pages) {
    delete page.projectId;
    // The title holds the topic between a colon and an opening bracket, which ties a page to its
    // entry above. For other pages the empty list leaves project undefined, and their text stays
    // as it is.
    const [project] =
      Object.entries(decisions).find(([, topic]) => page.title.includes(`: ${topic} (`)) ?? [];
    const file = join(profileDir, 'notebooks', 'content', `${page.id}.html`);
    const text = await readFile(file, 'utf8');
    // Puts the new line before the timestamp, among the fields of the page; $& brings back the
    // text that was matched.
    if (project) await writeFile(file, text.replace(/^timestamp:/m, `projectId: ${project}\n$&`));
  }
  await writeFile(path, JSON.stringify(pages));
  const found = await (await askAsAgent('/decisions/search?q=metres')).json();
  expect(found.decisions.map(({ topic }: { topic: string }) => topic)).toEqual(['Told']);
  expect((await get('/decisions/search?q=metres')).body.decisions).toHaveLength(4);
});

test('programs outside reach no profile but the open one and the partner that shares with it', async () => {
  const ask = async (path: string) => (await askAsAgent(path)).status;
  const paths = ['/todos', '/ideas', '/notebook/pages', '/decisions/list', '/journal/list'];
  const statuses = (profileId: string) =>
    Promise.all(paths.map((path) => ask(`${path}?profileId=${profileId}`)));
  expect(await statuses('ben')).toEqual([403, 403, 403, 403, 403]);
  expect(await statuses('tester')).toEqual([200, 200, 200, 200, 200]);
  expect((await get('/todos?profileId=ben')).status).toBe(200);
  const entry = { title: 'A day', body: 'Calm', profileId: 'ben' };
  expect((await postAsAgent('/journal/append', entry)).status).toBe(403);

  const shared = { keystones: true, decisions: false, notebook: true };
  const partnership = { human: 'tester', agent: 'ben', shared };
  await post('/partnerships', { action: 'add', partnership });
  expect(await statuses('ben')).toEqual([403, 403, 200, 403, 200]);
  expect((await postAsAgent('/journal/append', entry)).status).toBe(200);
  // Taken back, because the data folder outlives this test and the later ones would otherwise find
  // the partnership.
  await post('/partnerships', { action: 'remove', partnership });
});

test('what a tab or a bridge sends for a profile that is closed reaches nobody', async () => {
  const send = async (profile: string) => {
    // The name is percent-encoded, as a header value cannot carry every character that a name may
    // have.
    const headers = { 'content-type': 'application/json', [PROFILE_HEADER]: encodeURIComponent(profile) };
    const body = JSON.stringify({ text: `Of ${profile}` });
    return (await api.request('/todos', { method: 'POST', headers, body })).json();
  };
  expect(await send('änne')).toEqual({ error: expect.stringContaining('"änne", which is closed') });
  expect(await send('tester')).toMatchObject({ success: true });
  expect((await get('/todos')).body.todos).toMatchObject([{ text: 'Of tester' }]);
});

test('the journal names who wrote an entry', async () => {
  // Title, body and content are sent together. The title is trimmed, the body wins over content
  // and keeps its blanks.
  const { body } = await post('/journal/append', {
    title: ' Calm ',
    body: ' Boats ',
    content: 'x',
    model: 'm',
  });
  expect(body).toMatchObject({ success: true, profileId: 'tester', title: 'Calm' });
  // An entry in an older form, made as a plain notebook page that names its author only in a line
  // of its text.
  const old = { profileId: 'tester', domain: 'Journal', title: 'Old', content: 'Hi\n*Author model: elder*' };
  const { id } = (await postAsAgent('/notebook/pages', old)).body;
  const { entries } = (await get('/journal/list')).body;
  // The list shows no model for the old entry. Only the route for a single entry, which reads the
  // text, finds the author.
  expect(entries).toMatchObject([
    { id, model: null },
    { id: body.id, modelDisplayName: 'm', source: 'journal-skill' },
  ]);
  const read = async (id: string) => (await get(`/journal/entry/${id}`)).body.entry;
  expect(await read(body.id)).toMatchObject({ content: ' Boats ', model: 'm' });
  const author = { model: 'elder', modelDisplayName: 'elder', source: 'external-ai-journal' };
  expect(await read(id)).toMatchObject(author);
  // The line keeps its meaning after an editor has turned the asterisks into an em tag.
  await writePage(id, '<p>Hi <em>Author model: elder</em></p>');
  expect(await read(id)).toMatchObject(author);
  expect((await get('/journal/entry/gone')).status).toBe(404);
});

test('nothing that agents and the user write into the working profile is lost', async () => {
  const read = async (profileId = 'tester') =>
    (await get(`/collaboration-profile?profileId=${profileId}`)).body.profile;
  // Each note contains the sign that ends a code block. The page keeps the profile as JSON in such
  // a block, so a note taken over as it is could cut it short.
  const notes = Array.from({ length: 8 }, (_, number) => `Note ${number} with \`\`\`js`);
  // Eight writes and a read start at the same moment, before the page exists. Two of them must not
  // both create it, and no write may overwrite another's note.
  await Promise.all([
    read(),
    ...notes.map((observation) => postAsAgent('/collaboration-profile/observe', { observation })),
  ]);
  const [page, ...others] = await findPages('Collaboration');
  expect(others).toEqual([]);
  const { observations } = await read();
  expect(observations.map(({ note }: { note: string }) => note).sort()).toEqual(notes.sort());
  expect(observations[0]).toMatchObject({ category: 'general', source: 'mcp-agent' });
  expect((await read('ben')).observations).toEqual([]);

  const update = async (fields: string, more = '') => {
    const headers = { 'content-type': 'application/json' };
    // The body is put together as text, because in an object literal __proto__ would set the
    // prototype and JSON.stringify would leave it out.
    const body = `{"fields": ${fields}${more}}`;
    return (await api.request('/collaboration-profile/update', { method: 'POST', headers, body })).json();
  };
  await update('{"workingStyle": {"pace": "slow"}, "sharedVocabulary": ["raft"]}');
  // Saves the page as HTML first, so the next update has to find the JSON inside rendered markup.
  await writePage(page.id, await marked.parse(await readPage(page.id)));
  const updated = await update(
    '{"workingStyle": {"tone": "dry"}, "sharedVocabulary": ["keel"], "__proto__": {"x": 1}, "observations": [1]}',
  );
  // The answer lists the fields that were taken over, and __proto__ is not among them. Below, the
  // working style is merged key by key and the vocabulary is extended, so the earlier slow and
  // raft remain.
  expect(updated.updatedFields).toEqual(['workingStyle', 'sharedVocabulary', 'observations']);
  expect(updated.profile).toMatchObject({
    workingStyle: { pace: 'slow', tone: 'dry' },
    sharedVocabulary: ['raft', 'keel'],
  });
  // The number sent as an observation is no usable entry, and the eight notes stay as they were.
  expect(updated.profile.observations).toHaveLength(8);
  // What every session of theirs begins with is not for agents to decide.
  const asAgent = await postAsAgent('/collaboration-profile/update', { fields: { workingStyle: {} } });
  expect(asAgent).toMatchObject({ status: 403, body: { error: expect.stringContaining('only the user') } });
  // The flag does not replace anything. The 195 join the 8 that are there, which makes 203, and
  // the list is held at 200. Had they taken the place of the 8, one more observation would make
  // 196.
  const full = JSON.stringify({ observations: Array(195).fill('older') });
  await update(full, ', "_replaceObservations": true');
  expect((await post('/collaboration-profile/observe', { observation: 'last' })).body.observationCount).toBe(
    200,
  );

  // The comma before the closing brace makes the JSON invalid. The profile then reads as empty,
  // and the next observation must not write over the text that the user may still repair.
  await writePage(page.id, '```json\n{"workingStyle": {"pace": "slow",}\n```');
  expect(await read()).toMatchObject({ workingStyle: {}, observations: [] });
  expect((await post('/collaboration-profile/observe', { observation: 'new' })).body.observationCount).toBe(
    1,
  );
  // The damaged page keeps its id and text and only gets another title. A new page takes over the
  // name Working Profile and starts with one observation.
  expect(await readPage(page.id)).toContain('"slow",}');
  expect((await findPages('Collaboration')).map(({ title }: { title: string }) => title).sort()).toEqual([
    'Working Profile',
    expect.stringMatching(/^Working Profile \(unreadable, /),
  ]);
});

test('the user takes out of the working profile what is wrong, and agents cannot', async () => {
  // Uses ben, whose profile has no observations or style yet, so what the test above left in the
  // other one does not interfere.
  const profileId = 'ben';
  const fields = {
    sharedVocabulary: ['raft', { term: 'keel' }],
    workingStyle: { pace: 'slow', tone: 'dry' },
  };
  await post('/collaboration-profile/update', { fields, profileId });
  const keel = { part: 'sharedVocabulary', item: { term: 'keel' }, profileId };
  expect((await postAsAgent('/collaboration-profile/forget', keel)).status).toBe(403);
  // The entry is an object and arrives as a new copy, so it has to be found by its content. In
  // workingStyle the item is the name of a key.
  await post('/collaboration-profile/forget', keel);
  await post('/collaboration-profile/forget', { part: 'workingStyle', item: 'pace', profileId });
  expect((await get(`/collaboration-profile?profileId=${profileId}`)).body.profile).toMatchObject({
    sharedVocabulary: ['raft'],
    workingStyle: { tone: 'dry' },
  });
});

test('agents share a scratchpad without undoing each other', async () => {
  expect((await get('/scratchpad/list')).body).toEqual({ entries: [], count: 0 });
  expect((await api.delete('/scratchpad/clear')).body).toEqual({ success: true, cleared: 0 });

  const write = (content: unknown, more = {}) => post('/scratchpad/write', { key: 'list', content, ...more });
  const { updatedAt } = (await write('', { ifUpdatedAt: null })).body;
  expect((await write('two', { ifUpdatedAt: null })).status).toBe(409);
  const file = join(profileDir, 'memories', '.scratchpad', 'list.md');
  // Seven days and one second, just past the age at which a note counts as expired.
  const weekAgo = new Date(Date.now() - 7 * 24 * 60 * 60 * 1000 - 1000);
  // The time of the last change is that of the file. Setting it back makes the time from the first
  // write outdated, so the next write is refused as if somebody else had changed the note.
  await utimes(file, weekAgo, weekAgo);
  expect((await write('two', { ifUpdatedAt: updatedAt })).status).toBe(409);
  expect((await get('/scratchpad/read?key=list')).body).toMatchObject({
    content: '',
    size: 0,
    expired: true,
  });
  // Sends the time the file has now, so the write is accepted, and with it the note is fresh
  // again. The object is stored as JSON.
  await write({ a: 1 }, { ifUpdatedAt: weekAgo.toISOString() });
  // Only notes count as entries: this file lies in the same folder but is neither listed nor
  // counted when the scratchpad is cleared.
  await writeFile(join(file, '..', 'own.txt'), 'kept');
  expect((await get('/scratchpad/list')).body).toMatchObject({
    entries: [{ key: 'list', expired: false }],
    count: 1,
  });

  const project = (await post('/projects/create', { projectName: 'Tides' })).body;
  await mkdir(join(profileDir, 'projects', 'tides'), { recursive: true });
  const readOther = () => get(`/scratchpad/read?key=list&projectId=${project.id}`);
  expect((await readOther()).status).toBe(400);
  expect((await write('other', { projectId: project.id })).status).toBe(200);
  // Promoting copies the note to a notebook page and leaves it in the scratchpad, which is why
  // clearing below still finds one.
  const target = { key: 'list', profileId: 'tester', domain: 'Kept', title: 'List' };
  const { notebookPageId } = (await post('/scratchpad/promote', target)).body;
  expect(JSON.parse(await readPage(notebookPageId))).toEqual({ a: 1 });
  await post('/scratchpad/write', { key: 'draft', content: 'Wrong' });
  expect((await api.delete('/scratchpad/note?key=draft')).status).toBe(200);
  expect((await api.delete('/scratchpad/note?key=draft')).status).toBe(404);
  expect((await api.delete('/scratchpad/clear')).body.cleared).toBe(1);
  expect((await get('/scratchpad/read?key=list')).status).toBe(404);
  // Clearing the general scratchpad does not touch the project's note, although it has the same
  // key.
  expect((await readOther()).body.content).toBe('other');
  expect((await get('/changes/summary')).body.categories.scratchpad.lastDetail).toBe('Cleared 1 entries');
});

test('a folder that the user keeps from outside assistants tells them nothing by any way', async () => {
  const { pageId } = (await post('/decisions/log', { topic: 'Diagnosis', choice: 'Wait', rationale: 'Age' }))
    .body;
  // Returns the text unparsed, so that a name given away anywhere in an answer is noticed.
  const getAsAgent = async (path: string) => {
    const response = await api.request(path, { headers: { 'x-kestrelbay-actor': 'external-ai' } });
    return { status: response.status, text: await response.text() };
  };
  const paths = ['/decisions/list', '/decisions/search?q=diagnosis', `/journal/entry/${pageId}`];
  const readAll = async () => {
    const answers = await Promise.all([...paths, '/memory-md/preview'].map(getAsAgent));
    return answers.filter(({ text }) => text.includes('Diagnosis')).length;
  };
  // All four ways tell of the decision at first: the three paths and the preview. Without this
  // check the 0 below could have another cause.
  expect(await readAll()).toBe(4);
  const { body: folders } = await get('/notebook/domains?profileId=tester');
  for (const { id, name } of folders) {
    // Both folders are made private: the first for the decision, the second for the working
    // profile that is read next.
    if (!['Decisions', 'Collaboration'].includes(name)) continue;
    await api.put(`/notebook/domains/${id}/privacy`, { profileId: 'tester', isPrivate: true });
  }
  expect(await readAll()).toBe(0);
  // As if there was none, and no second one takes its place.
  const { text } = await getAsAgent('/collaboration-profile');
  expect(JSON.parse(text).profile).toMatchObject({ workingStyle: {}, observations: [] });
  // The user still finds the decision and the observations; the setting is only for agents.
  expect((await get('/decisions/search?q=diagnosis')).body.count).toBe(1);
  expect((await get('/collaboration-profile')).body.profile.observations).not.toEqual([]);
  // The two pages are the working profile and the unreadable one from an earlier test. A third
  // would mean that the agent's read had created a new profile beside the hidden one.
  expect(await findPages('Collaboration')).toHaveLength(2);
});
