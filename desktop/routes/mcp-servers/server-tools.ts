import { Router } from 'express';
import type { ServerToolsAnswer } from '../../../src/shared/mcp-servers.js';
import { disabledExecutionResult } from '../../config/v1-execution-policy.js';
import { isRunning } from '../../utils/tools/mcp-client/mcp-client.js';
import { BUILT_IN_SERVER_TOOLS } from './built-in-server-tools.js';
import type { McpManagementContext } from './mcp-management-context.js';

export function createServerToolsRoute({ userMcpServers, queryMcpServerTools }: McpManagementContext) {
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
    res.json({
      success: true,
      tools: tools.map((tool) => ({ ...tool, source: serverId })),
    } satisfies ServerToolsAnswer);
  });
}
