/*
 * Joins the route groups for MCP servers into one Express router. The object made by
 * createUserServers is built once per call and handed to five of the groups, so they act on the
 * same one, while the others need the context alone. The failure handling for these addresses is
 * registered ahead of the groups. Its pattern runs to the next slash, so /mcp-server-env/notes is
 * matched by its whole first segment, /mcp-server-env.
 */
import { Router } from 'express';
import { onFailure } from '../../utils/system/http/refusal.js';
import { createUserServers } from '../../utils/tools/mcp-servers/user-servers.js';
import { createServerBuilderRoutes } from './builder.js';
import { createServerConsentRoutes } from './consent.js';
import { createServerCreationRoutes } from './create-server.js';
import { createServerEnvRoutes } from './environment.js';
import { createInstallationRoutes } from './installation.js';
import { createServerInstructionsRoutes } from './instructions.js';
import type { McpManagementContext } from './mcp-management-context.js';
import { createServerListRoutes } from './server-list.js';
import { createServerStatusRoute } from './server-status.js';
import { createServerToolsRoutes } from './server-tools.js';

/** The user's MCP servers: what they are, what they get, and whether they may run. */
export function createMcpManagementRoutes(context: McpManagementContext) {
  // Create this once and pass it on: a second one in a group would not be the object the other
  // groups work with.
  const servers = createUserServers(context);

  // The addresses share no whole part of a path, only how it begins.
  return Router()
    .use(/^\/mcp-server-[^/]+/, onFailure({ success: false }))
    .use(
      createServerStatusRoute(context),
      createServerListRoutes(context, servers),
      createServerConsentRoutes(servers),
      createServerEnvRoutes(context),
      createServerInstructionsRoutes(context),
      createInstallationRoutes(context, servers),
      createServerCreationRoutes(context),
      createServerToolsRoutes(context, servers),
      createServerBuilderRoutes(context, servers),
    );
}
