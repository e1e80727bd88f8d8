import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readFile } from 'node:fs/promises';
import { join, relative } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { isMissing } from '#base/files/json-file.js';
import { readFolder } from '#base/files/read-folder.js';
import { isWithinRoot } from '#base/paths/canonical-path.js';
import type { FaultyServer, ServerTransport } from '#shared/agents/mcp-servers.js';
import { errorMessage } from '#shared/values/unknown-values.js';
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
  return (await surveyServers(options)).servers;
}

/** With those that cannot be used, and why. */
export async function surveyServers({ dataRoot, activeProfileRoot, debugLog }: DiscoveryOptions) {
  const servers: UserMcpServerConfig[] = [];
  const faulty: FaultyServer[] = [];
  for (const root of [dataRoot, activeProfileRoot]) {
    if (!root) continue;
    try {
      const folder = join(root, 'mcp-servers');
      await mkdir(folder, { recursive: true });
      for (const entry of await readFolder(folder)) {
        const path = join(folder, entry.name);
        // Others lie there without being servers, such as what is left of a deleted one.
        if (!entry.isDirectory() || !existsSync(join(path, 'mcp.json'))) continue;
        try {
          servers.push(await readServer(path, entry.name));
        } catch (error) {
          debugLog('[mcp] a folder holds no usable server');
          faulty.push({ id: entry.name, path, fault: errorMessage(error) });
        }
      }
    } catch {
      debugLog('[mcp] a folder of servers could not be read');
    }
  }
  return { servers, faulty };
}

async function readServer(path: string, id: string): Promise<UserMcpServerConfig> {
  const manifest = await readManifest(path);
  const validation = validateManifest(manifest);
  if (!validation.valid) throw new Error(validation.error);
  const server = toConfig(path, id, manifest as McpServerManifest);
  return { ...server, entryHash: server.entryPath && (await hashEntry(path, server.entryPath)) };
}

/** What lies outside of the server's folder is no part of it. */
async function hashEntry(folder: string, entryPath: string): Promise<string> {
  const name = relative(folder, entryPath);
  if (!isWithinRoot(folder, entryPath)) throw new Error(`"entry" leads out of the server's folder: ${name}`);
  const script = await readFile(entryPath).catch((error) => {
    throw isMissing(error) ? new Error(`"entry" names a file that is not there: ${name}`) : error;
  });
  return createHash('sha256').update(script).digest('hex');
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
