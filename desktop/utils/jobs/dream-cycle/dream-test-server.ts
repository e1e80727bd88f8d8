import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { Router } from 'express';
import { afterAll, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { DAY_MS } from '#shared/values/durations.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { MemoryManager } from '#store/memory-manager.js';
import type { MemoryEntry } from '#store/records/memory-entry.js';
import { createJobRoutes } from '../../../routes/jobs/index.js';
import { createKeystoneRoutes } from '../../../routes/keystones/index.js';
import { createTestHost } from '../../../server/test-host.js';
import { startTestServer } from '../../../server/test-server.js';
import type { SettingsValues } from '../../../settings/settings.js';
import * as keystoneIndexUtils from '../../knowledge/keystones/keystone-index.js';
import { createKeystoneProposer } from '../../knowledge/keystones/propose-keystone.js';
import { createNotebookManager } from '../../knowledge/notebook/notebook-manager.js';
import type { MemoRequest, WriteMemo } from '../../models/memos/write-memo.js';
import { createProfileRegistry } from '../../system/profiles/profile-registry.js';
import { createTestErrands } from '../errands/test-errands.js';
import { createNotificationStore } from '../notifications/notification-store.js';

type Question = Pick<MemoRequest, 'feature' | 'targetGenus' | 'signal'> & { system: string; prompt: string };
/** A text, or what is to be written as JSON; an error where the call fails. */
type Answer = unknown;

type DreamWorld = {
  memories?: MemoryEntry[];
  /** Paths in the profile's folder. */
  files?: Record<string, unknown>;
  settings?: Partial<SettingsValues>;
  /** By feature, what the model says. Without one, it says nothing. */
  answers?: Record<string, Answer | ((question: Question) => Answer)>;
  /** What begins by itself begins when the test lets this time pass. */
  clock?: ReturnType<typeof createTestClock>;
};

const closers: (() => Promise<void>)[] = [];
afterAll(async () => {
  for (const close of closers) await close();
});

/** The background jobs over a real profile, with a model that says what it is told to. */
export async function openDream({
  memories = [],
  files = {},
  settings = {},
  answers = {},
  clock = createTestClock(Date.now()),
}: DreamWorld) {
  // The store tells of all that it does.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const host = await createTestHost();
  await host.settings.saveSettings(settings);
  const profileDir = join(host.dataRoot, 'users', 'tester');
  const memoryPath = join(profileDir, 'memories');
  const write = async (path: string, content: unknown) => {
    await mkdir(dirname(join(profileDir, path)), { recursive: true });
    await writeFile(join(profileDir, path), typeof content === 'string' ? content : JSON.stringify(content));
  };
  await write(
    'memories/global/2026-01.jsonl',
    memories.map((entry) => `${JSON.stringify(entry)}\n`).join(''),
  );
  for (const [path, content] of Object.entries(files)) await write(path, content);

  const profilesRoot = join(host.dataRoot, 'users');
  const registry = createProfileRegistry({ profilesRoot });
  await registry.create({ id: 'tester', name: 'Tester' });
  const notebookManager = createNotebookManager({
    runtimeProfileRegistry: registry,
    getActiveDataRoot: () => profileDir,
  });
  const memoryManager = new MemoryManager({
    baseMemoryPath: memoryPath,
    skipMigrations: true,
    // Nothing is like anything else.
    embeddingProviderFactory: () => async () => [[]],
  });
  closers.push(async () => {
    await memoryManager.close();
    await host.remove();
  });
  const getKeystoneBaseDir = () => memoryPath;
  const notifications = createNotificationStore();
  const debugLogPath = join(host.dataRoot, 'logs', 'debug.log');

  const questions: Question[] = [];
  const writeMemo: WriteMemo = async ({ feature, targetGenus, messages, signal }) => {
    const [system, prompt] = messages.map(({ content }) => String(content));
    const question = { feature, targetGenus, system: system!, prompt: prompt! };
    questions.push(question);
    const given = answers[feature];
    const answer = typeof given === 'function' ? await given({ ...question, signal }) : (given ?? '');
    signal?.throwIfAborted();
    if (answer instanceof Error) throw answer;
    const memo = typeof answer === 'string' ? answer : JSON.stringify(answer);
    return { memo, model: 'm-1', provider: 'google' };
  };
  const router = Router().use(
    createKeystoneRoutes({
      debugLog() {},
      recordChange() {},
      memoryManager,
      keystoneIndexUtils,
      getKeystoneBaseDir,
      proposeKeystone: createKeystoneProposer({ memoryManager, getKeystoneBaseDir }),
    }),
    createJobRoutes({
      clock,
      desktopApp: host.shell.app,
      getProfileDir: () => join(host.dataRoot, 'profile'),
      windowTopics: host.shell.windowTopics,
      errands: createTestErrands(),
      reloadAnswers() {},
      debugLog() {},
      debugLogPath,
      KESTRELBAY_ROOT: host.dataRoot,
      memoryManager,
      notebookManager,
      notificationStore: notifications,
      settingsManager: host.settings,
      activeProfileId: 'tester',
      resolvedPaths: { memoryPath, projectsPath: '', codebasePath: '' },
      writeMemo,
    }),
  );
  const api = await startTestServer(router);

  async function start(options: JsonRecord = {}, type = 'dream-cycle'): Promise<string> {
    return (await api.post('/jobs/start', { type, options })).body.job.id;
  }

  /** Answers how the job has ended, with its log as one text. */
  async function untilOver(id: string) {
    return vi.waitUntil(
      async () => {
        const { job } = (await api.get(`/jobs/${id}`)).body;
        const log: string = job.logs.map(({ message }: { message: string }) => message).join('\n');
        return /^(completed|failed|cancelled)$/.test(job.status) && { ...job, log };
      },
      { timeout: 60_000, interval: 20 },
    );
  }

  return {
    ...api,
    memoryManager,
    notebookManager,
    notifications,
    questions,
    answers,
    settings: host.settings,
    desktopApp: host.shell.app,
    start,
    untilOver,
    /** To be called by a model that is asked, which then says nothing. */
    async cancel(): Promise<string> {
      const [job] = (await api.get('/jobs')).body.jobs;
      await api.post(`/jobs/${job.id}/cancel`);
      return '';
    },
    run: async (options?: JsonRecord, type?: string) => untilOver(await start(options, type)),
    write,
    readText: (path: string) => readFile(join(profileDir, path), 'utf8'),
    read: async (path: string) => JSON.parse(await readFile(join(profileDir, path), 'utf8')),
    readLog: (name: string) => readFile(join(host.dataRoot, 'logs', name), 'utf8'),
    writeLog: (name: string, text: string) => writeFile(join(host.dataRoot, 'logs', name), text),
    readTags: async () =>
      Object.fromEntries((await memoryManager.getMemories()).map(({ id, tags = [] }) => [id, tags])),
  };
}

export function daysAgo(days: number): string {
  return new Date(Date.now() - days * DAY_MS).toISOString();
}
