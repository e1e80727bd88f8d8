import { existsSync } from 'node:fs';
import { mkdir, readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { parseJson } from '#base/files/parse-json.js';
import { rm } from '#base/files/rename-and-remove.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { getActiveDataRoot } from '#base/paths/data-root.js';
import { portableName } from '#shared/texts/portable-name.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import type { McpServerManifest } from './manifest.js';

/** The server's folder that holds the file; that of the data root goes first. The id must be a plain folder name. */
export function findServerDir(dataRoot: string, serverId: string, fileName = ''): string | undefined {
  return [dataRoot, getActiveDataRoot(dataRoot)]
    .map((root) => join(root, 'mcp-servers', serverId))
    .find((folder) => existsSync(join(folder, fileName)));
}

export async function readManifest(serverDir: string): Promise<JsonRecord> {
  const manifest: unknown = parseJson(await readFile(join(serverDir, 'mcp.json'), 'utf8'));
  if (!isRecord(manifest)) throw new Error('mcp.json holds no manifest');
  return manifest;
}

/** A new folder, named after the server; there is no path when one of that name exists. */
export async function createServerFolder(
  dataRoot: string,
  manifest: McpServerManifest,
  /** Also part of the new server: when this fails, there is none. */
  saveEnv: (serverId: string) => Promise<void>,
): Promise<{ serverId: string; path?: string }> {
  const serverId = portableName(manifest.name, (name) =>
    name
      .toLowerCase()
      .replaceAll(/[^a-z0-9_-]/g, '-')
      .replaceAll(/-+/g, '-'),
  );
  const path = join(getActiveDataRoot(dataRoot), 'mcp-servers', serverId);
  await mkdir(dirname(path), { recursive: true });
  try {
    await mkdir(path);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return { serverId };
    throw error;
  }
  try {
    await saveEnv(serverId);
    await writeFileAtomic(join(path, 'mcp.json'), `${JSON.stringify(manifest, null, 2)}\n`);
  } catch (error) {
    // Its name would be taken for good.
    await rm(path, { recursive: true, force: true });
    throw error;
  }
  return { serverId, path };
}
