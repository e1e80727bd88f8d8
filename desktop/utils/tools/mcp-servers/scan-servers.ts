import { createWorkQueue } from '#base/files/work-queue.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import { isServerConsented, type McpConsentRecord } from './consent-store.js';
import {
  type DiscoveryOptions,
  discoverUserMcpServers,
  type UserMcpServerConfig,
} from './discover-servers.js';
import { loadUserMcpServer, stopUserMcpServer, type UserMcpServers } from './run-server.js';

type ScanOptions = DiscoveryOptions & {
  getConsent(id: string): McpConsentRecord | undefined;
  getServerEnv(id: string): Promise<JsonRecord>;
};

type ScanResult = {
  servers: UserMcpServerConfig[];
  /** Ids. */
  started: string[];
  skipped: { id: string; reason: string }[];
};

/** A scan waits for the one before: both would start the same servers. */
const scans = createWorkQueue();

/**
 * By server id. A start takes a second, and whoever changed the server meanwhile would leave one running that the user
 * has disabled, or two of which the table knows one.
 */
export const serverChanges = createWorkQueue();

/** Ends all servers of the table, then starts every one that the user has consented to. */
export function scanUserMcpServers(
  userMcpServers: UserMcpServers,
  options: ScanOptions,
): Promise<ScanResult> {
  return scans.run('servers', async () => {
    for (const handle of userMcpServers.values()) stopUserMcpServer(handle);
    userMcpServers.clear();

    const result: ScanResult = { servers: await discoverUserMcpServers(options), started: [], skipped: [] };
    for (const server of result.servers) {
      await serverChanges.run(server.id, async () => {
        // The data root's copy goes before the profile's, or the user has just enabled it.
        if (userMcpServers.has(server.id)) return;
        const reason = await startServer(userMcpServers, server, options);
        if (reason) result.skipped.push({ id: server.id, reason });
        else result.started.push(server.id);
      });
    }
    return result;
  });
}

/** Answers why it was not started. */
async function startServer(
  userMcpServers: UserMcpServers,
  server: UserMcpServerConfig,
  { getConsent, getServerEnv, dataRoot, debugLog }: ScanOptions,
): Promise<string | undefined> {
  const consentRecord = getConsent(server.id);
  if (!consentRecord) return 'no consent recorded';
  if (!isServerConsented(server, consentRecord)) return 'consent void (manifest changed since consent)';
  try {
    const env = await getServerEnv(server.id);
    userMcpServers.set(
      server.id,
      await loadUserMcpServer(server, { env, consentRecord, dataRoot, debugLog }),
    );
    return undefined;
  } catch (error) {
    return `start failed: ${errorMessage(error)}`;
  }
}
