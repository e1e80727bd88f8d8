/*
 * Loads the features' modules side by side through dynamic imports and hands them on as one
 * object, keyed by the names in `ServiceModules`. A failed import either ends the whole load or
 * leaves its name undefined, depending on `DISPENSABLE`. That set and the optional marks in
 * `ServiceModules` state the same rule, once for the run and once for the compiler, so they have
 * to change together.
 */
import type { RequestHandler, Router } from 'express';
import type { DebugLog } from '#base/debug-log.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { BuildContextBundle } from '../memory/bundle/build-bundle.js';
import type { createMemoryInjector } from '../memory/injection/inject-memory-context.js';
import type { MemoryPipelineContext } from '../memory/pipeline-context.js';
import type { ProjectIndexOperations } from '../utils/canvas/projects/project-index-utils.js';
import type { KeystoneIndexUtils } from '../utils/knowledge/keystones/keystone-index.js';
import type { LocalInference } from '../utils/models/local-models/local-inference-types.js';
import type { OcrService } from '../utils/models/ocr/ocr-types.js';
import type { VisionSidecar } from '../utils/models/vision/vision-sidecar-types.js';
import type { StoragePathResolver } from '../utils/system/storage/storage-paths.js';
import type { AskedMembers, RouteContext } from './route-context.js';

/** What the composition takes of each feature's module. The server also runs without the optional ones. */
export type ServiceModules = {
  memoryPipeline: { createMemoryPipeline: (context: MemoryPipelineContext) => MemoryPipeline };
  keystoneCleanup: typeof import('../memory/keystone-cleanup.js');
  tools: typeof import('../utils/tools/catalogue/index.js');
  mcpServers: typeof import('../utils/tools/mcp-servers/index.js');
  notebook: typeof import('../utils/knowledge/notebook/notebook-manager.js');
  sync: typeof import('../utils/sync/phone/sync-engine.js');
  syncRoutes: typeof import('../routes/sync/index.js');
  memoryStore?: { MemoryManager: new (options: { baseMemoryPath: string }) => MemoryManager };
  projectIndex?: { createProjectIndex: () => ProjectIndexOperations };
  /**
   * The module's own exports serve as the utilities here; there is no factory to call, as there is
   * for `projectIndex`.
   */
  keystoneIndex?: KeystoneIndexUtils;

  localInference: { createLocalInference: (debugLog: DebugLog, modelsDir: string) => LocalInference };
  ocr?: { createOcr: (debugLog: DebugLog) => OcrService };
  visionSidecar?: {
    createVisionSidecar: (
      debugLog: DebugLog,
      options: { runtimeDir: string; modelsDir: string; onBeforeStart: () => Promise<void> },
    ) => VisionSidecar;
  };
  internalImages: {
    createInternalImageReader: (options: StoragePathResolver) => RouteContext['resolveInternalImage'];
  };
};

export type MemoryPipeline = Pick<RouteContext, 'saveConversationTurn'> & {
  injectMemoryContext: RequestHandler;
  tellMemories: ReturnType<typeof createMemoryInjector>['tellMemories'];
  observabilityRouter: Router;
  buildContextBundle: BuildContextBundle;
  /** Writes what is pending at once. */
  cleanup: () => unknown;
};

/**
 * The optional marks of `ServiceModules` carry over to this type, while `NonNullable` obliges a
 * loader that is given to deliver its module or reject, not to answer undefined.
 */
export type ServiceLoaders = {
  [Name in keyof ServiceModules]: () => Promise<NonNullable<ServiceModules[Name]>>;
};

/** Where each feature keeps what the server takes of it. */
const serviceLoaders = {
  // Each import sits in a function, so naming it here loads nothing yet. `satisfies` checks the
  // shape but keeps the real module types, which `Loaded` reads.
  memoryPipeline: () => import('../memory/context-bundle.js'),
  keystoneCleanup: () => import('../memory/keystone-cleanup.js'),
  tools: () => import('../utils/tools/catalogue/index.js'),
  mcpServers: () => import('../utils/tools/mcp-servers/index.js'),
  notebook: () => import('../utils/knowledge/notebook/notebook-manager.js'),
  memoryStore: () => import('#store/memory-manager.js'),
  projectIndex: () => import('../utils/canvas/projects/project-index.js'),
  keystoneIndex: () => import('../utils/knowledge/keystones/keystone-index.js'),
  localInference: () => import('../utils/models/local-models/local-inference.js'),
  ocr: () => import('../utils/models/ocr/ocr.js'),
  visionSidecar: () => import('../utils/models/vision/vision-sidecar.js'),
  internalImages: () => import('../utils/system/storage/internal-images.js'),
  sync: () => import('../utils/sync/phone/sync-engine.js'),
  syncRoutes: () => import('../routes/sync/index.js'),
} satisfies ServiceLoaders;

/**
 * The module as its file exports it, not the shape written in `ServiceModules`, so that
 * `AskedMembers` sees the parameters that the functions really declare.
 */
type Loaded<Name extends keyof typeof serviceLoaders> = Awaited<ReturnType<(typeof serviceLoaders)[Name]>>;

/** What the services ask for, checked like that of the route modules. */
export type MembersForServices = Pick<
  RouteContext,
  AskedMembers<
    | Loaded<'memoryPipeline'>['createMemoryPipeline']
    | Loaded<'tools'>['createToolCatalogue' | 'createToolExecutor']
  >
>;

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
  replacements: Partial<ServiceLoaders> = {},
): Promise<ServiceModules> {
  // Replacements are spread last and win by name: with `{ ocr: fake }` the real import of `ocr` is
  // never called. `map` starts every loader before anything is awaited, so no module may count on
  // another having been loaded first.
  const modules = Object.entries({ ...serviceLoaders, ...replacements }).map(async ([name, load]) => {
    try {
      return [name, await load()];
    } catch (error) {
      // A failure of `tools` is thrown on and rejects the whole load through `Promise.all`; one of
      // `ocr` ends here.
      if (!DISPENSABLE.has(name)) throw error;
      debugLog('[server] a service module could not be loaded');
      // The name stays as a key with an undefined value, so test the value, not whether the key
      // exists.
      return [name, undefined];
    }
  });
  // Each name got what its own file exports.
  return Object.fromEntries(await Promise.all(modules)) as ServiceModules;
}
