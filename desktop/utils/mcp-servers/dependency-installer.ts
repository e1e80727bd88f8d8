import { once } from 'node:events';
import { type FileHandle, open } from 'node:fs/promises';
import { join } from 'node:path';
import spawn from 'cross-spawn';
import type { DebugLog } from '../../../src/backend/base/debug-log.js';
import { errorMessage } from '../../../src/shared/records.js';
import { buildConfinedServerEnv } from './confined-env.js';
import { readManifest } from './server-folder.js';
import type { UserServers } from './user-servers.js';

type InstallerServices = { servers: Pick<UserServers, 'consents' | 'readEnv'>; debugLog: DebugLog };

export const INSTALL_LOG = 'npm-install.log';

/** Fetches the packages that a server needs. Who has that done also agrees to run the server. */
export function createDependencyInstaller({ servers, debugLog }: InstallerServices) {
  const { consents, readEnv } = servers;
  /** Folders where an installation runs. A second one there would spoil the first, and its log. */
  const busyFolders = new Set<string>();

  /** Answers the path of the log as soon as the installation has begun. From then on only the log tells. */
  async function install(id: string, serverDir: string): Promise<string> {
    const logPath = join(serverDir, INSTALL_LOG);
    if (busyFolders.has(serverDir)) return logPath;
    busyFolders.add(serverDir);
    try {
      const log = await open(logPath, 'w');
      void runInstaller(id, serverDir, log)
        .catch(() => debugLog('[mcp] the log of an installation could not be written'))
        .finally(() => busyFolders.delete(serverDir));
    } catch (error) {
      busyFolders.delete(serverDir);
      throw error;
    }
    return logPath;
  }

  async function runInstaller(id: string, serverDir: string, log: FileHandle): Promise<void> {
    const hadConsent = Boolean(consents.get(id));
    try {
      await log.appendFile(
        `Starting npm install for ${id} at ${new Date().toISOString()}\nWorking directory: ${serverDir}\n\n`,
      );
      const env = buildConfinedServerEnv(await readEnv(id), { name: id, version: 'install', serverDir });
      let exitCode: number | null;
      try {
        exitCode = await runNpm(serverDir, env, log);
      } catch (error) {
        await log.appendFile(`\nnpm install failed to start: ${errorMessage(error)}\n`);
        return;
      }
      await log.appendFile(`\nnpm install exited with code ${exitCode}\n`);
      if (exitCode === 0) await log.appendFile(`${await recordConsent(id, serverDir, hadConsent)}\n`);
    } finally {
      await log.close();
    }
  }

  async function recordConsent(id: string, serverDir: string, hadConsent: boolean): Promise<string> {
    try {
      const manifest = await readManifest(serverDir);
      if (hadConsent && !consents.get(id)) throw new Error('it was withdrawn during the installation');
      consents.grant(id, manifest);
      return 'Consent recorded — this server may now be started.';
    } catch (error) {
      return `Could not record consent: ${errorMessage(error)}`;
    }
  }

  return { install };
}

/** Runs no scripts of the packages: nobody has agreed to those. Rejects when there is no npm. */
async function runNpm(cwd: string, env: NodeJS.ProcessEnv, log: FileHandle): Promise<number | null> {
  const npm = spawn('npm', ['install', '--ignore-scripts'], {
    cwd,
    env,
    stdio: ['ignore', log.fd, log.fd],
    windowsHide: true,
  });
  const [exitCode] = await once(npm, 'exit');
  return exitCode;
}
