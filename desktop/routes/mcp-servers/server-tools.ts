import { Router } from 'express';
import type { ServerToolsAnswer, TakenTool } from '#shared/agents/mcp-servers.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { disabledExecutionResult } from '../../config/v1-execution-policy.js';
import { isRunning } from '../../utils/tools/mcp-client/mcp-client.js';
import { toOfferedName } from '../../utils/tools/mcp-client/offered-name.js';
import { BUILT_IN_SERVER_TOOLS } from './built-in-server-tools.js';
import type { McpManagementContext } from './mcp-management-context.js';

export function createServerToolsRoute(context: McpManagementContext) {
  const { userMcpServers, queryMcpServerTools, getAllAvailableTools, debugLog } = context;

  async function findTakenTools(serverId: string, tools: JsonRecord[]): Promise<TakenTool[]> {
    const offered = await getAllAvailableTools(debugLog);
    return tools.flatMap((tool) => {
      const name = textOf(tool.name);
      const server = offered.find((each) => each.name === toOfferedName(name))?.server;
      if (server === serverId) return [];
      return [{ name, server: server ? (userMcpServers.get(server)?.config.name ?? server) : null }];
    });
  }

  return Router().get('/mcp-server-tools/:serverId', async ({ params: { serverId } }, res) => {
    if (serverId === 'built-in' || serverId === 'memory-search') {
      res.json({ success: true, tools: BUILT_IN_SERVER_TOOLS } satisfies ServerToolsAnswer);
      return;
    }
    const handle = userMcpServers.get(serverId);
    if (!handle || !isRunning(handle.process)) {
      const message = 'Server is not running. Enable it to list its tools.';
      res.json({
        ...disabledExecutionResult('thirdPartyMcp'),
        tools: [],
        message,
      } satisfies ServerToolsAnswer);
      return;
    }
    const tools = await queryMcpServerTools(handle);
    const takenTools = await findTakenTools(serverId, tools);
    res.json({
      success: true,
      tools: tools.map((tool) => ({ ...tool, source: serverId })),
      ...(takenTools.length > 0 && { takenTools }),
    } satisfies ServerToolsAnswer);
  });
}
