/*
 * Answers with the user's MCP servers and their state, or restarts them all and reports what was
 * started and skipped. The list joins three sources by server id: what discovery finds, the
 * recorded consents, and the handles of started processes.
 */
import { Router } from 'express';
import type { ServerListAnswer, ServerScanAnswer } from '../../../src/shared/mcp-servers.js';
import { isRunning } from '../../utils/mcp-client/mcp-client.js';
import type { UserServers } from '../../utils/mcp-servers/user-servers.js';
import type { McpManagementContext } from './mcp-management-context.js';

export function createServerListRoutes({ userMcpServers }: McpManagementContext, servers: UserServers) {
  return Router()
    .get('/mcp-server-list-user', async (_req, res) => {
      const discovered = await servers.discover();
      // Takes entryPath and manifest out of each server, so neither reaches the client; the
      // manifest is still needed to look up the consent.
      res.json({
        success: true,
        servers: discovered.map(({ entryPath: _entryPath, manifest, ...server }) => {
          const consent = servers.consents.statusFor({ id: server.id, manifest });
          // A handle can outlast its process, so having one is not enough to count as running.
          const handle = userMcpServers.get(server.id);
          return {
            ...server,
            consent,
            executionState: consent === 'granted' ? 'consented' : 'awaiting-consent',
            isRunning: handle !== undefined && isRunning(handle.process),
          };
        }),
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
