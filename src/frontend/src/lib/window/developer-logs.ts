import { readStored, STORAGE_KEYS, store } from './storage.js';
import { raise } from './window-events.js';

/** Brings the interface's own switch for developer logs in line with the stored setting. */
export function syncDevLogsFromSettings(enabled: boolean): void {
  if (areDevLogsEnabled() === enabled) return;
  store(STORAGE_KEYS.developerLogs, String(enabled));
  raise('kestrelbay:dev-logs-toggle', { enabled });
}

export function areDevLogsEnabled(): boolean {
  return readStored(STORAGE_KEYS.developerLogs) === 'true';
}
