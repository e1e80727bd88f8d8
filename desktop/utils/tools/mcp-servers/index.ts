/*
 * Gathers the functions for the user's servers in one object and brings all servers up when the
 * application starts. The built-in server comes first, then whatever an earlier run left behind is
 * ended, then the consented servers start. Clean-up and restart share the host's table of running
 * servers, and each catches its own failure, so a failed clean-up does not keep the restart from
 * being tried.
 */
import type { ServerHost } from '../../../server/server-host.js';
import { startBuiltInServer } from './built-in-server.js';
import { buildConfinedServerEnv } from './confined-env.js';
import { isServerConsented } from './consent-store.js';
import { discoverUserMcpServers } from './discover-servers.js';
import { openServerNotes } from './left-servers.js';
import { computeManifestSignature, MANIFEST_SCHEMA, validateManifest } from './manifest.js';
import { loadUserMcpServer, stopUserMcpServer } from './run-server.js';
import { scanUserMcpServers } from './scan-servers.js';
import { createUserServers } from './user-servers.js';

export const McpServerManager = {
  MANIFEST_SCHEMA,
  validateManifest,
  computeManifestSignature,
  isServerConsented,
  buildConfinedServerEnv,
  discoverUserMcpServers,
  loadUserMcpServer,
  stopUserMcpServer,
  scanUserMcpServers,
};

/**
 * Starts the built-in server and those that the user has consented to. Never rejects: the application runs without
 * them, too.
 */
export async function startMcpServer(host: ServerHost): Promise<void> {
  startBuiltInServer(host);
  const { debugLog } = host.log;
  const servers = createUserServers({
    userMcpServers: host.state.userMcpServers,
    settingsManager: host.settings,
    KESTRELBAY_ROOT: host.dataRoot,
    decryptLocal: host.encryption.decryptLocal,
    debugLog,
  });
  try {
    const running = [...host.state.userMcpServers.values()].map((server) => server.process);
    // Must come before the restart: each server that starts is noted in the same file, so a later
    // clean-up would meet the new processes there, and `running` was gathered without them.
    await openServerNotes(host.dataRoot).endLeft(running);
  } catch {
    debugLog('[mcp] servers of an earlier run could not be ended');
  }
  try {
    await servers.restartAll();
  } catch {
    debugLog('[mcp] the servers could not be started');
  }
}
