import type { DebugLog } from '../../src/backend/base/debug-log.js';
import type { MemoryManager } from '../../src/backend/common/memory-manager.js';
import type { ActivityLog } from '../utils/activity-log/activity-log.js';
import type { ToolDefinition } from '../utils/chat/tool-converters.js';
import type { NotificationStore } from '../utils/notifications/notification-store.js';
import type { ProviderClients } from '../utils/providers/provider-clients.js';
import type { SyncLanController } from '../utils/sync/lan-sync.js';
import type { UsageLog } from '../utils/usage-log/usage-log.js';
import type { contextFunctions } from './context-functions.js';
import type { ProjectIndex } from './project-index.js';
import type { ServerHost } from './server-host.js';
import type {
  CreateGlobalExecuteTool,
  JobHelpers,
  KeystoneIndex,
  LocalInference,
  McpServerHandle,
  MemoryPipeline,
  NotebookManager,
  OcrService,
  PayloadInspection,
  ResolvedPaths,
  ResolveInternalImage,
  UserMcpServers,
  VisionSidecar,
} from './service-types.js';

/**
 * The shared services of the server. A route factory is given the members that `route-table.ts` lists for it, and
 * takes its argument's type from here: `Pick<RouteContext, 'debugLog' | 'memoryManager'>`.
 *
 * Optional members may be absent; what needs them is left out then, or fails inside the handler concerned. A member
 * that the table hands over as a getter must be read at each use: its service may be created after the router.
 */
export type RouteContext = ApplicationMembers & ProfileMembers & ServiceMembers & ToolMembers;

type ApplicationMembers = Pick<ServerHost, 'isDev' | 'getMainWindow' | 'captureMainViewScreenshot'> & {
  settingsManager: ServerHost['settings'];
  desktopApp: ServerHost['shell']['app'];
  debugLog: DebugLog;
  /** Leaves its mark also while developer logs are off. */
  reportDiagnosticsError: DebugLog;
  debugLogPath: string;
  refreshDevLogsFlag(): void;
  /** The data root. */
  KESTRELBAY_ROOT: string;
  /** The first port tried; the one in use is in the environment variable `PORT`. */
  DEFAULT_PORT: number;
  getPort(): number;
  encryptLocal: ServerHost['encryption']['encryptLocal'];
  decryptLocal: ServerHost['encryption']['decryptLocal'];
  /** The models to use where the caller names none. */
  getModelForProvider(provider: string): string;
  getOrchestratorModel(): string;
  notificationStore: NotificationStore;
};

type ProfileMembers = {
  resolvedPaths: ResolvedPaths;
  activeProfileId: string;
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
  projectIndexUtils: ProjectIndex;
  keystoneIndexUtils?: KeystoneIndex;
  usageLog: UsageLog;
  /** The cloud providers' client libraries, each loaded by its first call. */
  providers: ProviderClients;
  getUsageLog(): UsageLog | undefined;
  activityLog: ActivityLog;
  lastPayloadInspection: PayloadInspection;
  notebookManager?: NotebookManager;
  getNotebookManager(): NotebookManager | undefined;
  localInference?: LocalInference;
  ocr?: OcrService | null;
  visionSidecar?: VisionSidecar | null;
  saveConversationTurn?: MemoryPipeline['saveConversationTurn'];
  jobHelpers?: JobHelpers;
  syncEngine?: unknown;
  lanController?: SyncLanController;
  resolveInternalImage?: ResolveInternalImage;
  /** There is no surface-context service. */
  scm: null;
};

type ToolMembers = typeof contextFunctions & {
  createGlobalExecuteTool?: CreateGlobalExecuteTool;
  getBuiltInTools?: () => ToolDefinition[];
  getAllAvailableTools?: (debugLog: DebugLog) => Promise<ToolDefinition[]>;
  filterContextualTools?: (
    tools: ToolDefinition[],
    scope: { projectId?: string | null; projectIndexUtils?: ProjectIndex },
  ) => Promise<ToolDefinition[]>;
  executeMcpTool?: HandedThrough;
  queryMcpServerTools?: HandedThrough;
  getMcpServerEnvPath?: (serverId: string) => string;
  userMcpServers: UserMcpServers;
  McpServerManager?: object;
  mcpServerProcess: McpServerHandle | null;
  analyzeConversations?: HandedThrough;
  convertConversationsToProjects?: HandedThrough;
  importCursorLogsEmbedded?: HandedThrough;
  getCursorImportProgress?: HandedThrough;
  setCursorImportProgress?: HandedThrough;
};

/** The server only carries these from the feature that owns them to its routes. */
type HandedThrough = (...args: never[]) => unknown;
