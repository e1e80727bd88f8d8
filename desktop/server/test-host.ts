/*
 * Assembles a host for server tests from real settings, encryption and logging, with a headless
 * shell in place of the desktop. Everything is built over one temporary folder, which `remove`
 * deletes at the end.
 */
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createBoundApiOriginState } from '../security/bound-api-origin.js';
import { Settings } from '../settings/settings.js';
import { createHeadlessShell } from '../shell/headless-shell.js';
import { applicationDir } from '../testing/application-dir.js';
import { createDeveloperLog } from '../utils/system/dev-log/developer-log.js';
import { createEncryptionUtils } from '../utils/system/encryption/local-encryption.js';
import { createServerState, type ServerHost } from './server-host.js';

export type TestHost = ServerHost & {
  shell: ReturnType<typeof createHeadlessShell>;
  /** Removes every file. */
  remove(): Promise<void>;
};

/** What the main process would lend to the server, over an empty data root and a desktop in memory. */
export async function createTestHost(overrides: Partial<Omit<ServerHost, 'shell'>> = {}): Promise<TestHost> {
  const dataRoot = await mkdtemp(join(tmpdir(), 'kestrelbay-'));
  await mkdir(join(dataRoot, 'logs'));
  // Lies inside the data root, so removing that one folder takes the application's own files
  // along.
  const userDataDir = join(dataRoot, 'application');
  const shell = createHeadlessShell({ isPackaged: true, userDataDir });
  const encryption = createEncryptionUtils({ userDataDir, credentials: shell.credentials });
  const settings = new Settings({ userDataDir, dataRoot, encryption });
  return {
    shell,
    isDev: false,
    applicationDir,
    dataRoot,
    settings,
    encryption,
    unlocked: Promise.resolve(),
    log: createDeveloperLog({ dataRoot, settings }),
    apiOrigin: createBoundApiOriginState(),
    state: createServerState(),
    // Stands in for the user's choice: creates the profile in the registry it is given, so the id
    // it answers can be resolved right after.
    async ensureActiveProfile(registry) {
      await registry.create({ id: 'tester', name: 'Tester' });
      return 'tester';
    },
    getMainWindow: () => null,
    captureMainViewScreenshot: async () => null,
    ...overrides,
    // Placed after the overrides, so they cannot replace it. `force` accepts a folder that is
    // already gone, and the retries help while files are still busy.
    remove: () => rm(dataRoot, { recursive: true, force: true, maxRetries: 3 }),
  };
}
