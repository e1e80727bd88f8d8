import { existsSync } from 'node:fs';
import { setTimeout as delay } from 'node:timers/promises';
import { makeFolderSync } from '#base/files/make-folder.js';
import { fileQueue } from '#base/files/work-queue.js';
import { getDataFolders, resolveDataRoot } from '#base/paths/data-root.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { captureMainViewScreenshot } from '../bridge/capture-view.js';
import { registerMainWindowCalls } from '../bridge/main-window-calls.js';
import { rendererApiOriginState } from '../security/bound-api-origin.js';
import type { ServerHost } from '../server/server-host.js';
import { reportStartFailure } from '../server/server-status.js';
import { Settings } from '../settings/settings.js';
import type { DesktopShell } from '../shell/desktop-shell.js';
import { createDeveloperLog } from '../utils/system/dev-log/developer-log.js';
import { createEncryptionUtils } from '../utils/system/encryption/local-encryption.js';
import { closeFolder } from '../utils/system/encryption/private-file.js';
import { removeLegacyRawCaptures } from '../utils/system/privacy-cleanup/exact-cleanup.js';
import { maximizeMainWindow, revealApplication } from '../window/main-window.js';
import { startCrashReports } from './crash-reports.js';
import { lockDataRoot } from './data-root-lock.js';
import { createMainState, getMainWindow, type MainProcess } from './main-process.js';
import { observeProcess } from './process-observers.js';
import { createProfileChooser } from './profile-chooser.js';
import { runReadySequence } from './ready-sequence.js';
import { handleAllWindowsClosed, runQuitStep } from './shut-down.js';
import { createUpdaterGetter } from './updater-getter.js';

/** The question may be hidden, or nobody there: then the application starts without what is sealed, until it opens. */
const UNLOCK_PATIENCE_MS = 30_000;

type ApplicationOptions = {
  shell: DesktopShell;
  /** The folder that holds `package.json`. */
  applicationDir: string;
  startServer: (host: ServerHost) => Promise<void>;
  platform?: NodeJS.Platform;
};

/**
 * Sets the application up and resolves once it runs. A second instance ends here without a trace on the disk; the
 * first one comes to the front instead.
 */
export async function startApplication(options: ApplicationOptions): Promise<void> {
  const { shell, applicationDir, startServer, platform = process.platform } = options;
  const dataRoot = resolveDataRoot();
  if (!holdsInstanceLock(shell)) {
    shell.app.quit();
    return;
  }
  prepareDataRoot(dataRoot);

  const { app, credentials } = shell;
  const encryption = createEncryptionUtils({
    userDataDir: app.userDataDir,
    credentials,
  });
  const settings = new Settings({ userDataDir: app.userDataDir, dataRoot, encryption });
  const main: MainProcess = {
    shell,
    isDev: !app.isPackaged,
    platform,
    applicationDir,
    dataRoot,
    settings,
    log: createDeveloperLog({ dataRoot, settings, isDev: !app.isPackaged }),
    apiOrigin: rendererApiOriginState,
    state: createMainState(),
  };
  observeProcess(main);
  if (process.env.KESTRELBAY_DISABLE_GPU === '1') app.disableHardwareAcceleration();
  try {
    startCrashReports(app.userDataDir);
  } catch {
    main.log.debugLog('[start] no crash reports');
  }

  const getUpdater = createUpdaterGetter(main);
  registerMainWindowCalls(main, getUpdater);
  app.on('second-instance', () => revealApplication(main));
  app.on('before-quit', () => runQuitStep(main));
  // What is being saved just now.
  app.on('before-quit', () => fileQueue.drain());
  app.on('window-all-closed', () => handleAllWindowsClosed(main));

  const host: ServerHost = {
    ...main,
    encryption,
    unlocked: unlock(main, encryption),
    ensureActiveProfile: createProfileChooser(main, () => maximizeMainWindow(main)),
    getMainWindow: () => getMainWindow(main),
    captureMainViewScreenshot: () => captureMainViewScreenshot(main),
  };
  await app.whenReady();
  const onLost = () => {
    console.error('Another Kestrelbay has taken over the data while this one stood still; this one ends.');
    app.quit();
  };
  await runReadySequence(main, {
    async startServer() {
      try {
        await lockDataRoot({ dataRoot, onLost });
        await startServer(host);
      } catch (error) {
        // The server reports its own failures, but a damaged installation may lack its very module.
        reportStartFailure(host, error);
      }
    },
    getUpdater,
  });
}

/** Mostly a moment. Who has to type a password first gets a whole start, with tool servers that have their secrets. */
async function unlock(
  { shell }: MainProcess,
  { unlockStoredKey }: Pick<ReturnType<typeof createEncryptionUtils>, 'unlockStoredKey'>,
): Promise<void> {
  const unlocked = unlockStoredKey().then(() => true);
  if (await Promise.race([unlocked, delay(UNLOCK_PATIENCE_MS, false, { ref: false })])) return;
  void unlocked.then(() => shell.windowTopics.tell('changed-answers', { beginnings: [''], unchanged: [] }));
}

function holdsInstanceLock({ app }: DesktopShell): boolean {
  try {
    return app.requestSingleInstanceLock();
  } catch {
    // Two instances are a smaller evil than an application that never starts.
    return true;
  }
}

function prepareDataRoot(dataRoot: string): void {
  const logsDir = getDataFolders(dataRoot).LOGS_DIR;
  // Who has made a folder for the data somewhere else has also chosen who may read it. On Windows the usual one lies
  // outside of the user's own, and other accounts may have their data in it already.
  const isUsers = process.platform !== 'win32' && dataRoot === resolveDataRoot({});
  const isOurs = isUsers || !existsSync(dataRoot);
  try {
    makeFolderSync(logsDir);
    if (isOurs) closeFolder(dataRoot).catch(reportOpenFolder);
  } catch (error) {
    console.error('Failed to create log directory:', errorMessage(error));
  }
  void removeOldCaptures(logsDir);
}

async function removeOldCaptures(logsDir: string): Promise<void> {
  try {
    const { errors } = await removeLegacyRawCaptures({ logsDir });
    for (const { basename, code, message } of errors) {
      console.error(`[Privacy migration] Could not remove ${basename}: ${code} ${message}`);
    }
  } catch (error) {
    console.error('Privacy migration failed:', errorMessage(error));
  }
}

function reportOpenFolder(error: unknown): void {
  console.error("This computer's other accounts may be able to read your data:", errorMessage(error));
}
