/*
 * Starts the identity routes on a temporary data folder, with a real memory store and a scripted
 * model. Files are written before the store and the server open, so both find them in place. A
 * test steers the model through answerWith and sees what it was asked in questions, while read and
 * write go straight to the files. Folders and stores are collected in module-wide lists and
 * cleared away after the last test.
 */
import { existsSync } from 'node:fs';
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, vi } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { MemoryManager } from '#store/memory-manager.js';
import { startTestServer } from '../../server/test-server.js';
import { createConversationStore } from '../../utils/assistant/lumora-conversations/conversation-store.js';
import { createTestErrands } from '../../utils/jobs/errands/test-errands.js';
import type { WriteMemo } from '../../utils/models/memos/write-memo.js';
import { createLumoraIdentityRoutes } from './index.js';

export const KEYSTONES = 'memories/Lumora/keystones.json';
export const SELF_NOTES = 'self-notes.json';

const folders: string[] = [];
const stores: MemoryManager[] = [];
afterAll(async () => {
  // The stores are closed first, as one that is still open could use files in a folder that is
  // being deleted.
  await Promise.all(stores.map((store) => store.close()));
  await Promise.all(folders.map((folder) => rm(folder, { recursive: true })));
});

/** Answers what a model is asked in Lumora's name: a text, what is to be written as JSON, or why the call failed. */
type Model = (question: JsonRecord & { prompt: string }) => unknown;

/** The identity routes over the profile "ada", beside which there is an empty one, "bob". */
export async function openIdentity(files: Record<string, unknown> = {}) {
  // The memory store tells of all that it does.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const dataRoot = await mkdtemp(join(tmpdir(), 'identity-'));
  folders.push(dataRoot);
  const locate = (path: string, profile = 'ada') => join(dataRoot, 'users', profile, path);
  // Strings go into the file unchanged, which lets tests write broken JSON; everything else is
  // serialised.
  const write = async (path: string, content: unknown) => {
    await mkdir(dirname(locate(path)), { recursive: true });
    await writeFile(locate(path), typeof content === 'string' ? content : JSON.stringify(content));
  };
  // The memories folder has to exist even when no files are given, for the active profile is found
  // through it.
  await mkdir(locate('memories'), { recursive: true });
  await mkdir(locate('', 'bob'), { recursive: true });
  for (const [path, content] of Object.entries(files)) await write(path, content);

  const questions: JsonRecord[] = [];
  // Until a test sets an answer, the model returns an empty list.
  let model: Model = () => '[]';
  const writeMemo: WriteMemo = async (request) => {
    // The question is kept before it is answered, so failed calls are counted as well.
    questions.push(request);
    // The model is looked up at each call, so answerWith also takes effect after the server has
    // started.
    const answer = await model({ ...request, prompt: String(request.messages[0]?.content) });
    // Tests return an Error instead of throwing it; here it becomes the rejection a failed call
    // would give.
    if (answer instanceof Error) throw answer;
    const memo = typeof answer === 'string' ? answer : JSON.stringify(answer);
    return { memo, provider: 'anthropic', model: 'claude-opus-5' };
  };
  const memoryManager = new MemoryManager({ baseMemoryPath: locate('memories'), skipMigrations: true });
  stores.push(memoryManager);
  const api = await startTestServer(
    createLumoraIdentityRoutes({
      debugLog() {},
      errands: createTestErrands(),
      KESTRELBAY_ROOT: dataRoot,
      lumoraConversations: createConversationStore({ memoryPath: locate('memories'), debugLog() {} }),
      memoryManager,
      resolvedPaths: { memoryPath: locate('memories'), projectsPath: '', codebasePath: '' },
      writeMemo,
    }),
  );

  return {
    ...api,
    memoryManager,
    write,
    read: async (path: string, profile?: string) => JSON.parse(await readFile(locate(path, profile), 'utf8')),
    readText: (path: string) => readFile(locate(path), 'utf8'),
    exists: (path: string) => existsSync(locate(path)),
    questions,
    answerWith: (next: Model) => {
      model = next;
    },
  };
}

export function daysAgo(days: number): string {
  // Fractions are allowed: 6.9 and 7.1 days lie on either side of a week.
  return new Date(Date.now() - days * 24 * 60 * 60 * 1000).toISOString();
}
