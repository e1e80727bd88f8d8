/*
 * Tests the project index against real files in a temporary folder. `openIndex` gives each test a
 * profile folder of its own, optionally with an index file already in it, so that no test sees
 * another's projects. The cases cover folder names, filling in missing fields, damaged and
 * unreadable files, and overlapping changes.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { createProjectIndex } from './project-index.js';

const folder = await mkdtemp(join(tmpdir(), 'project-index-'));
afterAll(() => rm(folder, { recursive: true }));
let profileCount = 0;

async function openIndex(content?: unknown) {
  // Counted up before the first await, so that overlapping calls could not get the same folder
  // either.
  profileCount += 1;
  const indexDir = join(folder, String(profileCount));
  const path = join(indexDir, 'projects_index.json');
  await mkdir(indexDir);
  if (content !== undefined) {
    // A string is written as it stands, which allows broken JSON; other values are serialized.
    // Without content there is no index file at all.
    await writeFile(path, typeof content === 'string' ? content : JSON.stringify(content));
  }
  return { indexDir, path, ...createProjectIndex({ indexDir }) };
}

const { generateFolderName, validateFolderName } = createProjectIndex({ indexDir: folder });

// Runs of other characters become one hyphen, and hyphens at the ends go. An accented letter is
// dropped, not replaced: 'Café 2024' gives 'caf-2024'. When nothing usable is left, the fixed name
// steps in.
test.each([
  ['My Project  Notes!', 'my-project-notes'],
  ['Café 2024', 'caf-2024'],
  [' -- a . b -- ', 'a-b'],
  ['!?', 'unnamed-project'],
  ['', 'unnamed-project'],
  [undefined, 'unnamed-project'],
  ['a'.repeat(60), 'a'.repeat(50)],
])('the folder of %j is %s', (name, folderName) => {
  expect(generateFolderName(name)).toBe(folderName);
});

// The expected message also pins which rule answers: 51 letters break only the length rule, while
// 'lpt5' has valid characters and length and fails as a reserved name.
test.each([
  ['', 'Folder name is required'],
  ['a'.repeat(51), 'Folder name must be 1-50 characters'],
  ['Notes', 'Folder name can only contain lowercase letters, numbers, hyphens, and underscores'],
  ['my notes', 'Folder name can only contain lowercase letters, numbers, hyphens, and underscores'],
  ['notes-', 'Folder name cannot start or end with hyphens'],
  ['lpt5', 'Folder name uses a reserved system name'],
])('%j is no folder name: %s', (folderName, error) => {
  expect(validateFolderName(folderName)).toEqual({ valid: false, error });
  expect(validateFolderName('my_notes-2')).toEqual({ valid: true });
});

test('projects of early versions get folder names of their own, which stay', async () => {
  const projects = [
    { id: 'a', name: 'Notes' },
    { id: 'b', name: 'Other', folderName: 'notes' },
    { id: 'c', name: 'notes' },
  ];
  const index = await openIndex({ projects, categories: [], theme: 'dark' });
  const loaded = await index.loadProjectsIndex();
  // The second project already owns 'notes', so the first gets 'notes-2' although it comes earlier
  // in the list, and the third gets 'notes-3'.
  expect(loaded.projects.map(({ folderName }) => folderName)).toEqual(['notes-2', 'notes', 'notes-3']);
  // Loading has written the new names back; otherwise they could change with a later load.
  expect(JSON.parse(await readFile(index.path, 'utf8'))).toEqual(loaded);
  expect(loaded.theme).toBe('dark');
  expect(await index.getProjectFolderName('c')).toBe('notes-3');
});

test('a project that lost its name outlives the changes of others', async () => {
  const index = await openIndex({ projects: [{ id: 'a', folderName: 'boat' }] });
  // Even a change that alters nothing writes the whole index, so a project dropped while reading
  // would be lost here. The missing name is filled from the folder name.
  await index.updateProjectsIndex((current) => current);
  expect(await index.getProjectById('a')).toEqual({ id: 'a', name: 'boat', folderName: 'boat' });
});

// The first text is cut off in the middle of a value; the second is valid JSON but has no list of
// projects.
test.each(['{"projects": [{"id": "a", "na', '[]'])(
  'a damaged index (%s) reads as empty and is kept when a new one replaces it',
  async (damaged) => {
    const index = await openIndex(damaged);
    expect(await index.loadProjectsIndex()).toMatchObject({ projects: [] });
    await index.saveProjectsIndex({ projects: [{ id: 'b', name: 'New', folderName: 'new' }] });
    const kept = (await readdir(index.indexDir)).find((name) => name.includes('damaged'));
    expect(await readFile(join(index.indexDir, kept!), 'utf8')).toBe(damaged);
    expect(await index.getProjectById('b')).toMatchObject({ name: 'New' });
  },
);

test('a damaged index costs no project whose canvas is there', async () => {
  const trip = { id: 'a', name: 'Trip', folderName: 'trip', primaryGraphId: 'trip' };
  // The entry of 'trip' is complete, while 'b' breaks off and has no canvas to bring it back.
  const index = await openIndex(`{"projects": [${JSON.stringify(trip)}, {"id": "b", "na`);
  const graphs = join(index.indexDir, 'memories', 'Kestrelbay', 'source');
  await mkdir(graphs, { recursive: true });
  for (const name of ['trip.json', 'old-boats.json']) await writeFile(join(graphs, name), '{}');
  // Only the file name is left of this project, so its name comes from there, and it counts as
  // private.
  const boats = { name: 'Old boats', primaryGraphId: 'old-boats', isPrivate: true };
  // The second time it is read as it was mended.
  for (const _ of [1, 2]) expect(await index.loadProjectsIndex()).toMatchObject({ projects: [trip, boats] });
});

test('an index that cannot be read is neither empty nor replaced', async () => {
  const index = await openIndex();
  // A folder in place of the file makes reading fail with an error other than a missing file,
  // which must not pass for an empty index.
  await mkdir(index.path);
  await expect(index.loadProjectsIndex()).rejects.toThrow('EISDIR');
  await expect(index.saveProjectsIndex({ projects: [] })).rejects.toThrow('EISDIR');
  await expect(index.getProjectById('a')).rejects.toThrow('EISDIR');
});

test('changes that overlap all arrive', async () => {
  const index = await openIndex();
  const add = (project: ProjectEntry) =>
    index.updateProjectsIndex((current) => ({ ...current, projects: [...current.projects, project] }));
  // All three begin before any has finished. Each must see the result of the one before, or the
  // last write would leave a single project.
  await Promise.all(['a', 'b', 'c'].map((id) => add({ id, name: id, folderName: id })));
  const { projects } = await index.loadProjectsIndex();
  expect(projects.map(({ id }) => id)).toEqual(['a', 'b', 'c']);
});
