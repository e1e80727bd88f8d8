import { join } from 'node:path';
import { removeFile } from '#base/files/json-file.js';
import { fileQueue } from '#base/files/work-queue.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import { withoutServerNames } from '../mcp-client/tool-names.js';
import { createMcpConsentStore } from './consent-store.js';
import { type DiscoveryOptions, discoverUserMcpServers, surveyServers } from './discover-servers.js';
import { loadUserMcpServer, stopUserMcpServer } from './run-server.js';
import { scanUserMcpServers, serverChanges } from './scan-servers.js';
import { getMcpServerEnvPath, openEnvFile, readServerEnv } from './server-env.js';
import { findServerDir } from './server-folder.js';

type UserServersContext = Pick<
  RouteContext,
  'userMcpServers' | 'settingsManager' | 'KESTRELBAY_ROOT' | 'decryptLocal' | 'debugLog'
>;

export type UserServers = ReturnType<typeof createUserServers>;

/** The servers that the user has added: which there are, and which of them may run. */
export function createUserServers(context: UserServersContext) {
  const { userMcpServers, KESTRELBAY_ROOT: dataRoot, debugLog } = context;
  const consents = createMcpConsentStore(context);

  function getDiscoveryOptions(): DiscoveryOptions {
    return { dataRoot, activeProfileRoot: process.env.KESTRELBAY_USER_DATA_DIR, debugLog };
  }

  const discover = () => discoverUserMcpServers(getDiscoveryOptions());

  const survey = () => surveyServers(getDiscoveryOptions());

  const readEnv = (id: string) => readServerEnv(getMcpServerEnvPath(dataRoot, id), context);

  /** Starts all anew that the user has consented to. */
  function restartAll() {
    const options = { ...getDiscoveryOptions(), getConsent: consents.get, getServerEnv: readEnv };
    return scanUserMcpServers(userMcpServers, options);
  }

  /** Records the user's consent, also when the server then fails to start. Undefined when there is no such server. */
  function enable(id: string): Promise<{ startError?: string } | undefined> {
    return serverChanges.run(id, async () => {
      const server = (await discover()).find((each) => each.id === id);
      if (!server) return undefined;
      const consentRecord = await consents.grant(id, server.manifest, server.entryHash);
      stop(id);
      try {
        const env = await readEnv(id);
        userMcpServers.set(id, await loadUserMcpServer(server, { env, consentRecord, dataRoot, debugLog }));
        return {};
      } catch (error) {
        return { startError: errorMessage(error) };
      }
    });
  }

  /** False when there was no consent to withdraw. */
  function disable(id: string): Promise<boolean> {
    return serverChanges.run(id, async () => {
      stop(id);
      return consents.revoke(id);
    });
  }

  /** Makes the application forget the server and keeps its own files. False when there is none. */
  function forget(id: string): Promise<boolean> {
    return serverChanges.run(id, async () => {
      const serverDir = findServerDir(dataRoot, id, 'mcp.json');
      if (!serverDir) return false;
      stop(id);
      const manifestPath = join(serverDir, 'mcp.json');
      await fileQueue.run(manifestPath, () => removeFile(manifestPath));
      await openEnvFile(getMcpServerEnvPath(dataRoot, id)).remove();
      await context.settingsManager.changeSettings(({ mcpToolNames }) => ({
        mcpToolNames: withoutServerNames(mcpToolNames, id),
      }));
      return true;
    });
  }

  function stop(id: string): void {
    stopUserMcpServer(userMcpServers.get(id));
    userMcpServers.delete(id);
  }

  return { consents, discover, survey, readEnv, restartAll, enable, disable, forget };
}
