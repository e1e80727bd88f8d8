/*
 * Reads and saves the environment values of one MCP server. Both routes derive the file from the
 * server id through getPath; values pass through decryptLocal on reading and encryptLocal on
 * saving.
 */
import { Router } from 'express';
import type { ServerEnvironment } from '#shared/agents/mcp-servers.js';
import { isRecord, recordOf } from '#shared/values/unknown-values.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import {
  getMcpServerEnvPath,
  openServerEnv,
  saveServerEnv,
} from '../../utils/tools/mcp-servers/server-env.js';
import type { McpManagementContext } from './mcp-management-context.js';
import { requireFolderName } from './named-server.js';

/** The values that a server finds in its environment from its next start on. */
export function createServerEnvRoutes({ KESTRELBAY_ROOT, encryptLocal, decryptLocal }: McpManagementContext) {
  // The id becomes part of a path, so it goes through requireFolderName first, and both routes
  // share that check by calling this.
  const getPath = (serverId: string) => getMcpServerEnvPath(KESTRELBAY_ROOT, requireFolderName(serverId));

  return Router()
    .get('/mcp-server-env/:serverId', async (req, res) => {
      const envVars = await openServerEnv(getPath(req.params.serverId), decryptLocal);
      res.json({ success: true, envVars } satisfies ServerEnvironment);
    })

    .post('/mcp-server-env/:serverId', async (req, res) => {
      // Worked out before the body is read, so an unusable id is refused whatever the values are.
      const path = getPath(req.params.serverId);
      const { envVars } = recordOf(req.body);
      if (!isRecord(envVars)) throw new Refusal(400, 'envVars must be an object');
      await saveServerEnv(path, envVars, encryptLocal);
      res.json({ success: true, message: 'Environment variables saved' });
    });
}
