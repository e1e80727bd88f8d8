import type { Router } from 'express';
import { getActiveDataRoot, getDataFolders } from '../../src/backend/base/paths/data-root.js';
import { createNotebookResolver } from '../utils/notebook/notebook-resolver.js';
import { createProfileRegistry } from '../utils/profiles/profile-registry.js';
import { routingLog } from '../utils/routing-log/routing-log.js';
import { createSyncLanController } from '../utils/sync/lan-sync.js';
import { listTimelineEvents } from '../utils/timeline/timeline-events.js';
import { createUsageLog } from '../utils/usage-log/usage-log.js';
import { openMemoryStore } from './memory-store.js';
import { createFallbackProjectIndex, summarizeProjects, withWorkspaces } from './project-index.js';
import type { RouteContext } from './route-context.js';
import type { ServiceModules } from './service-modules.js';
import type { MemoryPipeline } from './service-types.js';

// Steps of the composition. Each adds its services to the context, as far as their feature exists.

type Modules = Partial<ServiceModules>;

export function openStores(context: RouteContext, modules: Modules): void {
  const { KESTRELBAY_ROOT, resolvedPaths, debugLog } = context;
  const projectIndexUtils = withWorkspaces(
    modules.projectIndex?.createProjectIndex() ?? createFallbackProjectIndex(KESTRELBAY_ROOT),
  );
  context.projectIndexUtils = projectIndexUtils;
  context.memoryManager = openMemoryStore({
    module: modules.memoryStore,
    baseMemoryPath: resolvedPaths.memoryPath,
    getActiveProjects: () => summarizeProjects(projectIndexUtils),
    debugLog,
  });
  context.keystoneIndexUtils = modules.keystoneIndex;
}

export function openLedgers(context: RouteContext): void {
  const { debugLog, getProfileDir } = context;
  context.usageLog = createUsageLog({ debugLog, getProfileDir });
  try {
    routingLog.init({ dir: getProfileDir(), debugLog });
  } catch {
    debugLog('[server] routing decisions are not recorded');
  }
}

export function startMemoryPipeline(context: RouteContext, modules: Modules): MemoryPipeline | undefined {
  const pipeline = modules.memoryPipeline?.createMemoryPipeline(context);
  context.saveConversationTurn = pipeline?.saveConversationTurn;
  if (pipeline) context.desktopApp.on('before-quit', () => pipeline.cleanup());
  return pipeline;
}

/** Before the first router, since some only list the tools. */
export function openToolCatalogue(context: RouteContext, { tools, mcpServers, imports }: Modules): void {
  Object.assign(context, tools?.createToolCatalogue(context), imports?.createImportRoutines(context));
  context.McpServerManager = mcpServers?.McpServerManager;
}

/** After the stores that the tools work on. */
export function createToolExecutor(context: RouteContext, { tools }: Modules): void {
  context.createGlobalExecuteTool = tools?.createToolExecutor(context).createGlobalExecuteTool;
}

export function createNotebook(context: RouteContext, { notebook }: Modules): void {
  const { KESTRELBAY_ROOT, activeProfileId, debugLog, memoryManager } = context;
  context.notebookManager = notebook?.createNotebookManager({
    runtimeProfileRegistry: createProfileRegistry({
      profilesRoot: getDataFolders(KESTRELBAY_ROOT).PROFILES_ROOT,
    }),
    getActiveDataRoot: () => getActiveDataRoot(KESTRELBAY_ROOT),
    debugLog,
  });
  const { notebookManager } = context;
  if (!notebookManager || !('setNotebookResolver' in memoryManager)) return;
  memoryManager.setNotebookResolver(createNotebookResolver({ notebookManager, activeProfileId }));
}

export function createImageReader(context: RouteContext, { storagePaths, internalImages }: Modules): void {
  context.resolveInternalImage =
    storagePaths &&
    internalImages?.createInternalImageReader(storagePaths.createStoragePathResolver(context));
}

export function createPhoneSync(
  context: RouteContext,
  { sync }: Modules,
  links: {
    createSyncRoutes?: (context: { lanMode: true } & Partial<RouteContext>) => Router;
    memoryPipeline?: MemoryPipeline;
  },
): void {
  const { desktopApp, settingsManager, memoryManager, debugLog } = context;
  const { createSyncRoutes, memoryPipeline } = links;
  const syncEngine = sync?.createSyncEngine(context, {
    appVersion: desktopApp.version,
    buildContextBundle: memoryPipeline?.buildContextBundle,
    getTimeline: () => listTimelineEvents(memoryManager),
  });
  context.syncEngine = syncEngine;
  if (!syncEngine || !createSyncRoutes) return;

  const lanController = createSyncLanController({
    settingsManager,
    createDeviceRoutes: () => createSyncRoutes({ debugLog, syncEngine, lanMode: true }),
  });
  context.lanController = lanController;
  desktopApp.on('before-quit', () => lanController.close());
}
