import { dirname, join } from 'node:path';
import { MemoryManager } from '#store/memory-manager.js';
import { createMemoryPipeline } from '../../memory/context-bundle.js';
import { createTestHost } from '../../server/test-host.js';
import { createProjectIndex } from '../../utils/canvas/projects/project-index.js';
import { averageMs, type Measure } from './measures.js';

/** What memory adds to the wait for a chat's answer, with a turn saved between the requests. */
export async function measureContextBundle(memoryPath: string): Promise<Measure[]> {
  const host = await createTestHost();
  const memoryManager = new MemoryManager({
    baseMemoryPath: memoryPath,
    skipMigrations: true,
    // The model's own time does not count.
    embeddingProviderFactory: () => async () => [Array.from({ length: 384 }, (_, place) => Math.sin(place))],
  });
  const pipeline = createMemoryPipeline({
    debugLog() {},
    reportDiagnosticsError() {},
    settingsManager: host.settings,
    memoryManager,
    projectIndexUtils: createProjectIndex({ indexDir: dirname(memoryPath) }),
    resolvedPaths: { memoryPath, projectsPath: '', codebasePath: '' },
    getKeystoneBaseDir: () => memoryPath,
    KESTRELBAY_ROOT: host.dataRoot,
    activeProfileId: 'tester',
    logsDir: join(host.dataRoot, 'logs'),
    writeText: () => Promise.reject(new Error('No model takes part in this')),
    getBuiltInTools: () => [],
    lastPayloadInspection: { memory: null, request: null, timestamp: null },
  });
  const request = { projectId: 'proj_7', threadId: 'thread-1', userMessage: 'Which trains run in May?' };
  await pipeline.buildContextBundle(request);

  let buildingMs = 0;
  const runs = 20;
  for (let run = 0; run < runs; run++) {
    await memoryManager.addMemory({ type: 'conversation', content: `Turn ${run} about trains`, tags: [] });
    buildingMs += await averageMs(1, () => pipeline.buildContextBundle(request));
  }
  await pipeline.cleanup();
  await host.remove();
  return [{ name: 'context bundle of a chat', value: buildingMs / runs, unit: 'ms', target: 150 }];
}
