/*
 * Gathers the functions for user-installed MCP servers into one object and starts the servers
 * along with the application. Startup begins the built-in server, then scans for the user's
 * servers, handing the scan the shared map of running ones and the means to look up consent and
 * environment values.
 */
import type { ServerHost } from '../../server/server-host.js';
import { startBuiltInServer } from './built-in-server.js';
import { buildConfinedServerEnv } from './confined-env.js';
import { createMcpConsentStore } from './consent-store.js';
import { discoverUserMcpServers } from './discover-servers.js';
import { computeManifestSignature, MANIFEST_SCHEMA, validateManifest } from './manifest.js';
import { isServerConsented, loadUserMcpServer, stopUserMcpServer } from './run-server.js';
import { scanUserMcpServers } from './scan-servers.js';
import { getMcpServerEnvPath, readServerEnv } from './server-env.js';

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
  const { state, settings, encryption, dataRoot } = host;
  const { debugLog } = host.log;
  const consents = createMcpConsentStore({ settingsManager: settings });
  try {
    await scanUserMcpServers(state.userMcpServers, {
      dataRoot,
      activeProfileRoot: process.env.KESTRELBAY_USER_DATA_DIR,
      debugLog,
      getConsent: consents.get,
      // Looked up by id when the scan asks for it. A missing or unreadable file gives an empty set
      // of values, so it does not stop the scan.
      getServerEnv: (id) => readServerEnv(getMcpServerEnvPath(dataRoot, id), { ...encryption, debugLog }),
    });
  } catch {
    debugLog('[mcp] the servers could not be started');
  }
}
