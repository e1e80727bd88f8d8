import type { RouteContext } from '../../server/route-context.js';
import type { BuilderServices } from '../../utils/tools/ai-builders/play-builder-turn.js';

export type McpManagementContext = BuilderServices &
  Pick<
    RouteContext,
    | 'userMcpServers'
    | 'settingsManager'
    | 'encryptLocal'
    | 'errands'
    | 'decryptLocal'
    | 'KESTRELBAY_ROOT'
    // Read at each use: the built-in server starts after the routes.
    | 'mcpServerProcess'
    | 'queryMcpServerTools'
    | 'getAllAvailableTools'
    | 'debugLog'
  >;
