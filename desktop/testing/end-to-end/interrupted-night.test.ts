import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import type { MemoryEntry } from '#store/records/memory-entry.js';
import { startFakeProvider } from '../fake-provider.js';
import { type BuiltApplication, moveInto, startBuiltApplication } from './built-application.js';

const CONVERSATIONS = 400;

const folder = await mkdtemp(join(tmpdir(), 'night-'));
const home = await moveInto(folder);
const provider = await startFakeProvider();
const profileDir = join(home.dataRoot, 'users', 'alice');
const conversationsDir = join(profileDir, 'memories', 'Kestrelbay', 'conversations');
const notesPath = join(profileDir, 'self-notes.json');
await mkdir(conversationsDir, { recursive: true });
await writeFile(join(home.userDataDir, 'settings.json'), JSON.stringify({ activeProfileId: 'alice' }));

let application: BuiltApplication | undefined;
afterAll(async () => {
  await application?.pullThePlug();
  await provider.stop();
  await rm(folder, { recursive: true, maxRetries: 3 });
});

/** In each conversation, something was said twice. */
function writeConversation(number: number): Promise<void> {
  const turn = (minute: number, text: string): MemoryEntry => ({
    id: `${number}-${minute}`,
    type: 'conversation',
    timestamp: new Date(Date.UTC(2026, 0, 1, 0, minute)).toISOString(),
    content: `User: ${text} ${number}?\n\nAssistant: That is what I would do as well.`,
    tags: ['provider:anthropic'],
  });
  const turns = [
    turn(0, 'Shall I sail on day'),
    turn(1, 'Shall I sail on day'),
    turn(2, 'Shall I row on day'),
  ];
  const lines = turns.map((entry) => `${JSON.stringify(entry)}\n`);
  return writeFile(join(conversationsDir, `talk_${number}.jsonl`), lines.join(''));
}

async function readMemories(): Promise<MemoryEntry[]> {
  const names = await readdir(conversationsDir);
  const files = names
    .filter((name) => name.endsWith('.jsonl'))
    .map((name) => readFile(join(conversationsDir, name), 'utf8'));
  const lines = (await Promise.all(files)).flatMap((text) => text.split('\n').filter(Boolean));
  return lines.map((line) => JSON.parse(line));
}

const countArchived = async () =>
  (await readMemories()).filter(({ tags }) => tags?.includes('dream:archived')).length;

async function startNight() {
  application = startBuiltApplication(home, provider.env);
  const api = await application.connect();
  await api('/settings/keys', { anthropicApiKey: 'sk-ant-test-4711' });
  const answer = await api('/jobs/start', { type: 'dream-cycle', options: { llmScoring: false } });
  const { job } = await answer.json();
  return async () => (await (await api(`/jobs/${job.id}`)).json()).job;
}

test('a night that a power cut has ended loses no memory, and the next one goes on', async () => {
  for (let number = 0; number < CONVERSATIONS; number++) await writeConversation(number);
  const texts = (entries: MemoryEntry[]) => entries.map(({ id, content }) => `${id} ${content}`).sort();
  const before = texts(await readMemories());
  const waiting = { interval: 5 };

  await startNight();
  await vi.waitUntil(async () => (await countArchived()) > 0, waiting);
  await application!.pullThePlug();
  expect(await countArchived()).toBeLessThan(CONVERSATIONS);
  expect(texts(await readMemories())).toEqual(before);

  await startNight();
  const readNotes = async () => JSON.parse(await readFile(notesPath, 'utf8').catch(() => '{}')).anthropic;
  await vi.waitUntil(readNotes, waiting);
  await application!.pullThePlug();
  const notes = await readNotes();
  expect(notes).toHaveLength(1);

  const readJob = await startNight();
  await vi.waitUntil(async () => (await readJob()).status === 'completed', waiting);
  const after = await readMemories();
  expect(texts(after)).toEqual(before);
  const archived = after.filter(({ tags }) => tags?.includes('dream:archived'));
  expect(archived.map(({ id }) => id).sort()).toEqual(
    Array.from({ length: CONVERSATIONS }, (_, number) => `${number}-0`).sort(),
  );
  expect(archived.every(({ tags }) => tags?.includes('dream:reason:duplicate'))).toBe(true);
  // The note was paid for, and is not written again.
  expect(await readNotes()).toEqual(notes);
});
