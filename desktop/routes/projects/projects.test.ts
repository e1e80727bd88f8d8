/*
 * Exercises the project routes over HTTP against a server with a profile folder on disk, from
 * creation through renaming to deletion and forgetting. The tests share one index and one set of
 * folders, so what an earlier test leaves behind counts later: renaming `Garden` to `alpha` is
 * refused because the first test has created `Alpha`. Most steps are requests through `api`. Where
 * a state cannot be reached that way, or the remains must be inspected, the tests use `context` or
 * the files directly.
 */
import { existsSync } from 'node:fs';
import { mkdir, readdir, readFile, symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import type { LeftOfProject, ProjectEntry } from '#shared/projects/projects.js';
import { DAY_MS } from '#shared/values/durations.js';
import { defaultPiece } from '#shared/writing/writing-piece.js';
import { runAs } from '#store/privacy/audience.js';
import { beginWork } from '#store/records/late-writers.js';
import { startTestServer } from '../../server/test-server.js';
import { sweepPictures } from '../../utils/system/images/picture-sweep.js';
import { openWritingFiles } from '../../utils/writing/pieces/writing-files.js';
import { createProjectRoutes } from './index.js';
import { startProfileServer } from './test-profile-server.js';

const api = await startProfileServer();
const { profileDir, context } = api;
const { projectIndexUtils } = context;
const projectsPath = join(profileDir, 'projects');
const memoryPath = join(profileDir, 'memories');

/**
 * Checks the status here, so that a refused creation stops the test at once instead of passing on
 * an error body as if it were a project.
 */
async function createProject(projectName: string): Promise<ProjectEntry> {
  const { status, body } = await api.post('/projects/create', { projectName });
  expect(status).toBe(200);
  return body;
}

/**
 * The body is read as JSON whatever the status, so a refusal can be compared like a success.
 */
async function patch(path: string, content: unknown) {
  const response = await api.request(path, {
    method: 'PATCH',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(content),
  });
  return { status: response.status, body: await response.json() };
}

/**
 * Goes through the list route, so an archived project is found only if `query` asks for archived
 * ones.
 */
async function findProject(id: string, query = ''): Promise<ProjectEntry | undefined> {
  const { body } = await api.get(`/projects/list${query}`);
  return body.find((project: ProjectEntry) => project.id === id);
}

/**
 * Writes to the index past the checks of the routes, to reach states such as a folder name with no
 * folder behind it. An unknown id changes nothing.
 */
function changeStoredProject(id: string, change: Partial<ProjectEntry>) {
  return projectIndexUtils.updateProjectsIndex((index) => ({
    ...index,
    projects: index.projects.map((project) => (project.id === id ? { ...project, ...change } : project)),
  }));
}

test('a new project has a folder and a graph of its own, and its name is taken', async () => {
  const project = await createProject('  Alpha ');
  // `toEqual` fails on an additional defined key, so this also shows that the answer to a creation
  // has no `folderName`, although the stored entry has one.
  expect(project).toEqual({
    id: expect.stringMatching(/^proj_[\w-]{8}$/),
    name: 'Alpha',
    primaryGraphId: 'alpha',
    createdAt: expect.any(String),
    lastOpenedAt: project.createdAt,
    description: 'Project: Alpha',
    favorited: false,
    categories: [],
  });
  expect(existsSync(join(projectsPath, 'alpha'))).toBe(true);
  // Names are compared without regard to letter case, and the message repeats the name as it was
  // sent.
  expect(await api.post('/projects/create', { projectName: 'ALPHA' })).toEqual({
    status: 400,
    body: { error: "Project with name 'ALPHA' already exists." },
  });
  // `Alpha!` is a different name but leads to the same graph id, so the id gets a number while the
  // name is accepted.
  expect(await createProject('Alpha!')).toMatchObject({ primaryGraphId: 'alpha-2' });
  // As a save leaves it that comes just after the project was deleted.
  await context.memoryManager.saveGraphDefinition('beta', { nodes: [] });
  expect(await createProject('Beta')).toMatchObject({ primaryGraphId: 'beta-2' });
});

test('of several projects with one name that are created at once, one remains', async () => {
  const answers = await Promise.all(
    [1, 2, 3].map(() => api.post('/projects/create', { projectName: 'At once' })),
  );
  // Which of the three requests wins is left open, hence the sorting; only one success and two
  // refusals are required.
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 400, 400]);
});

test.each([
  [{ projectName: ' ' }, 'projectName (string) is required.'],
  [{ projectName: 'Con' }, 'Identifier must be a safe Windows filename component'],
  [{ projectName: '_drafts' }, 'Identifier must be a safe Windows filename component'],
  [{ projectName: 'New', categoryId: 1 }, 'categoryId must be a string when provided.'],
  [{ projectName: 'New', categoryId: 'cat_1' }, "Category 'cat_1' not found."],
])('refuses to create %j', async (request, error) => {
  // Comparing the folder's contents before and after catches a refusal that comes too late, when a
  // directory has already been made.
  const before = await readdir(projectsPath);
  expect(await api.post('/projects/create', request)).toEqual({ status: 400, body: { error } });
  expect(await readdir(projectsPath)).toEqual(before);
});

test('a project is renamed, favoured, opened and archived, and keeps its folder', async () => {
  const { id, lastOpenedAt } = await createProject('Garden');
  expect(await patch(`/projects/${id}`, { name: 'alpha' })).toMatchObject({ status: 400 });
  // The name is trimmed and then differs from the project's own only in letter case, which is no
  // conflict. A description that is not text is stored as an empty one, and the folder keeps its
  // name.
  expect(await patch(`/projects/${id}`, { name: 'garden ', description: 5 })).toMatchObject({
    body: { name: 'garden', description: '', folderName: 'garden' },
  });
  expect(await patch(`/projects/${id}/favorite`, { favorited: 'yes' })).toMatchObject({ status: 400 });
  await patch(`/projects/${id}/favorite`, { favorited: true });
  await api.post(`/projects/${id}/touch`);
  const changed = await findProject(id);
  expect(changed).toMatchObject({ favorited: true });
  expect(Date.parse(changed!.lastOpenedAt!)).toBeGreaterThan(Date.parse(lastOpenedAt!));

  // The number is stored as `true`; from then on the plain list leaves the project out.
  await patch(`/projects/${id}`, { archived: 1 });
  expect(await findProject(id)).toBeUndefined();
  expect(await findProject(id, '?includeArchived=1')).toMatchObject({ archived: true });
  expect(await api.post('/projects/proj_unknown/touch')).toEqual({
    status: 404,
    body: { error: 'Project not found' },
  });
});

test('a deleted project can be recovered by hand', async () => {
  const { id } = await createProject('Journey');
  await writeFile(join(projectsPath, 'journey', 'route.txt'), 'north');
  // Gives the project a saved graph, so that the deletion has both a folder and a graph to keep a
  // copy of.
  await api.post('/persist-graph', { graphId: 'journey', graph: { nodes: [], edges: [] } });

  expect(await api.delete(`/projects/${id}`)).toEqual({
    status: 200,
    body: {
      success: true,
      message: 'Project "Journey" deleted successfully',
      deletedProject: { id, name: 'Journey', folderName: 'journey' },
      memoryCount: 0,
      hasRescueCopies: true,
      madeThere: [],
    },
  });
  expect(await findProject(id)).toBeUndefined();
  // Another window still shows it.
  const graph = { nodes: [], edges: [] };
  // The late save is answered with 410, and the 404 that follows shows that it has not brought the
  // graph back.
  expect(await api.post('/persist-graph', { graphId: 'journey', graph })).toMatchObject({ status: 410 });
  expect(await api.get('/graph/journey')).toMatchObject({ status: 404 });
  const [recovered] = await readdir(join(projectsPath, '.recovery'));
  expect(recovered).toMatch(/^journey-deleted-\d+-[\da-f]{8}$/);
  expect(await readFile(join(projectsPath, '.recovery', recovered!, 'route.txt'), 'utf8')).toBe('north');
  // Exactly one copy is expected because no earlier test deletes a project; a deletion of a saved
  // graph added above would change the number.
  expect(await readdir(join(memoryPath, '.graph-recovery'))).toHaveLength(1);
  expect(await api.delete(`/projects/${id}`)).toMatchObject({ status: 404 });
});

test('the rescue copies of a deleted project can go as well, also once the application has started anew', async () => {
  const [recovered, graphs] = [join(projectsPath, '.recovery'), join(memoryPath, '.graph-recovery')];
  const listCopies = async () => [...(await readdir(recovered)), ...(await readdir(graphs))].sort();
  // Copies from the test before are still there, so the counts below are relative to them.
  const others = await listCopies();
  const { id } = await createProject('Diary');
  await writeFile(join(projectsPath, 'diary', 'monday.txt'), 'Nobody may read this');
  await api.post('/persist-graph', { graphId: 'diary', graph: { nodes: [], edges: [] } });
  await api.delete(`/projects/${id}`);
  // Two more: one of the folder and one of the graph.
  expect(await listCopies()).toHaveLength(others.length + 2);

  // The window that has deleted it asks.
  expect((await api.get('/projects/open-questions')).body).toEqual([]);
  // A second router on the same context stands for a restart: what a router keeps for itself
  // begins anew, while the index and the files stay.
  const startedAnew = await startTestServer(createProjectRoutes(context));
  // Filtered by id, since projects deleted by other tests may be among the questions as well.
  const listQuestions = async () =>
    (await startedAnew.get('/projects/open-questions')).body.filter(
      ({ deletedProject }: LeftOfProject) => deletedProject.id === id,
    );
  expect(await listQuestions()).toMatchObject([
    { deletedProject: { name: 'Diary' }, graphId: 'diary', hasRescueCopies: true },
  ]);
  // The first request has used the question up, so asking again brings nothing; the list is not to
  // be fetched just to look.
  expect(await listQuestions()).toEqual([]);
  expect(await startedAnew.post(`/projects/${id}/forget`, { graphId: 'diary' })).toMatchObject({
    status: 200,
  });
  expect(await listCopies()).toEqual(others);
  const { deletedProjects } = await projectIndexUtils.loadProjectsIndex();
  // The entry itself stays, reduced to its id: the name is gone, but the project is still known as
  // deleted.
  expect(deletedProjects?.find((project) => project.id === id)).toEqual({ id });
});

test('a text goes on showing the picture of a deleted project, also once that is forgotten', async () => {
  const { id: earlierId } = await createProject('Posters');
  await mkdir(join(projectsPath, 'posters', 'images'));
  // An earlier project of the same name leaves a picture with the same path, so that the check of
  // the content below can tell whose copy is served.
  await writeFile(join(projectsPath, 'posters', 'images', 'autumn.png'), 'That of an earlier project');
  await api.delete(`/projects/${earlierId}`);
  const { id } = await createProject('Posters');
  await mkdir(join(projectsPath, 'posters', 'images'));
  // The first name is a hard case for a Markdown address: `encodeURIComponent` turns the space
  // into `%20` but leaves the round brackets, so the link in the draft has brackets within its
  // own.
  for (const name of ['spring (1).png', 'autumn.png'])
    await writeFile(join(projectsPath, 'posters', 'images', name), name);
  const addressOf = (name: string) =>
    `/fs/raw?filePath=${encodeURIComponent(`images/${name}`)}&projectId=${id}`;
  const show = async (name: string) => (await api.request(addressOf(name))).status;
  const clock = createTestClock(Date.now());
  const writing = openWritingFiles(join(profileDir, 'profile'), { clock });
  // The draft names only the spring picture. That is the sole difference between the two, and
  // decides which one outlives the forgetting.
  const { id: pieceId } = await writing.writePiece({
    ...defaultPiece('blog'),
    draft: `![](/api${addressOf('spring (1).png')})`,
  });

  await api.delete(`/projects/${id}`);
  // After the deletion alone both can still be shown, including the one that no text uses.
  expect([await show('spring (1).png'), await show('autumn.png')]).toEqual([200, 200]);
  expect(await (await api.request(addressOf('autumn.png'))).text()).toBe('autumn.png');
  // A backup takes it along.
  expect(existsSync(join(profileDir, 'files', 'kept-pictures', id, 'images', 'spring (1).png'))).toBe(true);
  await api.post(`/projects/${id}/forget`, {});
  // Forgetting takes away the picture without a text and leaves the other.
  expect([await show('spring (1).png'), await show('autumn.png')]).toEqual([200, 404]);

  // No text shows this one, which belongs to no deleted project.
  const photo = join(profileDir, 'photo.png');
  await writeFile(photo, 'photo');
  // Decoded, these ids are `../..` and a NUL character; both must be refused before any file is
  // touched, which the photo in the profile folder bears out.
  for (const name of ['..%2F..', '%00'])
    expect((await api.post(`/projects/${name}/forget`, {})).status).toBe(400);
  expect(existsSync(photo)).toBe(true);

  // Advances the clock that the writing files and the sweep share, so a day passes without
  // waiting.
  const sweepAfter = async (ms: number) => {
    await clock.advance(ms);
    await sweepPictures(profileDir, { clock });
  };
  // The same two sweeps, one at once and one a day later, run before and after the piece is
  // deleted. As the picture survives the first pair and not the second, it is the text that keeps
  // it.
  for (const ms of [0, DAY_MS]) await sweepAfter(ms);
  expect(await show('spring (1).png')).toBe(200);
  await writing.deletePiece(pieceId);
  for (const ms of [0, DAY_MS]) await sweepAfter(ms);
  expect(await show('spring (1).png')).toBe(404);
});

test('what was said in a deleted project can go as well, and nothing else does', async () => {
  const { id } = await createProject('Garage');
  const { memoryManager } = context;
  // `more` is spread last, so a call can replace the type or add fields to the common ones.
  const tell = (content: string, tags: string[], more = {}) =>
    memoryManager.addMemory({
      ...{ type: 'conversation', content, tags: ['source:kestrelbay', ...tags], conversationTitle: 'Garage' },
      ...more,
    });
  // The next three memories belong to the garage in different ways: by its project tag, by the
  // conversation tag alone, and by `madeFrom` alone. The fourth shares the conversation tag but
  // names another project, so it must stay.
  await tell('The code is 4711', ['conversation:garage', `project:${id}`], { conversationId: 'garage' });
  await tell('4711, I see', ['conversation:garage'], { conversationId: 'garage' });
  await tell('Remember 4711', ['source:timeline'], { type: 'memo', data: { madeFrom: [`project:${id}`] } });
  await tell('Another garage', ['conversation:garage', 'project:other']);
  // An answer that repeats a private word of the garage keeps it private, too.
  const marks = [`project:${id}`];
  await tell('User: Which lock?\n\nAssistant: One with a code', ['conversation:attic', 'project:attic'], {
    data: { madeFrom: ['project:attic', ...marks], repeats: [{ text: 'code', marks }] },
  });
  await tell('One with a code', ['conversation:attic', 'project:attic', 'speaker:assistant'], {
    ...{ type: 'chat', data: { madeFrom: marks } },
  });
  const forget = () => api.post(`/projects/${id}/forget`, { graphId: 'garage' });
  // As long as the project exists it cannot be forgotten; the deletion has to come first.
  expect(await forget()).toMatchObject({ status: 409 });

  // The executor of a promise runs at once, so `comeLate` is already the resolver when `beginWork`
  // is called.
  let comeLate = () => {};
  const isForgotten = new Promise<void>((resolve) => {
    comeLate = resolve;
  });
  // This work begins before the deletion but writes only when `comeLate` is called, after the
  // forgetting. It must then be rejected, or the forgotten words would return.
  const answer = beginWork(() => isForgotten.then(() => tell('4711 again', [`project:${id}`])));
  // Three are counted: the two of the garage conversation and the memo made from the project. The
  // answers in the attic, though made from it too, are not among them.
  expect((await api.delete(`/projects/${id}`)).body).toMatchObject({ memoryCount: 3 });
  expect(await forget()).toEqual({ status: 200, body: { deleted: 3 } });
  comeLate();
  await expect(answer).rejects.toThrow('deleted meanwhile');
  const contents = (await memoryManager.getMemories()).map(({ content }) => content);
  expect(contents).toContain('Another garage');
  expect(contents.join()).toContain('Which lock?');
  // The contents are joined so that one check covers every memory that is left, whatever its type.
  expect(contents.join()).not.toContain('4711');
});

test('a private project that is forgotten leaves no name, and what knows it by nothing else stays private', async () => {
  const { memoryManager } = context;
  const { id } = await createProject('Secret clinic');
  await patch(`/projects/${id}`, { isPrivate: true });
  // Neither memo carries the project's id. The first is tied to the project only by the last part
  // of its path, which matches the name of the private project.
  for (const name of ['secret-clinic', 'meadow'])
    await memoryManager.addMemory({ type: 'memo', content: `Of ${name}`, tags: [`project:/code/${name}`] });
  const keystones = join(memoryPath, 'Keystone');
  await mkdir(keystones, { recursive: true });
  await writeFile(join(keystones, 'keystone_index.json'), '{}');
  // As in a profile that began with one.
  await projectIndexUtils.updateProjectsIndex(({ followsLostIndex: _, ...index }) => index);
  // Reads the memories as an outside program does; the prefix keeps those of earlier tests out of
  // the comparison.
  const listTold = async () =>
    (await runAs('outside', () => memoryManager.getMemories()))
      .map(({ content }) => content)
      .filter((content) => content.startsWith('Of '));
  // The memo on the meadow shows that a path in a tag does not hide a memory by itself.
  expect(await listTold()).toEqual(['Of meadow']);
  await api.delete(`/projects/${id}`);
  await api.post(`/projects/${id}/forget`, {});
  // The name must be gone from the index file in any letter case, folder and graph names included.
  expect(await readFile(join(projectsPath, '..', 'projects_index.json'), 'utf8')).not.toMatch(/clinic/i);
  // With the name erased, the memo that was hidden because of it must still not be told.
  expect(await listTold()).toEqual(['Of meadow']);
});

test('a project that is deleted twice at once is gone, and the second request learns of it', async () => {
  const { id } = await createProject('Hasty');
  const answers = await Promise.all([1, 2].map(() => api.delete(`/projects/${id}`)));
  // Either request may come first, so only the pair of answers is compared.
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 404]);
});

test('a project without a main graph or a folder can be deleted', async () => {
  const { id } = await createProject('Bare');
  // Takes away the main graph and names a folder that does not exist, so the deletion finds
  // neither.
  await changeStoredProject(id, { primaryGraphId: undefined, folderName: 'never-created' });
  expect(await api.delete(`/projects/${id}`)).toMatchObject({ status: 200 });
});

test('a deletion that fails leaves everything as it was', async () => {
  const { id } = await createProject('Lasting');
  await writeFile(join(projectsPath, 'lasting', 'note.txt'), 'kept');
  await api.post('/persist-graph', { graphId: 'lasting', graph: { nodes: [], edges: [] } });

  // The manager is wrapped, not altered: `Object.create` passes other calls on to the real one
  // through the prototype, so only this router meets the failure.
  const router = createProjectRoutes({
    ...context,
    memoryManager: Object.assign(Object.create(context.memoryManager), {
      getConversation: async () => [],
      addTagsBatch: async () => 0,
      // An expectation that fails in here throws too, and would then appear in place of `No space
      // left` in the error compared below.
      async stageGraphDefinitionDeletion() {
        // A crash at this moment must not leave a project on the list that has no files.
        expect(await findProject(id)).toBeUndefined();
        // Somebody takes the folder's place meanwhile, so that the undo step fails too.
        await mkdir(join(projectsPath, 'lasting'));
        throw new Error('No space left');
      },
    }),
  });
  const failing = await startTestServer(router);
  // The error has to report both failures, that of the deletion and that of putting the folder
  // back.
  expect(await failing.delete(`/projects/${id}`)).toEqual({
    status: 500,
    body: {
      error:
        'Failed to delete project: No space left; ' +
        'workspace rollback failed: The original project workspace path is already occupied',
    },
  });
  // Although the folder could not be put back, the project is listed again and its graph can be
  // read.
  expect(await findProject(id)).toBeDefined();
  expect(await api.get('/graph/lasting')).toMatchObject({ status: 200 });
});

test('a workspace that is a link is neither used nor deleted', async () => {
  const { id } = await createProject('Linked');
  // The link leads to the folder of another project, so following it would use or remove files
  // that are not this project's.
  await symlink(join(projectsPath, 'alpha'), join(projectsPath, 'link'));
  await changeStoredProject(id, { folderName: 'link' });
  const refusal = {
    status: 400,
    body: { error: 'Project workspace directories cannot be filesystem links' },
  };
  expect(await api.post('/project-workspace/ensure', { projectId: id })).toEqual(refusal);
  expect(await api.post(`/projects/${id}/ensure-workspace`)).toEqual(refusal);
  expect(await api.delete(`/projects/${id}`)).toEqual(refusal);
});

test('a missing workspace is created when it is needed', async () => {
  const { id } = await createProject('Needed');
  // Only the index is changed, so the new folder name has no directory until the request below
  // makes one.
  await changeStoredProject(id, { folderName: 'elsewhere' });
  const { body } = await api.post('/project-workspace/ensure', { projectId: id });
  expect(body).toEqual({
    success: true,
    workspacePath: join(projectsPath, 'elsewhere'),
    message: 'Workspace ready for project Needed',
  });
  expect(existsSync(body.workspacePath)).toBe(true);
});
