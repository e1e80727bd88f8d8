import type { EventEmitter } from 'node:events';
import type { DeveloperLog } from '../utils/system/dev-log/developer-log.js';

type ObservedProcess = EventEmitter & Record<'stdout' | 'stderr', EventEmitter>;

/** One fault in a feature must not take the whole application down, but it must leave a trace. */
export function observeProcess(options: {
  log: Pick<DeveloperLog, 'debugLog' | 'debugLogAlways'>;
  isDev: boolean;
  observed?: ObservedProcess;
}): void {
  const { log, isDev, observed = process } = options;

  for (const event of ['uncaughtException', 'unhandledRejection']) {
    observed.on(event, (error: unknown) => {
      log.debugLogAlways(event);
      // The text may hold what the user wrote, so it stays on the developer's own terminal.
      if (isDev) console.error(error);
    });
  }
  observed.on('exit', log.debugLog);
  observed.on('warning', log.debugLog);
  // Writing to a terminal that was closed meanwhile raises these, and nobody is left to read them.
  observed.stdout.on('error', () => {});
  observed.stderr.on('error', () => {});
}
