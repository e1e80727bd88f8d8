import type { Readable } from 'node:stream';
import type { Clock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import type { PayloadInspection } from '#shared/chat/payload-inspection.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { ConversationTurn } from '../memory/capture/turn-capture.js';
import type { ChangeRegistry } from '../utils/agents/change-registry/change-registry.js';
import type { HelpSearch } from '../utils/assistant/help-search/help-search.js';
import type { ConversationStore } from '../utils/assistant/lumora-conversations/conversation-store.js';
import type { StreamLumoraTurn, StreamOpenAI } from '../utils/assistant/lumora-streaming/turn-types.js';
import type { LumoraTools } from '../utils/assistant/lumora-tools/tool-types.js';
import type { ProjectIndexUtils } from '../utils/canvas/projects/project-index-utils.js';
import type { News } from '../utils/feeds/news/news.js';
import type { TwitterTrends } from '../utils/feeds/twitter-trends/twitter-trends.js';
import type { ImportHelpers } from '../utils/imports/conversions/conversions.js';
import type { Errands } from '../utils/jobs/errands/errands.js';
import type { NotificationStore } from '../utils/jobs/notifications/notification-store.js';
import type { JobHelpers } from '../utils/jobs/registry/job-helpers.js';
import type { KeystoneIndexUtils } from '../utils/knowledge/keystones/keystone-index.js';
import type { ProposeKeystone } from '../utils/knowledge/keystones/propose-keystone.js';
import type { NotebookManager } from '../utils/knowledge/notebook/notebook-types.js';
import type { KeptAnswers } from '../utils/models/chat/kept-answers.js';
import type { LocalInference } from '../utils/models/local-models/local-inference-types.js';
import type { WriteMemo } from '../utils/models/memos/write-memo.js';
import type { WriteText } from '../utils/models/model-policy/write-text.js';
import type { OcrService } from '../utils/models/ocr/ocr-types.js';
import type { ProviderClients } from '../utils/models/providers/provider-clients.js';
import type { UsageLog } from '../utils/models/usage-log/usage-log.js';
import type { VisionSidecar } from '../utils/models/vision/vision-sidecar-types.js';
import type { IdeaStore } from '../utils/profile/ideas/idea-store.js';
import type { Interests } from '../utils/profile/interests/interests.js';
import type { TodoStore } from '../utils/profile/todos/todo-store.js';
import type { SyncLanController } from '../utils/sync/phone/lan-sync.js';
import type { SyncEngine } from '../utils/sync/phone/sync-engine.js';
import type { ActivityLog } from '../utils/system/activity-log/activity-log.js';
import type { ResolvedPaths } from '../utils/system/profiles/profile-storage.js';
import type { LeaveOutIdleTools } from '../utils/tools/catalogue/idle-tools.js';
import type { ToolCatalogue } from '../utils/tools/catalogue/tool-catalogue.js';
import type { CreateGlobalExecuteTool } from '../utils/tools/catalogue/tool-executor.js';
import type { UserConsent } from '../utils/tools/consent/user-consent.js';
import type { McpServerHandle } from '../utils/tools/mcp-servers/built-in-server.js';
import type { McpServerManager } from '../utils/tools/mcp-servers/index.js';
import type { UserMcpServers } from '../utils/tools/mcp-servers/run-server.js';
import type { contextFunctions } from './context-functions.js';
import type { ServerHost } from './server-host.js';

/**
 * What the server offers to every route module and to its services. A factory names what it takes of it:
 * `createUsageRoutes({ usageLog }: Pick<RouteContext, 'usageLog'>)`. Everything exists before the first router is
 * created, but for the members that say so.
 *
 * An optional member may fail to load: what needs it is left out then. A feature gives its member the full type here, and
 * the value in `services.ts` or `context-functions.ts`.
 */
export type RouteContext = ApplicationMembers &
  ProfileMembers &
  ServiceMembers &
  ModelMembers &
  ToolMembers &
  ImportHelpers;

type ApplicationMembers = Pick<ServerHost, 'isDev' | 'getMainWindow' | 'captureMainViewScreenshot'> & {
  settingsManager: ServerHost['settings'];
  desktopApp: ServerHost['shell']['app'];
  printToPdf: ServerHost['shell']['printToPdf'];
  revealPath: ServerHost['shell']['revealPath'];
  openFolder: ServerHost['shell']['openFolder'];
  moveToTrash: ServerHost['shell']['moveToTrash'];
  /** Tells open windows how something goes on. */
  windowTopics: ServerHost['shell']['windowTopics'];
  debugLog: DebugLog;
  /** Leaves its mark also while developer logs are off. */
  reportDiagnosticsError: DebugLog;
  debugLogPath: string;
  refreshDevLogsFlag(): void;
  /** Where the application's own files lie. */
  applicationDir: string;
  /** The data root. */
  KESTRELBAY_ROOT: string;
  /** The first port tried; the one in use is in the environment variable `PORT`. */
  DEFAULT_PORT: number;
  getPort(): number;
  encryptLocal: ServerHost['encryption']['encryptLocal'];
  decryptLocal: ServerHost['encryption']['decryptLocal'];
  setLocalKeyAside: ServerHost['encryption']['setLocalKeyAside'];
  notificationStore: NotificationStore;
  /** Set by tests only. */
  clock?: Clock;
};

type ProfileMembers = {
  resolvedPaths: ResolvedPaths;
  /** The profile that this run belongs to. */
  activeProfileId: string;
  /** The profile that the settings name, which may already be that of the next run. */
  getActiveProfileId(): string | null;
  /** Home of the profile's logs and feature files; throws when no folder inside the profile can be resolved. */
  getProfileDir(): string;
  /** The profile's own `logs` folder, under the two names by which its readers know it. */
  diagnosticsLogsDir: string;
  logsDir: string;
  getKeystoneBaseDir(): string;
};

type ServiceMembers = {
  /** Where the store could not be opened, its missing operations reject and the routes answer 503. */
  memoryManager: MemoryManager;
  getMemoryManager(): MemoryManager;
  saveConversationTurn(turn: ConversationTurn): Promise<void>;
  projectIndexUtils: ProjectIndexUtils;
  keystoneIndexUtils?: KeystoneIndexUtils;
  proposeKeystone: ProposeKeystone;
  usageLog: UsageLog;
  getUsageLog(): UsageLog;
  activityLog: ActivityLog;
  lastPayloadInspection: PayloadInspection;
  notebookManager: NotebookManager;
  getNotebookManager(): NotebookManager;
  /** Those of the assistant's panel. */
  lumoraConversations: ConversationStore;
  todoStore: TodoStore;
  ideaStore: IdeaStore;
  interests: Interests;
  news: News;
  twitterTrends: TwitterTrends;
  help: HelpSearch;
  /**
   * Notes a change of the user's data for outside agents that ask what is new. They hear the detail only with the id of the
   * project or page that it is about, which may be private one day. Never fails.
   */
  recordChange(category: string, detail?: string | null, subjectId?: string): void;
  /**
   * Has all windows ask again for what they show from the addresses that begin so, such as `/api/todos`; '' is for everything.
   * Requests need not: after each that has changed something it happens by itself.
   */
  reloadAnswers(...beginnings: string[]): void;
  /** Runs what takes longer than a moment, wherever the user looks meanwhile. */
  errands: Errands;
  /** What `recordChange` has noted. */
  changeRegistry: ChangeRegistry;
  /** Comes with the router of the background jobs, so routers before it read it at each use. */
  jobHelpers?: JobHelpers;
  syncEngine: SyncEngine;
  /** Switches the phone's own listener on and off. */
  lanController: SyncLanController;
  /** Reads an image inside the storage roots. */
  resolveInternalImage(
    image: { filePath: string; projectId?: string },
    options?: { signal?: AbortSignal },
  ): Promise<{ stream: Readable; contentLength: number; contentType: string }>;
  /** There is no surface-context service. */
  scm: null;
};

type ModelMembers = {
  /** The models to use where the caller names none. */
  getModelForProvider(provider: string): string;
  getOrchestratorModel(): string;
  /** The cloud providers' client libraries, each loaded by its first call. */
  providers: ProviderClients;
  /** Whatever needs one text from a model, without a conversation, asks here. */
  writeText: WriteText;
  /** The same for texts out of what is known, in the voice of a model or of the assistant. */
  writeMemo: WriteMemo;
  /** The answers of chats and roundtables, for windows that come back to them or stop them. */
  keptAnswers: KeptAnswers;
  /** Only tests are without it. */
  localInference?: LocalInference;
  ocr?: OcrService | null;
  visionSidecar?: VisionSidecar | null;
  streamLumoraTurn: StreamLumoraTurn;
  streamOpenAI: StreamOpenAI;
};

type ToolMembers = typeof contextFunctions &
  ToolCatalogue & {
    createGlobalExecuteTool: CreateGlobalExecuteTool;
    leaveOutIdleTools: LeaveOutIdleTools;
    lumoraTools: LumoraTools;
    /** Asks the user in the window before a model does what needs their yes. */
    userConsent: UserConsent;
    userMcpServers: UserMcpServers;
    McpServerManager: typeof McpServerManager;
    /** Read it at each use: the built-in server starts last, and may end. */
    mcpServerProcess: McpServerHandle | null;
  };

/**
 * The names of all members that a function of the context asks for. An optional member that does not exist is no type
 * error by itself, though nobody would ever supply it: `Pick<RouteContext, AskedMembers<...>>` makes it one.
 */
export type AskedMembers<Factory> = Factory extends (context: infer Context, ...more: never[]) => unknown
  ? keyof NonNullable<Context>
  : never;
