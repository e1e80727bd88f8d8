import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { type FileHandle, open, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import spawn from 'cross-spawn';
import type { DebugLog } from '#base/debug-log.js';
import { parseJson } from '#base/files/parse-json.js';
import { errorMessage, recordOf } from '#shared/values/unknown-values.js';
import { buildConfinedServerEnv } from './confined-env.js';
import { isServerConsented } from './consent-store.js';
import { computeManifestSignature } from './manifest.js';
import { readManifest } from './server-folder.js';
import type { UserServers } from './user-servers.js';

type InstallerServices = {
  servers: Pick<UserServers, 'consents' | 'discover' | 'readEnv'>;
  debugLog: DebugLog;
};

export const INSTALL_LOG = 'npm-install.log';

type Program = { signature: string; entryHash?: string };

/** With what the user saw when they made it. */
type InstallRequest = { id: string; serverDir: string; hadConsent: boolean; asked: Program };

/** Fetches the packages that a server needs. Who has that done also agrees to run the server. */
export function createDependencyInstaller({ servers, debugLog }: InstallerServices) {
  const { consents, discover, readEnv } = servers;
  /** Folders where an installation runs. A second one there would spoil the first, and its log. */
  const busyFolders = new Set<string>();

  /** Answers as soon as the installation has begun; `end` rejects where the server cannot be started after it. */
  async function install(id: string, serverDir: string): Promise<{ logPath: string; end: Promise<void> }> {
    const logPath = join(serverDir, INSTALL_LOG);
    if (busyFolders.has(serverDir)) return { logPath, end: Promise.resolve() };
    busyFolders.add(serverDir);
    try {
      const request = {
        id,
        serverDir,
        hadConsent: Boolean(consents.get(id)),
        asked: await describeProgram(serverDir),
      };
      const log = await open(logPath, 'w');
      const end = runInstaller(request, log).finally(() => busyFolders.delete(serverDir));
      end.catch(() => debugLog('[mcp] packages not installed'));
      return { logPath, end };
    } catch (error) {
      busyFolders.delete(serverDir);
      throw error;
    }
  }

  async function runInstaller(request: InstallRequest, log: FileHandle): Promise<void> {
    const { id, serverDir } = request;
    try {
      await log.appendFile(
        `Starting npm install for ${id} at ${new Date().toISOString()}\nWorking directory: ${serverDir}\n\n`,
      );
      const env = buildConfinedServerEnv(await readEnv(id), { name: id, version: 'install', serverDir });
      let exitCode: number | null;
      try {
        exitCode = await runNpm(serverDir, env, log);
      } catch (error) {
        const failure = `npm install failed to start: ${errorMessage(error)}`;
        await log.appendFile(`\n${failure}\n`);
        throw new Error(failure);
      }
      const ending = `npm install exited with code ${exitCode}`;
      await log.appendFile(`\n${ending}\n`);
      if (exitCode !== 0) throw new Error(`${ending}. The log says why`);
      try {
        await recordConsent(request);
        await log.appendFile('Consent recorded — this server may now be started.\n');
      } catch (error) {
        const failure = `Could not record consent: ${errorMessage(error)}`;
        await log.appendFile(`${failure}\n`);
        throw new Error(failure);
      }
    } finally {
      await log.close();
    }
  }

  /** Not for what has taken the server's place meanwhile. */
  async function recordConsent({ id, serverDir, hadConsent, asked }: InstallRequest): Promise<void> {
    const server = await findServer(serverDir);
    if (!server) throw new Error('the folder holds no server that could run');
    if (hadConsent && !consents.get(id)) throw new Error('it was withdrawn during the installation');
    if (!isServerConsented(server, { ...asked, consentedAt: '' })) {
      throw new Error('the server was changed during the installation');
    }
    await consents.grant(id, server.manifest, server.entryHash);
  }

  /** A script that comes with the packages is not there yet. */
  async function describeProgram(serverDir: string): Promise<Program> {
    const manifest = await readManifest(serverDir).catch(() => null);
    const entryHash = (await findServer(serverDir))?.entryHash ?? undefined;
    return { signature: computeManifestSignature(manifest), entryHash };
  }

  async function findServer(serverDir: string) {
    return (await discover()).find(({ path }) => path === serverDir);
  }

  return { install };
}

/** Undefined for a server that needs none. */
export async function findPackages(serverDir: string): Promise<'missing' | 'installed' | undefined> {
  try {
    const { dependencies } = recordOf(parseJson(await readFile(join(serverDir, 'package.json'), 'utf8')));
    if (Object.keys(recordOf(dependencies)).length === 0) return undefined;
    return existsSync(join(serverDir, 'node_modules')) ? 'installed' : 'missing';
  } catch {
    return undefined;
  }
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
