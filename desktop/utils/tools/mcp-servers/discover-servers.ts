import { createHash } from 'node:crypto';
import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { readFolder } from '#base/files/read-folder.js';
import { isWithinRoot } from '#base/paths/canonical-path.js';
import type { ServerTransport } from '#shared/agents/mcp-servers.js';
import { type McpServerManifest, validateManifest } from './manifest.js';
import { readManifest } from './server-folder.js';

/** A server that the user has put into one of the folders, running or not. */
export type UserMcpServerConfig = {
  /** The name of its folder. */
  id: string;
  name: string;
  version: string;
  description: string;
  path: string;
  /** Of the script that is run, for `stdio` only. */
  entryPath: string | null;
  /** Of that script's content. */
  entryHash: string | null;
  manifest: McpServerManifest;
  type: string;
  transport: ServerTransport;
  url: string | null;
  command: string | null;
  args: string[];
  auth: string;
};

export type DiscoveryOptions = { dataRoot: string; activeProfileRoot?: string; debugLog: DebugLog };

/** All servers with a usable manifest, those of the data root first. The same id may stand in both places. */
export async function discoverUserMcpServers(options: DiscoveryOptions): Promise<UserMcpServerConfig[]> {
  const { dataRoot, activeProfileRoot, debugLog } = options;
  const servers: UserMcpServerConfig[] = [];
  for (const root of [dataRoot, activeProfileRoot]) {
    if (!root) continue;
    try {
      const folder = join(root, 'mcp-servers');
      await mkdir(folder, { recursive: true });
      for (const entry of await readFolder(folder)) {
        const server = entry.isDirectory() && (await readServer(folder, entry.name, debugLog));
        if (server) servers.push(server);
      }
    } catch {
      debugLog('[mcp] a folder of servers could not be read');
    }
  }
  return servers;
}

async function readServer(
  folder: string,
  id: string,
  debugLog: DebugLog,
): Promise<UserMcpServerConfig | undefined> {
  const path = join(folder, id);
  try {
    const manifest = await readManifest(path);
    const validation = validateManifest(manifest);
    if (!validation.valid) throw new Error(validation.error);
    const server = toConfig(path, id, manifest as McpServerManifest);
    return { ...server, entryHash: server.entryPath && (await hashEntry(path, server.entryPath)) };
  } catch {
    debugLog('[mcp] a folder holds no usable server');
    return undefined;
  }
}

/** Throws when there is no such file. What lies outside of the server's folder is no part of it. */
async function hashEntry(folder: string, entryPath: string): Promise<string> {
  if (!isWithinRoot(folder, entryPath)) throw new Error('The entry lies elsewhere');
  return createHash('sha256')
    .update(await readFile(entryPath))
    .digest('hex');
}

function toConfig(
  path: string,
  id: string,
  manifest: McpServerManifest,
): Omit<UserMcpServerConfig, 'entryHash'> {
  const { name, version, description, type, transport, entry, url, command, args, auth } = manifest;
  return {
    id,
    name: name || id,
    version: version || '1.0.0',
    description: description || '',
    path,
    entryPath: transport && transport !== 'stdio' ? null : join(path, entry!),
    manifest,
    type: type || 'javascript',
    transport: transport || 'stdio',
    url: url || null,
    command: command || null,
    args: Array.isArray(args) ? args : [],
    auth: auth || 'none',
  };
}
