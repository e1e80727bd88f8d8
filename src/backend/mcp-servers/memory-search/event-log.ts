import { appendFileSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';

/** Tells when something happened, never what: agents ask about the most private things. */
export function createEventLog({ logsDir, isEnabled }: { logsDir: string; isEnabled: boolean }): DebugLog {
  attempt(() => mkdirSync(logsDir, { recursive: true }));
  return () => {
    if (!isEnabled) return;
    const line = `[${new Date().toISOString()}] [developer-event]\n`;
    attempt(() => appendFileSync(join(logsDir, 'memory-search-debug.log'), line));
  };
}

/** A full disk must not keep an agent from its answer. */
function attempt(write: () => unknown): void {
  try {
    write();
  } catch {}
}
