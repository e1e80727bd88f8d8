import { join } from 'node:path';
import { makeFolderSync } from '#base/files/make-folder.js';

/** Lets the script engine leave a report when it dies, for example of exhausted memory. It never leaves the machine. */
export function startCrashReports(userDataDir: string): void {
  const { report } = process;
  // Older engines would write the environment into it, with every key that the user keeps there.
  if (!report || !('excludeEnv' in report)) return;
  const directory = join(userDataDir, 'crash-reports');
  makeFolderSync(directory, { mode: 0o700 });
  Object.assign(report, { directory, excludeEnv: true, reportOnFatalError: true });
}
