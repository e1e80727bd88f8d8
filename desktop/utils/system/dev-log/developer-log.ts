import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { getDataFolders } from '#base/paths/data-root.js';
import { createPersistentSafeLogger } from './safe-logger.js';

export type DeveloperLog = ReturnType<typeof createDeveloperLog>;

type DeveloperLogOptions = {
  dataRoot: string;
  settings: { getSettings(): { developerLogsEnabled?: unknown } };
  isDev?: boolean;
};

/** The one developer log of the main process. */
export function createDeveloperLog({ dataRoot, settings, isDev }: DeveloperLogOptions) {
  const { LOGS_DIR } = getDataFolders(dataRoot);
  const debugLogPath = join(existsSync(LOGS_DIR) ? LOGS_DIR : dataRoot, 'kestrelbay-debug.log');
  let isEnabled = false;
  const logger = createPersistentSafeLogger({
    filePath: debugLogPath,
    isEnabled: () => isEnabled,
    // Whoever starts the application to write has no use for markers in the terminal.
    console: { error: (marker) => void ((isDev || isEnabled) && console.error(marker)) },
  });

  /** Follows the user's switch, also for the child processes that are started from now on. */
  function refreshDevLogsFlag(): void {
    try {
      isEnabled = settings.getSettings().developerLogsEnabled === true;
    } catch {
      isEnabled = false;
    }
    process.env.KESTRELBAY_DEV_LOGS = String(isEnabled);
  }

  const debugLog: DebugLog = () => logger.debug();
  /** For the few markers that must be there when somebody asks what went wrong. */
  const debugLogAlways: DebugLog = () => logger.always();

  return { debugLogPath, debugLog, debugLogAlways, refreshDevLogsFlag };
}
