/*
 * Tells which tools a server has and under which names models see them, and stores whether the
 * user allows a tool that asks first. The built-in ids are answered from a fixed list, a server
 * that is not running with an empty one, and a running server is asked directly. For the last,
 * describeOffers adds the name and permission from the settings, which the second route changes
 * through the consents.
 */
import { Router } from 'express';
import type { AllowedToolRequest, ServerToolsAnswer, ToolOffer } from '#shared/agents/mcp-servers.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { disabledExecutionResult } from '../../config/v1-execution-policy.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { isDestructive } from '../../utils/tools/mcp-client/ask-to-change.js';
import { isRunning } from '../../utils/tools/mcp-client/mcp-client.js';
import { findToolName } from '../../utils/tools/mcp-client/tool-names.js';
import { isToolAllowed } from '../../utils/tools/mcp-servers/consent-store.js';
import type { UserServers } from '../../utils/tools/mcp-servers/user-servers.js';
import { BUILT_IN_SERVER_TOOLS } from './built-in-server-tools.js';
import type { McpManagementContext } from './mcp-management-context.js';
import { createMissingServer } from './named-server.js';

export function createServerToolsRoutes(context: McpManagementContext, { consents }: UserServers) {
  const { userMcpServers, queryMcpServerTools, getAllAvailableTools, settingsManager, debugLog } = context;

  async function describeOffers(serverId: string, tools: JsonRecord[]): Promise<ToolOffer[]> {
    // By this, each has its name.
    await getAllAvailableTools(debugLog);
    // Read only after the wait above, so that names given out during it are included.
    const settings = settingsManager.getSettings();
    // A tool without a name to offer gets null. The field asksFirst is there only for destructive
    // tools: true until the user allows the tool, then false.
    return tools.map((tool) => {
      const name = textOf(tool.name);
      return {
        name,
        offeredAs: findToolName(settings, { serverId, name }) ?? null,
        ...(isDestructive(tool) && { asksFirst: !isToolAllowed(settings, { serverId, tool }) }),
      };
    });
  }

  return Router()
    .get('/mcp-server-tools/:serverId', async ({ params: { serverId } }, res) => {
      // These ids have no handle among the user's servers, so they must be answered before the
      // lookup below, which would call them not running.
      if (serverId === 'built-in' || serverId === 'memory-search') {
        res.json({ success: true, tools: BUILT_IN_SERVER_TOOLS } satisfies ServerToolsAnswer);
        return;
      }
      const handle = userMcpServers.get(serverId);
      if (!handle || !isRunning(handle.process)) {
        const message = 'Server is not running. Enable it to list its tools.';
        // Sent as an ordinary answer, not a refusal, so the client can show the message beside an
        // empty list.
        res.json({
          ...disabledExecutionResult('thirdPartyMcp'),
          tools: [],
          message,
        } satisfies ServerToolsAnswer);
        return;
      }
      const tools = await queryMcpServerTools(handle);
      // The source added to each tool is the server's id; the offers are worked out from the tools
      // as the server gave them.
      res.json({
        success: true,
        tools: tools.map((tool) => ({ ...tool, source: serverId })),
        offers: await describeOffers(serverId, tools),
      } satisfies ServerToolsAnswer);
    })

    .post('/mcp-server-allowed-tool/:serverId', async ({ params: { serverId }, body }, res) => {
      const { tool, isAllowed }: Partial<AllowedToolRequest> = recordOf(body);
      // The type above is only a claim about the body. Without this check a text such as "false"
      // could be stored as a permission.
      if (typeof tool !== 'string' || typeof isAllowed !== 'boolean') {
        throw new Refusal(400, 'tool must be a name, and isAllowed true or false');
      }
      // A falsy result means there was no such server to store the choice for, which becomes a
      // 404.
      if (!(await consents.allowTool(serverId, tool, isAllowed))) throw createMissingServer(serverId);
      res.json({ success: true });
    });
}
