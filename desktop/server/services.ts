import { dirname, join } from 'node:path';
import { getActiveDataRoot, getDataFolders } from '#base/paths/data-root.js';
import { openMemoryStore } from '../memory/open-memory-store.js';
import { createChangeRegistry } from '../utils/agents/change-registry/change-registry.js';
import { createHelpSearch } from '../utils/assistant/help-search/help-search.js';
import { createConversationStore } from '../utils/assistant/lumora-conversations/conversation-store.js';
import { createLumoraStreamer } from '../utils/assistant/lumora-streaming/lumora-streamer.js';
import { createLumoraTools } from '../utils/assistant/lumora-tools/lumora-tools.js';
import {
  createFallbackProjectIndex,
  summarizeProjects,
} from '../utils/canvas/projects/fallback-project-index.js';
import { withWorkspaces } from '../utils/canvas/projects/project-index-utils.js';
import { createNews } from '../utils/feeds/news/news.js';
import { createTwitterTrends } from '../utils/feeds/twitter-trends/twitter-trends.js';
import { createImportHelpers } from '../utils/imports/conversions/conversions.js';
import { createErrands } from '../utils/jobs/errands/errands.js';
import { forgetCopies } from '../utils/knowledge/keystones/forget-copies.js';
import { createKeystoneProposer } from '../utils/knowledge/keystones/propose-keystone.js';
import { createNotebookResolver } from '../utils/knowledge/notebook/notebook-resolver.js';
import { listTimelineEvents } from '../utils/knowledge/timeline/timeline-events.js';
import { createKeptAnswers } from '../utils/models/chat/kept-answers.js';
import { createMemoWriter } from '../utils/models/memos/write-memo.js';
import { createTextWriter } from '../utils/models/model-policy/write-text.js';
import { routingLog } from '../utils/models/routing-log/routing-log.js';
import { createIdeaStore } from '../utils/profile/ideas/idea-store.js';
import { createInterests } from '../utils/profile/interests/interests.js';
import { createTodoStore } from '../utils/profile/todos/todo-store.js';
import { createSyncLanController } from '../utils/sync/phone/lan-sync.js';
import { createActivityLog } from '../utils/system/activity-log/activity-log.js';
import { createProfileRegistry } from '../utils/system/profiles/profile-registry.js';
import { onStorageChange } from '../utils/system/storage/change-file.js';
import { createStoragePathResolver } from '../utils/system/storage/storage-paths.js';
import { createUserConsent } from '../utils/tools/consent/user-consent.js';
import type { StartContext } from './create-context.js';
import { createLocalModelServices } from './local-model-services.js';
import { createAnswerReloader } from './reload-answers.js';
import type { RouteContext } from './route-context.js';
import type { MemoryPipeline, ServiceModules } from './service-modules.js';

/**
 * Creates every service. Each step adds its services to the one context object, whose
 * type grows with it: what asks for a service that does not exist yet, and a member that nobody supplies, are type
 * errors.
 */
export function createServices(start: StartContext, modules: ServiceModules, applicationDir: string) {
  // Object.assign returns its first argument, so `start` itself is extended and all the `with…`
  // names are one object under growing types. A service that keeps the context can therefore read
  // members added later, whereas one that destructures it while being built gets just what exists
  // by then.
  const withStores = Object.assign(start, openStores(start, modules));
  const withLedgers = Object.assign(withStores, openLedgers(withStores));
  // Arguments are evaluated before anything is assigned, so the text writer cannot read the local
  // model services while it is being built, though they are on the same object afterwards.
  const withWriter = Object.assign(withLedgers, createLocalModelServices(withLedgers, modules), {
    writeText: createTextWriter(withLedgers),
  });
  // These four cannot see one another during construction either. One that comes to depend on
  // another needs a step of its own.
  const withModels = Object.assign(withWriter, {
    interests: createInterests(withWriter),
    news: createNews(withWriter),
    twitterTrends: createTwitterTrends(withWriter),
    help: createHelpSearch({ corpusPath: join(applicationDir, 'desktop', 'data', 'help-content.json') }),
  });
  const withTools = Object.assign(
    withModels,
    createLumoraStreamer(withModels),
    modules.tools.createToolCatalogue(withModels),
    { McpServerManager: modules.mcpServers.McpServerManager },
  );
  // The pipeline stays a separate object, and later steps pick out what they need. It is made
  // before the notebook, so nothing in it may ask for `notebookManager` while it is being built.
  const memoryPipeline = modules.memoryPipeline.createMemoryPipeline(withTools);
  start.desktopApp.on('before-quit', () => memoryPipeline.cleanup());

  // Has to precede the next step, where the tool executor and the memo writer are handed the
  // context with the notebook in it.
  const withNotebook = Object.assign(withTools, createNotebook(withTools, modules));
  // `saveConversationTurn` is passed on as a bare function and has to work without the pipeline as
  // its receiver. The memo writer gets a spread copy, not the shared context: where names collide
  // the pipeline's member wins, and services added from here on, such as `syncEngine`, do not show
  // up in it.
  const withExecutor = Object.assign(
    withNotebook,
    modules.tools.createToolExecutor(withNotebook),
    createImportHelpers(start),
    {
      saveConversationTurn: memoryPipeline.saveConversationTurn,
      writeMemo: createMemoWriter({ ...withNotebook, ...memoryPipeline }),
      resolveInternalImage: modules.internalImages.createInternalImageReader(
        createStoragePathResolver(withTools),
      ),
    },
  );
  const context: RouteContext = Object.assign(
    withExecutor,
    { lumoraTools: createLumoraTools(withExecutor) },
    createPhoneSync(withExecutor, modules, memoryPipeline),
  );
  // The pipeline is returned beside the context because the context received just its
  // `saveConversationTurn`.
  return { context, memoryPipeline };
}

function openStores(start: StartContext, modules: ServiceModules) {
  const { KESTRELBAY_ROOT, resolvedPaths, desktopApp, debugLog, getKeystoneBaseDir } = start;
  const profilesRoot = getDataFolders(KESTRELBAY_ROOT).PROFILES_ROOT;
  // Without a project index module the fallback over the data root steps in. Either one is wrapped
  // by `withWorkspaces`, so the code below need not know which it got.
  const projectIndexUtils = withWorkspaces(
    modules.projectIndex?.createProjectIndex() ?? createFallbackProjectIndex(KESTRELBAY_ROOT),
  );
  const memoryManager = openMemoryStore({
    module: modules.memoryStore,
    baseMemoryPath: resolvedPaths.memoryPath,
    // A function instead of a list, so the projects are summarized when the store asks and not as
    // they stood at opening.
    getActiveProjects: () => summarizeProjects(projectIndexUtils),
    debugLog,
  });
  desktopApp.on('before-quit', () => memoryManager.close());
  const todoStore = createTodoStore({ profilesRoot });
  const ideaStore = createIdeaStore({ profilesRoot });
  memoryManager.onDeleted(async ({ ended = new Set(), lost = [] }) => {
    // Relies on the memory folder lying directly in the profile: `/users/tester/memory` gives
    // `/users/tester`. A deeper memory folder would give the wrong root.
    const profileRoot = dirname(resolvedPaths.memoryPath);
    await todoStore.forgetWordsFrom(profileRoot, ended);
    const memoryIds = new Set(lost.map(({ id }) => id));
    await ideaStore.forgetWordsFrom(profileRoot, { conversations: ended, memoryIds });
  });
  forgetCopies({ memoryManager, getKeystoneBaseDir });
  return {
    projectIndexUtils,
    memoryManager,
    getMemoryManager: () => memoryManager,
    keptAnswers: createKeptAnswers({ memoryManager }),
    keystoneIndexUtils: modules.keystoneIndex,
    proposeKeystone: createKeystoneProposer({ memoryManager, getKeystoneBaseDir }),
    todoStore,
    ideaStore,
  };
}

function openLedgers({
  debugLog,
  getProfileDir,
  memoryManager,
  windowTopics,
  notificationStore,
  resolvedPaths,
  settingsManager,
  KESTRELBAY_ROOT,
}: StartContext & Pick<RouteContext, 'memoryManager'>) {
  // `routingLog` is a single object shared by its importers, so it is initialized here rather than
  // created. Failing to find the folder or to open the log costs the recording alone, and the
  // start goes on.
  try {
    routingLog.init({ dir: getProfileDir(), debugLog });
  } catch {
    debugLog('[server] routing decisions are not recorded');
  }
  // One registry serves both the reloader and the `recordChange` in the context, so recorded
  // changes and reloads refer to the same state. A second instance would separate them.
  const changeRegistry = createChangeRegistry();
  const profileRoot = dirname(resolvedPaths.memoryPath);
  const reloadAnswers = createAnswerReloader({
    profileRoot,
    applicationFolders: [
      dirname(settingsManager.getSettingsPath()),
      getDataFolders(KESTRELBAY_ROOT).LOGS_DIR,
    ],
    windowTopics,
    changeRegistry,
  });
  // Whatever has changed in storage, the same two path beginnings are passed on, since the
  // callback ignores any details it is given.
  onStorageChange(() => reloadAnswers('/api/fs/', '/api/media/'));
  // It leads to a screen that may be open already, and still show how things were.
  notificationStore.onNotification(() => reloadAnswers(''));
  const errands = createErrands({ windowTopics, reloadAnswers, getProfileDir });
  // Here a missing `ended` skips the call instead of becoming an empty set. An empty set is truthy
  // and is still passed on.
  memoryManager.onDeleted(({ ended }) => ended && errands.forgetCanvases(ended));
  return {
    activityLog: createActivityLog({ debugLog, getProfileDir }),
    changeRegistry,
    recordChange: changeRegistry.recordChange,
    reloadAnswers,
    lumoraConversations: createConversationStore({
      memoryPath: resolvedPaths.memoryPath,
      debugLog,
      reloadAnswers,
    }),
    errands,
    userConsent: createUserConsent({ windowTopics }),
  };
}

function createNotebook(
  context: Pick<
    RouteContext,
    'KESTRELBAY_ROOT' | 'activeProfileId' | 'debugLog' | 'desktopApp' | 'memoryManager' | 'reloadAnswers'
  >,
  { notebook }: ServiceModules,
) {
  const { KESTRELBAY_ROOT, activeProfileId, debugLog, desktopApp, memoryManager, reloadAnswers } = context;
  const notebookManager = notebook.createNotebookManager({
    runtimeProfileRegistry: createProfileRegistry({
      profilesRoot: getDataFolders(KESTRELBAY_ROOT).PROFILES_ROOT,
    }),
    // Asks for the active data root at each call, so the notebook does not hold on to the answer
    // from the start.
    getActiveDataRoot: () => getActiveDataRoot(KESTRELBAY_ROOT),
    debugLog,
    reloadAnswers,
  });
  desktopApp.on('before-quit', () => notebookManager.writeIndexFiles());
  // The memory store was opened several steps before the notebook, which itself needs
  // `reloadAnswers` from the step between. That is why the resolver is handed over afterwards and
  // not when the store is opened.
  memoryManager.setNotebookResolver(createNotebookResolver({ notebookManager, activeProfileId }));
  return { notebookManager, getNotebookManager: () => notebookManager };
}

/**
 * The omitted members do not exist yet when this runs, so the type keeps the code here from
 * reading them.
 */
function createPhoneSync(
  context: Omit<RouteContext, 'syncEngine' | 'lanController' | 'lumoraTools'>,
  { sync, syncRoutes }: ServiceModules,
  { buildContextBundle }: MemoryPipeline,
) {
  const { desktopApp, settingsManager, memoryManager, debugLog, recordChange, isDev } = context;
  const syncEngine = sync.createSyncEngine(context, {
    appVersion: desktopApp.version,
    buildContextBundle,
    // Lists the events anew at each call, so a sync includes memories added since the start.
    getTimeline: () => listTimelineEvents(memoryManager),
  });
  const lanController = createSyncLanController({
    settingsManager,
    // The controller gets a function and decides when the routes are made. They close over
    // `syncEngine`, which is why the engine is created first.
    createDeviceRoutes: () => syncRoutes.createLanSyncRoutes({ debugLog, isDev, syncEngine, recordChange }),
  });
  desktopApp.on('before-quit', () => lanController.close());
  return { syncEngine, lanController };
}
