import { areDevLogsEnabled } from '#lib/window/developer-logs.js';

/** For developers, who switch their logs on first. */
export function logExplorer(message: string, ...details: unknown[]): void {
  if (areDevLogsEnabled()) console.log(`[3D Context Explorer] ${message}`, ...details);
}
