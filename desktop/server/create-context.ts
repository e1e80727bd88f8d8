import { systemClock } from '#base/clock/clock.js';
import { DEFAULT_PORT } from '../lifecycle/find-available-port.js';
import { notificationStore } from '../utils/jobs/notifications/notification-store.js';
import { createSuccessionNotices } from '../utils/jobs/notifications/succession-notices.js';
import { createModelChoosers } from '../utils/models/model-policy/model-choosers.js';
import { createProviderClients } from '../utils/models/providers/provider-clients.js';
import { createSuccession } from '../utils/models/providers/succession.js';
import { createUsageLog } from '../utils/models/usage-log/usage-log.js';
import { createProfileDirGetter } from '../utils/system/profiles/profile-dir.js';
import type { ResolvedPaths } from '../utils/system/profiles/profile-storage.js';
import { contextFunctions } from './context-functions.js';
import type { RouteContext } from './route-context.js';
import type { ServerHost } from './server-host.js';

export type ActiveProfile = {
  activeProfileId: string;
  /** The profile's own `logs` folder. */
  diagnosticsLogsDir: string;
  resolvedPaths: ResolvedPaths;
};

export type StartContext = ReturnType<typeof createStartContext>;

/** The members of the route context that exist before any service does. */
export function createStartContext(host: ServerHost, profile: ActiveProfile, port: number) {
  const { shell, settings, log, encryption, state } = host;
  const { activeProfileId, diagnosticsLogsDir, resolvedPaths } = profile;
  const getProfileDir = createProfileDirGetter(shell.app.userDataDir);
  const usageLog = createUsageLog({ debugLog: log.debugLog, getProfileDir });
  const succession = createSuccession(
    systemClock.now,
    createSuccessionNotices({ settingsManager: settings, notificationStore }),
  );

  return {
    isDev: host.isDev,
    desktopApp: shell.app,
    printToPdf: shell.printToPdf,
    revealPath: shell.revealPath,
    openFolder: shell.openFolder,
    moveToTrash: shell.moveToTrash,
    windowTopics: shell.windowTopics,
    settingsManager: settings,
    debugLog: log.debugLog,
    reportDiagnosticsError: log.debugLogAlways,
    debugLogPath: log.debugLogPath,
    refreshDevLogsFlag: log.refreshDevLogsFlag,
    applicationDir: host.applicationDir,
    KESTRELBAY_ROOT: host.dataRoot,
    DEFAULT_PORT,
    getPort: () => port,
    getMainWindow: host.getMainWindow,
    captureMainViewScreenshot: host.captureMainViewScreenshot,
    ...createModelChoosers(settings, succession.findServing),
    encryptLocal: encryption.encryptLocal,
    decryptLocal: encryption.decryptLocal,
    setLocalKeyAside: encryption.setLocalKeyAside,
    notificationStore,

    resolvedPaths,
    activeProfileId,
    getActiveProfileId: () => settings.getSettings().activeProfileId || null,
    getProfileDir,
    diagnosticsLogsDir,
    logsDir: diagnosticsLogsDir,
    getKeystoneBaseDir: () => resolvedPaths.memoryPath,

    usageLog,
    getUsageLog: () => usageLog,
    providers: createProviderClients({
      getSettings: () => settings.getSettings(),
      noteCalls: usageLog.noteCalls,
      succession,
    }),
    lastPayloadInspection: { memory: null, request: null, timestamp: null },
    scm: null,

    userMcpServers: state.userMcpServers,
    get mcpServerProcess() {
      return state.mcpServerProcess;
    },
    ...contextFunctions,
  } satisfies Partial<RouteContext>;
}
