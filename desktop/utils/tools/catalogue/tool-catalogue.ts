import type { DebugLog } from '#base/debug-log.js';
import { filterV1Tools } from '../../../config/v1-execution-policy.js';
import type { ToolDefinition } from '../../models/chat/tool-converters.js';
import { createMcpClient } from '../mcp-client/mcp-client.js';
import type { UserMcpServers } from '../mcp-servers/run-server.js';
import { getMcpServerEnvPath } from '../mcp-servers/server-env.js';
import { BUILT_IN_TOOLS, findBuiltInTool } from './built-in-tools.js';
import { filterContextualTools } from './contextual-tools.js';

export type ToolCatalogue = ReturnType<typeof createToolCatalogue>;

type CatalogueServices = { userMcpServers: UserMcpServers; KESTRELBAY_ROOT: string };

/** What models are offered: the built-in tools, then those of the user's MCP servers. */
export function createToolCatalogue({ userMcpServers, KESTRELBAY_ROOT }: CatalogueServices) {
  const { queryMcpServerTools, listMcpTools, executeMcpTool } = createMcpClient({ userMcpServers });

  function getBuiltInTools(): ToolDefinition[] {
    return BUILT_IN_TOOLS.map(({ name, description, parameters }) => ({ name, description, parameters }));
  }

  /** Each name once. No server of the user takes the place of a built-in tool, or brings back a reserved one. */
  async function getAllAvailableTools(debugLog: DebugLog): Promise<ToolDefinition[]> {
    const tools = new Map(getBuiltInTools().map((tool) => [tool.name, tool]));
    for (const tool of await listMcpTools(debugLog)) {
      // Also the other names of a built-in tool are taken: a call would reach that one.
      if (!tools.has(tool.name) && !findBuiltInTool(tool.name)) tools.set(tool.name, tool);
    }
    return filterV1Tools([...tools.values()]);
  }

  return {
    getBuiltInTools,
    getAllAvailableTools,
    filterContextualTools,
    queryMcpServerTools,
    executeMcpTool,
    getMcpServerEnvPath: (serverId: string) => getMcpServerEnvPath(KESTRELBAY_ROOT, serverId),
  };
}
