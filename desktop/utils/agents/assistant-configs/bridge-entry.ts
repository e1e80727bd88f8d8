import { describeDataRoot, findBridgeScript } from '../claude-bridge/bridge-script.js';

/** How an MCP client starts the bridge for outside AIs, as its configuration file says it. */
export type BridgeEntry = {
  command: string;
  args: [bridgePath: string];
  env: Record<string, string> & { KESTRELBAY_MCP_CLIENT_ID: string };
};

/** Under the name `clientId` the user finds the client's requests in the activity log. */
export function createBridgeEntry({
  clientId,
  isPackaged,
  dataRoot,
}: {
  clientId: string;
  isPackaged: boolean;
  dataRoot: string;
}): BridgeEntry {
  return {
    // An installed application brings its own runtime; on the search path there may be none.
    command: isPackaged ? process.execPath : 'node',
    args: [findBridgeScript('mcp-bridge-external')],
    env: { KESTRELBAY_MCP_CLIENT_ID: clientId, ...describeDataRoot(dataRoot) },
  };
}

/** The bridge for coding assistants, which also works in the open window, started in the same way. */
export function toStudioEntry({ command, env }: BridgeEntry) {
  const { KESTRELBAY_MCP_CLIENT_ID: _, ...studioEnv } = env;
  return { command, args: [findBridgeScript('mcp-bridge')], env: studioEnv };
}
