/*
 * Runs the import of the Cursor logs through a real test server and checks what ends up in the
 * stored file. Each test writes a log for workspace w1, starts the import, waits until its
 * progress says it has stopped, and then reads the stored turns back. The server is shared by the
 * tests, while the log folder and the stored file are cleared before each one. The byte offset
 * that the import keeps beside the log decides what a second run reads.
 */
import { appendFile, mkdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { startTestServer } from '../../server/test-server.js';

const api = await startTestServer();
const logRoot = join(api.host.dataRoot, 'ZENTRI');
const log = join(logRoot, 'w1', 'all_turns_chronological.jsonl');
const offsetFile = join(logRoot, 'w1', '.kestrelbay_last_offset');
const stored = join(api.profileDir, 'memories', 'Cursor', 'imported', 'app.jsonl');
// Points the lookup of the logs at the test's data folder, where logRoot lies.
vi.stubEnv('APPDATA', api.host.dataRoot);

beforeEach(async () => {
  await rm(logRoot, { recursive: true, force: true });
  // Needs recursive, since one test puts a folder where this file belongs.
  await rm(stored, { recursive: true, force: true });
  await mkdir(dirname(log), { recursive: true });
  const workspaces = [{ workspaceId: 'w1', folderPath: 'C:\\code\\app' }];
  await writeFile(join(logRoot, 'workspaces_index.json'), JSON.stringify(workspaces));
});

/**
 * Counts on across the tests, so no two turns share a timestamp. Months count from 0 in Date.UTC,
 * so the first turn is at 08:01 on 2 October 2026.
 */
let minute = 0;
const turn = (content: unknown, rest: object = {}) => {
  minute += 1;
  const timestamp = new Date(Date.UTC(2026, 9, 2, 8, minute)).toISOString();
  return JSON.stringify({ role: 'user', content, timestamp, ...rest });
};

/**
 * The answer comes while the import still runs, so the progress is asked for repeatedly until
 * isRunning is false. The last progress is returned for the test to check.
 */
async function runImport(options = {}) {
  expect(await api.post('/import-cursor-log', options)).toMatchObject({
    status: 200,
    body: { message: 'Cursor import started in background', progress: { isRunning: true } },
  });
  return vi.waitFor(async () => {
    const { progress } = (await api.get('/import-cursor-log/progress')).body;
    expect(progress.isRunning).toBe(false);
    return progress;
  });
}

async function readStored(): Promise<{ id: string; content: string; tags: string[] }[]> {
  // Before anything is stored there is no file, which reads as an empty list.
  const text = await readFile(stored, 'utf8').catch(() => '');
  return text
    .split('\n')
    .filter(Boolean)
    .map((line) => JSON.parse(line));
}
const readTexts = async () => (await readStored()).map(({ content }) => content);

test('what is new in the logs is stored once, and shown as a job', async () => {
  // Indented by two spaces, this one record covers several lines, so reading line by line would
  // not be enough.
  const spread = JSON.stringify(
    JSON.parse(turn('Spread over lines', { role: 'assistant', modelId: 'gpt-5' })),
    null,
    2,
  );
  // None of these three may be stored: one is too short, one has the system role and one is
  // metadata.
  const notes = [
    turn('too short'),
    turn('How it is set up', { role: 'system' }),
    turn('Notes of it', { type: 'metadata' }),
  ];
  // Windows line ends, an empty line and a line that is no JSON stand between the turns.
  await writeFile(log, [turn('Why is it slow? 🐌'), '', 'chatter', ...notes, spread, ''].join('\r\n'));
  expect(await runImport()).toMatchObject({ status: 'completed', processed: 1, total: 1 });
  expect(await readStored()).toMatchObject([
    { content: 'Why is it slow? 🐌' },
    {
      content: 'Spread over lines',
      tags: ['source:cursor', 'cursor_workspace:w1', 'speaker:assistant', 'model:gpt-5', 'project:app'],
    },
  ]);
  // The offset counts bytes, not characters: the snail takes four bytes in UTF-8 but has a length
  // of 2 in a string.
  expect(Number(await readFile(offsetFile, 'utf8'))).toBe((await stat(log)).size);
  expect(await runImport()).toMatchObject({ status: 'completed', total: 0 });
  // The whole log is read again, yet the two stored turns must not double.
  expect(await runImport({ ignoreOffset: true })).toMatchObject({ status: 'completed', total: 1 });
  expect(await readStored()).toHaveLength(2);
  // A turn the user has deleted must stay away even when the log is read from its start.
  await api.post('/archived-memories/delete', { ids: [(await readStored())[0]!.id] });
  await runImport({ ignoreOffset: true });
  expect(await readTexts()).toEqual(['Spread over lines']);

  const { jobs } = (await api.get('/jobs')).body;
  expect(jobs).toContainEqual(expect.objectContaining({ type: 'import-cursor', status: 'completed' }));
});

test('a turn that is still being written is taken when it is complete', async () => {
  const [first, second] = [turn('The first turn'), turn('The second turn')];
  // The second turn stops after 30 characters with no line end, so the offset may not move past
  // it.
  await writeFile(log, `${first}\n${second.slice(0, 30)}`);
  await runImport();
  await appendFile(log, `${second.slice(30)}\n`);
  await runImport();
  expect(await readTexts()).toEqual(['The first turn', 'The second turn']);
});

test('a turn that a crash has cut short costs no other', async () => {
  // Here a line end follows the fragment, so it will never be completed and has to be skipped.
  await writeFile(log, `${turn('Cut short here').slice(0, 30)}\n${turn('The next turn')}\n`);
  await runImport();
  expect(await readTexts()).toEqual(['The next turn']);
});

test('a log that starts anew is read from its beginning', async () => {
  await writeFile(log, `${turn('A long turn of the old log')}\n`);
  await runImport();
  // The new log is shorter than the offset kept from the old one, which shows that the file was
  // replaced.
  await writeFile(log, `${turn('The new log')}\n`);
  await runImport();
  expect(await readTexts()).toEqual(['A long turn of the old log', 'The new log']);
});

test('what cannot be stored is tried again', async () => {
  await writeFile(log, `${turn('The first turn')}\n${turn('The second turn')}\n`);
  // A folder in place of the file makes writing fail with EISDIR. The offset must stay where it
  // was, or the next run would miss both turns.
  await mkdir(stored, { recursive: true });
  expect(await runImport()).toMatchObject({ status: 'error', error: expect.stringContaining('EISDIR') });
  await rm(stored, { recursive: true });
  await runImport();
  expect(await readTexts()).toEqual(['The first turn', 'The second turn']);
});

test('one import runs at a time, and none without logs', async () => {
  await rm(logRoot, { recursive: true });
  const answers = await Promise.all([1, 2].map(() => api.post('/import-cursor-log')));
  // Either request may win, so the two statuses are sorted before they are compared.
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 409]);
  await vi.waitFor(async () => {
    expect((await api.get('/import-cursor-log/progress')).body.progress.status).toBe('not_found');
  });
});
