import type { RouteContext } from '../../server/route-context.js';

export type McpManagementContext = Pick<
  RouteContext,
  | 'debugLog'
  | 'userMcpServers'
  | 'settingsManager'
  | 'encryptLocal'
  | 'decryptLocal'
  | 'KESTRELBAY_ROOT'
  // Read at each use: the built-in server starts after the routes.
  | 'mcpServerProcess'
  | 'queryMcpServerTools'
>;
