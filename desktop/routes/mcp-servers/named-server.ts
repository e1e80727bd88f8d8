import { isSingleSegment } from '#base/paths/path-policy.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { findServerDir } from '../../utils/tools/mcp-servers/server-folder.js';

/** Paths are built from it. */
export function requireFolderName(serverId: string): string {
  if (!isSingleSegment(serverId)) throw new Refusal(400, 'Invalid MCP server ID');
  return serverId;
}

/** The folder of the server, which must hold the file when one is given. */
export function requireServerDir(dataRoot: string, serverId: string, fileName?: string): string {
  const serverDir = findServerDir(dataRoot, requireFolderName(serverId), fileName);
  if (!serverDir) throw createMissingServer(serverId);
  return serverDir;
}

export function createMissingServer(serverId: string): Refusal {
  return new Refusal(404, `Server ${serverId} not found`);
}
