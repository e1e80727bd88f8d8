import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import type { ProjectCategory } from '#shared/projects/projects.js';
import type { SettingsValues } from '../../settings/settings.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { createTestWriter } from '../../utils/models/model-policy/test-writer.js';
import { startProfileServer } from './test-profile-server.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

let settings: Partial<SettingsValues> = { googleApiKey: 'key' };
const { baseUrls } = provider;
const { writeText, usage } = createTestWriter({ getSettings: () => settings, baseUrls });
const api = await startProfileServer({ writeText });
const indexPath = join(api.profileDir, 'projects_index.json');

async function patch(id: string, content: object) {
  const response = await api.request(`/projects/categories/${id}`, {
    method: 'PATCH',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(content),
  });
  return { status: response.status, body: (await response.json()) as ProjectCategory };
}
const create = async (name: string): Promise<ProjectCategory> =>
  (await api.post('/projects/categories', { name })).body;
const read = async (id: string): Promise<ProjectCategory> =>
  (await api.get('/projects/categories')).body.find((category: ProjectCategory) => category.id === id);
const readWhenDone = (id: string) =>
  vi.waitFor(async () => {
    const category = await read(id);
    expect(category.contextSummaryStatus).not.toBe('generating');
    return category;
  });

test('a category has a name of its own in any letter case', async () => {
  expect((await api.get('/projects/categories')).body).toEqual([]);
  const created = await api.post('/projects/categories', { name: ' Work ', color: ' ' });
  const { id } = created.body;
  expect(created.body).toEqual({
    id: expect.stringMatching(/^cat_[\w-]{8}$/),
    name: 'Work',
    color: null,
    createdAt: expect.any(String),
  });
  const taken = { status: 400, body: { error: "Category 'work' already exists" } };
  expect(await api.post('/projects/categories', { name: 'work ' })).toEqual(taken);
  const other = await create('Home');
  expect(await patch(other.id, { name: 'work', color: 'red' })).toEqual(taken);
  expect(await patch(id, { name: 'WORK', color: ' red ' })).toMatchObject({
    body: { name: 'WORK', color: 'red' },
  });
  expect(await read(id)).toMatchObject({ contextBlocks: [], contextSummaryStatus: 'idle' });
  expect(await read(other.id)).toMatchObject({ name: 'Home', color: null });
});

test('shared notes are condensed by a model in the background', async () => {
  const { id } = await create('Boats');
  provider.reply(' Wood only. ');
  const blocks = [
    { title: ' ', content: 'We build in wood.' },
    { title: 'x' },
    'y',
    { title: 'Yard', content: '' },
  ];
  const { body } = await patch(id, { contextBlocks: blocks });
  expect(body.contextSummaryStatus).toBe('generating');
  expect(body.contextBlocks).toMatchObject([
    { id: expect.stringMatching(/^blk_\w+_0$/), content: 'We build in wood.' },
    { id: expect.stringMatching(/^blk_\w+_3$/), title: 'Yard' },
  ]);
  expect(await readWhenDone(id)).toMatchObject({
    contextSummary: 'Wood only.',
    contextSummaryUpdatedAt: expect.any(String),
    contextSummaryStatus: 'idle',
  });
  expect(JSON.stringify(provider.requests[0]!.body)).toContain(
    '### Block 1\\nWe build in wood.\\n\\n### Yard',
  );
  expect(usage).toMatchObject([{ provider: 'google', feature: 'category-summary' }]);

  provider.fail(500);
  expect(await api.post(`/projects/categories/${id}/regenerate-summary`)).toMatchObject({ status: 202 });
  expect(await readWhenDone(id)).toMatchObject({
    contextSummary: 'Wood only.',
    contextSummaryStatus: 'failed',
  });

  await patch(id, { contextBlocks: [] });
  expect(await readWhenDone(id)).toMatchObject({ contextSummary: '', contextSummaryStatus: 'idle' });
  expect(provider.requests).toHaveLength(2);
});

test('what was taken out of the notes is told to nobody, even if no model sums up the rest', async () => {
  const { id } = await create('Family');
  const nuts = { title: 'Emil', content: 'Emil is allergic to nuts.' };
  const alarm = { title: 'Alarm', content: 'The code is 4711.' };
  provider.reply('Emil: no nuts. Alarm: 4711.');
  await patch(id, { contextBlocks: [alarm, nuts] });
  await readWhenDone(id);

  provider.fail(500);
  await patch(id, { contextBlocks: [alarm, { ...nuts, content: `${nuts.content} And to eggs.` }] });
  expect(await readWhenDone(id)).toMatchObject({ contextSummary: 'Emil: no nuts. Alarm: 4711.' });
  provider.fail(500);
  expect(
    (await patch(id, { contextBlocks: [{ ...alarm, content: 'The code is' }, nuts] })).body,
  ).toMatchObject({
    contextSummary: '',
  });
  expect(await readWhenDone(id)).toMatchObject({ contextSummary: '', contextSummaryStatus: 'failed' });
});

test('a summary that breaks off does not stand in for the notes', async () => {
  const { id } = await create('Long');
  provider.reply('We build in', { outOfTokens: true });
  await patch(id, { contextBlocks: [{ content: 'We build in wood.' }] });
  expect(await readWhenDone(id)).toMatchObject({ contextSummary: '', contextSummaryStatus: 'failed' });
});

test('of two runs the one with the newer notes counts', async () => {
  const { id } = await create('Twice');
  const answerFirst = provider.hold('old');
  provider.reply('new');
  await patch(id, { contextBlocks: [{ content: 'one' }] });
  await vi.waitFor(() => expect(provider.requests).toHaveLength(1));
  await patch(id, { contextBlocks: [{ content: 'two' }] });
  expect(await readWhenDone(id)).toMatchObject({ contextSummary: 'new' });
  answerFirst();
  await new Promise((resolve) => setTimeout(resolve, 250));
  expect(await read(id)).toMatchObject({ contextSummary: 'new' });
});

test('notes are masked as chats are', async () => {
  settings = { googleApiKey: 'key', redactPII: true };
  const { id } = await create('Crew');
  await patch(id, { contextBlocks: [{ content: 'Write to ann@example.org' }] });
  expect(await readWhenDone(id)).toMatchObject({ contextSummaryStatus: 'idle' });
  expect(JSON.stringify(provider.requests[0]?.body)).toContain('Write to [EMAIL 1]');
});

test('notes that are meant for a model on this machine never go to a provider', async () => {
  settings = { googleApiKey: 'key', useLocalProcessing: true };
  const { id } = await create('Private');
  await patch(id, { contextBlocks: [{ content: 'secret' }] });
  expect(await readWhenDone(id)).toMatchObject({ contextSummaryStatus: 'failed' });
  expect(provider.requests).toEqual([]);
});

test('a run that ended with the server is told as failed', async () => {
  const { id } = await create('Cut short');
  await api.context.projectIndexUtils.updateProjectsIndex((index) => {
    index.categories!.at(-1)!.contextSummaryStatus = 'generating';
    return index;
  });
  expect(await read(id)).toMatchObject({ contextSummaryStatus: 'failed' });
});

test('a project is in a category once, and in none that was deleted', async () => {
  const { id } = await create('Members');
  const project = (await api.post('/projects/create', { projectName: 'Canoe' })).body;
  const path = `/projects/${project.id}/categories`;
  const assigned = { status: 200, body: { success: true, categories: [id] } };
  expect(await api.post(`${path}/${id}`)).toEqual(assigned);
  const { mtimeMs } = await stat(indexPath);
  expect(await api.post(`${path}/${id}`)).toEqual(assigned);
  expect((await stat(indexPath)).mtimeMs).toBe(mtimeMs);

  expect(await api.delete(`${path}/unknown`)).toEqual(assigned);
  expect(await api.delete(`/projects/categories/${id}`)).toEqual({ status: 200, body: { success: true } });
  expect((await api.get('/projects/list')).body[0].categories).toEqual([]);
  expect(await readFile(indexPath, 'utf8')).not.toContain(id);
  const missing = { status: 404, body: { error: 'Category not found' } };
  expect(await api.post(`${path}/${id}`)).toEqual(missing);
  expect(await api.delete(`/projects/categories/${id}`)).toEqual(missing);
  expect(await patch(id, { name: '' })).toEqual(missing);
  expect(await api.post(`/projects/unknown/categories/${id}`)).toEqual({
    status: 404,
    body: { error: 'Project not found' },
  });
});

test('a project is not put into a category that goes at the same moment', async () => {
  const { id } = await create('Going');
  const project = (await api.post('/projects/create', { projectName: 'Late' })).body;
  let assignment: Promise<unknown> | undefined;
  await api.context.projectIndexUtils.updateProjectsIndex(async ({ categories = [], ...index }) => {
    assignment = api.post(`/projects/${project.id}/categories/${id}`);
    await new Promise((resolve) => setTimeout(resolve, 50));
    return { ...index, categories: categories.filter((category) => category.id !== id) };
  });
  expect(await assignment).toMatchObject({ status: 404 });
  expect(await readFile(indexPath, 'utf8')).not.toContain(id);
});

test.each([
  [{ name: ' ' }, 'name must be a non-empty string'],
  [{ name: 'Changed', contextBlocks: 'x' }, 'contextBlocks must be an array'],
])('refuses the change %j and keeps the category as it was', async (change, error) => {
  const { id, name } = await create(`Kept ${error}`);
  expect(await patch(id, change)).toEqual({ status: 400, body: { error } });
  expect(await read(id)).toMatchObject({ name });
});
