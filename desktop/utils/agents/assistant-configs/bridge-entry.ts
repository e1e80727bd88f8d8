import { existsSync } from 'node:fs';
import { findMemorySearchScript } from '../../tools/mcp-servers/built-in-server.js';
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

/** The server that searches a profile's memories by itself; null where it is not built. */
export function toArchiveEntry({ command, env }: BridgeEntry, memoryPath: string) {
  const script = findMemorySearchScript();
  if (!existsSync(script)) return null;
  const { KESTRELBAY_MCP_CLIENT_ID: _, ...dataRoot } = env;
  return { command, args: [script], env: { KESTRELBAY_MEMORY_PATH: memoryPath, ...dataRoot } };
}

/** The bridge for coding assistants, which also works in the open window, started in the same way. */
export function toStudioEntry({ command, env }: BridgeEntry) {
  const { KESTRELBAY_MCP_CLIENT_ID: _, ...studioEnv } = env;
  return { command, args: [findBridgeScript('mcp-bridge')], env: studioEnv };
}
