/*
 * Joins the general builder routes with two that write straight into the chats of the MCP server
 * builder. Each chat is a file with one JSON value per line, and both routes only append to it.
 * The same builder object backs both sets of routes, so they work on the same chats.
 */
import { Router } from 'express';
import { appendJsonLine } from '#base/files/json-lines.js';
import { recordOf } from '#shared/values/unknown-values.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { createMcpServerBuilder } from '../../utils/tools/ai-builders/mcp-server-builder.js';
import type { UserServers } from '../../utils/tools/mcp-servers/user-servers.js';
import { createBuilderRoutes, refuseMissing, requireMessage } from '../ai-builders/builder-routes.js';
import type { McpManagementContext } from './mcp-management-context.js';

/** The chats in which a model writes MCP servers. */
export function createServerBuilderRoutes(context: McpManagementContext, servers: UserServers) {
  const builder = createMcpServerBuilder(context.KESTRELBAY_ROOT, servers);
  const { chats } = builder;

  const router = Router()
    /** Only keeps the message; `stream` has it answered. */
    .post('/mcp-server-builders/:builderId/chat', async ({ params: { builderId }, body }, res) => {
      const content = requireMessage(body);
      // Looks up an existing chat only; the append route uses `locate` instead because it may
      // begin one.
      const chat = (await chats.find(builderId)) ?? refuseMissing();
      await appendJsonLine(chat, { type: 'user', content, timestamp: new Date().toISOString() });
      res.json({ success: true, message: 'Message saved' });
    })

    /** Also begins a chat, which then has no name. */
    .post('/mcp-server-builders/:builderId/append', async ({ params: { builderId }, body }, res) => {
      const { turn } = recordOf(body);
      // The typeof of null is 'object' too, so null has to be ruled out separately.
      if (typeof turn !== 'object' || turn === null) throw new Refusal(400, 'Turn object is required');
      await appendJsonLine((await chats.locate(builderId)) ?? refuseMissing(), turn);
      res.json({ success: true });
    });

  // The general routes are asked first, and a request they do not answer falls through to the two
  // above.
  return Router().use(createBuilderRoutes(builder, context), router);
}
