import type { DebugLog } from '../../src/backend/base/debug-log.js';
import type { MemoryManager } from '../../src/backend/common/memory-manager.js';
import type { ProfileRegistry } from '../utils/profiles/profile-registry.js';
import type { ScheduledTasksModule } from '../utils/scheduled-tasks/scheduled-task-types.js';
import type { TimelineEvent } from '../utils/timeline/timeline-events.js';
import type { ProjectIndexOperations } from './project-index.js';
import type { RouteContext } from './route-context.js';
import type { ServerHost } from './server-host.js';
import type {
  CreateGlobalExecuteTool,
  KeystoneIndex,
  LocalInference,
  MemoryPipeline,
  NotebookManager,
  OcrService,
  ResolveInternalImage,
  VisionSidecar,
} from './service-types.js';

/** What the composition takes of each feature's module. */
export type ServiceModules = {
  memoryStore: { MemoryManager: new (options: { baseMemoryPath: string }) => MemoryManager };
  projectIndex: { createProjectIndex(): ProjectIndexOperations };
  keystoneIndex: KeystoneIndex;
  memoryPipeline: { createMemoryPipeline(context: RouteContext): MemoryPipeline };
  keystoneCleanup: {
    cleanupGhostKeystones(
      context: Pick<RouteContext, 'memoryManager' | 'keystoneIndexUtils' | 'getKeystoneBaseDir' | 'debugLog'>,
    ): Promise<unknown>;
  };
  localInference: { createLocalInference(debugLog: DebugLog, modelsDir: string): LocalInference };
  ocr: { createOcr(debugLog: DebugLog, folders: { langPath: string; cachePath: string }): OcrService };
  visionSidecar: {
    createVisionSidecar(
      debugLog: DebugLog,
      options: { runtimeDir: string; modelsDir: string; onBeforeStart: () => Promise<void> },
    ): VisionSidecar;
  };
  tools: {
    /** The members that the routes get: the catalogue, its filters and the calls to users' MCP servers. */
    createToolCatalogue(context: RouteContext): Partial<RouteContext>;
    createToolExecutor(context: RouteContext): { createGlobalExecuteTool: CreateGlobalExecuteTool };
  };
  imports: { createImportRoutines(context: RouteContext): Partial<RouteContext> };
  notebook: {
    createNotebookManager(options: {
      runtimeProfileRegistry: ProfileRegistry;
      getActiveDataRoot: () => string;
      debugLog: DebugLog;
    }): NotebookManager;
  };
  storagePaths: {
    createStoragePathResolver(context: Pick<RouteContext, 'resolvedPaths' | 'projectIndexUtils'>): {
      resolveStoragePath: (...args: never[]) => unknown;
    };
  };
  internalImages: {
    createInternalImageReader(options: {
      resolveStoragePath: (...args: never[]) => unknown;
    }): ResolveInternalImage;
  };
  sync: { createSyncEngine(context: RouteContext, extras: SyncEngineExtras): object };
  scheduledTasks: ScheduledTasksModule;
  mcpServers: { McpServerManager: object; startMcpServer(host: ServerHost): Promise<void> };
};

type SyncEngineExtras = {
  appVersion: string;
  buildContextBundle?: MemoryPipeline['buildContextBundle'];
  getTimeline: () => Promise<TimelineEvent[]>;
};

export type ServiceLoaders = { [Name in keyof ServiceModules]?: () => Promise<ServiceModules[Name]> };

/** Where each feature keeps what the server takes of it. */
const builtFeatures: ServiceLoaders = {
  memoryStore: () => import('../../src/backend/common/memory-manager.js'),
  projectIndex: () => import('../utils/projects/project-index.js'),
  keystoneIndex: () => import('../utils/keystones/keystone-index.js'),
  memoryPipeline: () => import('../memory/context-bundle.js'),
  keystoneCleanup: () => import('../memory/keystone-cleanup.js'),
  tools: () => import('../utils/tools/index.js'),
  storagePaths: () => import('../utils/storage/storage-paths.js'),
  mcpServers: () => import('../utils/mcp-servers/index.js'),
};

/** Features that are still to come join by adding their file, and move to the list above. */
const comingFeatures: { [Name in keyof ServiceModules]?: Record<string, () => Promise<unknown>> } = {
  localInference: import.meta.glob('../utils/local-models/local-inference.ts'),
  ocr: import.meta.glob('../utils/ocr/ocr.ts'),
  visionSidecar: import.meta.glob('../utils/vision/vision-sidecar.ts'),
  imports: import.meta.glob('../utils/imports/index.ts'),
  notebook: import.meta.glob('../utils/notebook/notebook-manager.ts'),
  internalImages: import.meta.glob('../utils/storage/internal-images.ts'),
  sync: import.meta.glob('../utils/sync/sync-engine.ts'),
  scheduledTasks: import.meta.glob('../utils/scheduled-tasks/index.ts'),
};

/** The server does without these when they cannot be loaded. */
const DISPENSABLE: ReadonlySet<string> = new Set([
  'memoryStore',
  'projectIndex',
  'keystoneIndex',
  'ocr',
  'visionSidecar',
]);

/** Loads them all at once: one after the other they would cost most of the start's time. */
export async function loadServiceModules(
  debugLog: DebugLog,
  replacements: ServiceLoaders = {},
): Promise<Partial<ServiceModules>> {
  const loaders = Object.entries({ ...findComingFeatures(), ...builtFeatures, ...replacements });
  const modules = loaders.map(async ([name, load]) => {
    try {
      return [name, await load?.()];
    } catch (error) {
      if (!DISPENSABLE.has(name)) throw error;
      debugLog('[server] a service module could not be loaded');
      return [name, undefined];
    }
  });
  // Each name got what its own file exports.
  return Object.fromEntries(await Promise.all(modules)) as Partial<ServiceModules>;
}

function findComingFeatures(): Record<string, (() => Promise<unknown>) | undefined> {
  return Object.fromEntries(
    Object.entries(comingFeatures).map(([name, files]) => [name, Object.values(files)[0]]),
  );
}
