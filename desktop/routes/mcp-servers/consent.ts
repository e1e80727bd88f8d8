/*
 * Grants and withdraws the consent for a user's MCP server and deletes its configuration. The
 * handlers leave the work to UserServers and turn its results into answers, with a refusal where
 * enabling or deleting finds no such server.
 */
import { Router } from 'express';
import type { ConsentGrantedAnswer } from '#shared/agents/mcp-servers.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { UserServers } from '../../utils/tools/mcp-servers/user-servers.js';
import { createMissingServer } from './named-server.js';

/** Whether a server may run, and whether the application still knows it. */
export function createServerConsentRoutes(servers: UserServers) {
  return Router()
    .post('/mcp-server-consent/:serverId', async ({ params: { serverId } }, res) => {
      const start = await servers.enable(serverId);
      // An empty result means the server is unknown. A failed start is something else: the consent
      // stands, so the answer is still a success, with running false and a warning.
      if (!start) throw createMissingServer(serverId);
      const { startError } = start;
      res.json({
        success: true,
        serverId,
        consent: 'granted',
        running: startError === undefined,
        ...(startError !== undefined && {
          warning: `Consent recorded, but the server failed to start: ${startError}`,
        }),
      } satisfies ConsentGrantedAnswer);
    })

    .delete('/mcp-server-consent/:serverId', async ({ params: { serverId } }, res) => {
      const revoked = await servers.disable(serverId);
      res.json({ success: true, serverId, consent: 'none', revoked, running: false });
    })

    .delete('/mcp-server-user/:serverId', async ({ params: { serverId } }, res) => {
      // Letters, digits, underscore and hyphen pass, at least one of them: my-server_2 is
      // accepted, while an id with a dot or a slash is refused before `forget` sees it.
      if (!/^[\w-]+$/.test(serverId)) throw new Refusal(400, 'Invalid MCP server ID');
      if (!(await servers.forget(serverId))) throw createMissingServer(serverId);
      res.json({ success: true, serverId, message: 'MCP server configuration deleted' });
    });
}
