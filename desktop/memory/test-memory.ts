import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { afterAll, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { MemoryManager } from '#store/memory-manager.js';
import type { FoundMemory } from '#store/search/search-memories.js';
import { createTestHost } from '../server/test-host.js';
import type { SettingsValues } from '../settings/settings.js';
import type { FakeProvider } from '../testing/fake-provider.js';
import { createProjectIndex } from '../utils/canvas/projects/project-index.js';
import * as keystoneIndexUtils from '../utils/knowledge/keystones/keystone-index.js';
import { createTestWriter } from '../utils/models/model-policy/test-writer.js';
import { addPartnership } from '../utils/system/profiles/partnerships.js';
import { createMemoryPipeline } from './context-bundle.js';
import type { MemoryPipelineContext } from './pipeline-context.js';

type TestMemoryOptions = {
  settings?: Partial<SettingsValues>;
  /** Paths in the folder of all profiles; the pipeline is that of "tester", whose partner is "ada". */
  files?: Record<string, unknown>;
  /** Without it, every embedded memory is as like the message as can be. */
  search?: (query: string) => FoundMemory[];
  services?: Partial<MemoryPipelineContext>;
  /** Where the providers' stand-in answers. */
  baseUrls?: FakeProvider['baseUrls'];
};

/** A memory pipeline over a real profile, on Christmas Eve 2026. */
export async function createTestMemory(options: TestMemoryOptions = {}) {
  const { settings, files = {}, search, services, baseUrls } = options;
  // The store tells of all that it does.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const host = await createTestHost();
  const profilesDir = join(host.dataRoot, 'users');
  const profileDir = join(profilesDir, 'tester');
  for (const [path, content] of Object.entries(files)) {
    await mkdir(dirname(join(profilesDir, path)), { recursive: true });
    await writeFile(join(profilesDir, path), JSON.stringify(content));
  }
  await addPartnership(host.settings, { human: 'tester', agent: 'ada' }, new Date());
  if (settings) await host.settings.saveSettings(settings);

  const memoryPath = join(profileDir, 'memories');
  const memoryManager = new MemoryManager({
    baseMemoryPath: memoryPath,
    skipMigrations: true,
    embeddingProviderFactory: () => async () => [[1]],
  });
  const clock = createTestClock(Date.UTC(2026, 11, 24, 12));
  const { writeText, usage } = createTestWriter({ getSettings: () => host.settings.getSettings(), baseUrls });
  const context: MemoryPipelineContext = {
    debugLog() {},
    reportDiagnosticsError() {},
    settingsManager: host.settings,
    memoryManager: Object.assign(
      memoryManager,
      search && { vectorSearch: async (query: string) => search(query) },
    ),
    keystoneIndexUtils,
    projectIndexUtils: createProjectIndex({ indexDir: profileDir }),
    resolvedPaths: { memoryPath, projectsPath: join(profileDir, 'projects'), codebasePath: '' },
    getKeystoneBaseDir: () => memoryPath,
    KESTRELBAY_ROOT: host.dataRoot,
    activeProfileId: 'tester',
    logsDir: join(profileDir, 'logs'),
    writeText,
    lastPayloadInspection: { memory: null, request: null, timestamp: null },
    getBuiltInTools: () => [{ name: 'get_timeline' }, { name: 'search_project_graphs' }],
    clock,
    ...services,
  };
  const pipeline = createMemoryPipeline(context);
  closers.push(async () => {
    await pipeline.cleanup();
    await memoryManager.close();
    await host.remove();
  });
  return { ...context, pipeline, clock, profileDir, usage };
}

const closers: (() => Promise<void>)[] = [];
afterAll(async () => {
  for (const close of closers) await close();
});
