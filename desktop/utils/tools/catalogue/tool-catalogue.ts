import type { DebugLog } from '#base/debug-log.js';
import { filterV1Tools } from '../../../config/v1-execution-policy.js';
import type { Settings } from '../../../settings/settings.js';
import type { ToolDefinition } from '../../models/chat/tool-converters.js';
import { createMcpClient } from '../mcp-client/mcp-client.js';
import type { UserMcpServers } from '../mcp-servers/run-server.js';
import { getMcpServerEnvPath } from '../mcp-servers/server-env.js';
import { BUILT_IN_TOOLS, findBuiltInTool } from './built-in-tools.js';
import { filterContextualTools } from './contextual-tools.js';

export type ToolCatalogue = ReturnType<typeof createToolCatalogue>;

type CatalogueServices = {
  userMcpServers: UserMcpServers;
  KESTRELBAY_ROOT: string;
  settingsManager: Pick<Settings, 'getSettings' | 'changeSettings'>;
};

/** What models are offered: the built-in tools, then those of the user's MCP servers. */
export function createToolCatalogue(services: CatalogueServices) {
  const { userMcpServers, KESTRELBAY_ROOT, settingsManager } = services;
  // Also the other names of a built-in tool are taken: a call would reach that one.
  const isTaken = (name: string) => findBuiltInTool(name) !== undefined;
  const client = createMcpClient({ userMcpServers, settingsManager, isTaken });

  function getBuiltInTools(): ToolDefinition[] {
    return BUILT_IN_TOOLS.map(({ name, description, parameters }) => ({ name, description, parameters }));
  }

  /** Each name once. */
  async function getAllAvailableTools(debugLog: DebugLog): Promise<ToolDefinition[]> {
    return filterV1Tools([...getBuiltInTools(), ...(await client.listMcpTools(debugLog))]);
  }

  return {
    getBuiltInTools,
    getAllAvailableTools,
    filterContextualTools,
    queryMcpServerTools: client.queryMcpServerTools,
    executeMcpTool: client.executeMcpTool,
    getMcpServerEnvPath: (serverId: string) => getMcpServerEnvPath(KESTRELBAY_ROOT, serverId),
  };
}
