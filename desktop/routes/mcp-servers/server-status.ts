/*
 * Reports whether the built-in server and the user's servers are running, from the processes held
 * in memory and without a look at the disk. A user server without a handle is therefore absent,
 * not listed as stopped.
 */
import { Router } from 'express';
import type { ServerStatusAnswer } from '#shared/agents/mcp-servers.js';
import { isRunning } from '../../utils/tools/mcp-client/mcp-client.js';
import type { McpManagementContext } from './mcp-management-context.js';

/**
 * The context is kept whole: taking mcpServerProcess out here would fix its value before that
 * server starts.
 */
export function createServerStatusRoute(context: McpManagementContext) {
  return Router().get('/mcp-server-status', (_req, res) => {
    const builtIn = context.mcpServerProcess;
    res.json({
      builtIn: { running: builtIn !== null && !builtIn.killed, pid: builtIn?.pid ?? null },
      userServers: [...context.userMcpServers.values()].map(({ process, config, started }) => ({
        id: config.id,
        name: config.name,
        version: config.version,
        running: isRunning(process),
        started,
      })),
    } satisfies ServerStatusAnswer);
  });
}
