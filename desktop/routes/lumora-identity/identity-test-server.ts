import { existsSync } from 'node:fs';
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { Router } from 'express';
import { afterAll, vi } from 'vitest';
import type { JsonRecord } from '../../../src/shared/unknown-values.js';
import { startTestServer } from '../../server/test-server.js';
import { createLumoraIdentityRoutes } from './index.js';

export const KEYSTONES = 'memories/Lumora/keystones.json';
export const SELF_NOTES = 'self-notes.json';

const folders: string[] = [];
afterAll(() => Promise.all(folders.map((folder) => rm(folder, { recursive: true }))));

/** Answers what a model is asked in Lumora's name: a text, an error, or nothing at all. */
type Model = (question: JsonRecord & { prompt: string }) => unknown;

/** The identity routes over the profile "ada", beside which there is an empty one, "bob". */
export async function openIdentity(files: Record<string, unknown> = {}) {
  // The memory store tells of all that it does.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const dataRoot = await mkdtemp(join(tmpdir(), 'identity-'));
  folders.push(dataRoot);
  const locate = (path: string, profile = 'ada') => join(dataRoot, 'users', profile, path);
  const write = async (path: string, content: unknown) => {
    await mkdir(dirname(locate(path)), { recursive: true });
    await writeFile(locate(path), typeof content === 'string' ? content : JSON.stringify(content));
  };
  await mkdir(locate('memories'), { recursive: true });
  await mkdir(locate('', 'bob'), { recursive: true });
  for (const [path, content] of Object.entries(files)) await write(path, content);

  const questions: JsonRecord[] = [];
  let model: Model = () => '[]';
  const router = Router();
  router.post('/memo/generate', async (req, res) => {
    questions.push(req.body);
    const memo = await model({ ...req.body, prompt: req.body.messages[0].content });
    if (memo === null) req.socket.destroy();
    else if (typeof memo === 'number') res.status(memo).json({ error: 'Empty memo result' });
    else res.json({ memo: typeof memo === 'string' ? memo : JSON.stringify(memo), model: 'claude-opus-5' });
  });
  router.use(
    createLumoraIdentityRoutes({
      debugLog() {},
      KESTRELBAY_ROOT: dataRoot,
      resolvedPaths: { memoryPath: locate('memories'), projectsPath: '', codebasePath: '' },
    }),
  );
  const api = await startTestServer(router);

  return {
    ...api,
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
  return new Date(Date.now() - days * 24 * 60 * 60 * 1000).toISOString();
}
