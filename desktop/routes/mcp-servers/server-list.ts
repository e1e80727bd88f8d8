/*
 * Lists the user's servers and rescans them. For the list, a survey of the folders yields readable
 * and faulty servers, and describe joins each readable one with its consent, its live process and
 * its packages. The rescan hands the work to restartAll and reports what was started or skipped,
 * with the reason.
 */
import { Router } from 'express';
import type { ListedServer, ServerListAnswer, ServerScanAnswer } from '#shared/agents/mcp-servers.js';
import { isRunning } from '../../utils/tools/mcp-client/mcp-client.js';
import { findPackages } from '../../utils/tools/mcp-servers/dependency-installer.js';
import type { UserMcpServerConfig } from '../../utils/tools/mcp-servers/discover-servers.js';
import { readLastWords } from '../../utils/tools/mcp-servers/last-words.js';
import { describeSilence } from '../../utils/tools/mcp-servers/run-server.js';
import type { UserServers } from '../../utils/tools/mcp-servers/user-servers.js';
import type { McpManagementContext } from './mcp-management-context.js';

export function createServerListRoutes({ userMcpServers }: McpManagementContext, servers: UserServers) {
  async function describe(server: UserMcpServerConfig): Promise<ListedServer> {
    // The entry's path and hash and the raw manifest are taken out here, so that they do not reach
    // the client with the rest.
    const { entryPath: _path, entryHash: _hash, manifest: _manifest, ...told } = server;
    const consent = servers.consents.statusFor(server);
    const handle = userMcpServers.get(server.id);
    // A handle in the map is not enough, since its process may have ended.
    const runs = handle !== undefined && isRunning(handle.process);
    // A consent that is stale counts as awaiting-consent, just like none. Last words are read only
    // for a server that has consent and is not running, where they can explain why.
    return {
      ...told,
      consent,
      executionState: consent === 'granted' ? 'consented' : 'awaiting-consent',
      isRunning: runs,
      ...(runs && describeSilence(handle)),
      lastWords: consent === 'granted' && !runs ? readLastWords(server.path) : undefined,
      packages: await findPackages(server.path),
    };
  }

  return Router()
    .get('/mcp-server-list-user', async (_req, res) => {
      // Faulty folders are listed apart with their fault, so one broken manifest does not spoil
      // the whole list.
      const { servers: discovered, faulty } = await servers.survey();
      res.json({
        success: true,
        servers: await Promise.all(discovered.map(describe)),
        faulty,
      } satisfies ServerListAnswer);
    })

    .post('/mcp-server-reload-user', async (_req, res) => {
      const { servers: discovered, started, skipped } = await servers.restartAll();
      res.json({
        success: true,
        discovered: discovered.length,
        started,
        skipped,
        message: `Scanned ${discovered.length} MCP server manifest(s); started ${started.length}.`,
      } satisfies ServerScanAnswer);
    });
}
