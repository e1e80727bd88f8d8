import { existsSync } from 'node:fs';
import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { parseJson } from '#base/files/parse-json.js';
import { readFolder } from '#base/files/read-folder.js';
import { rm } from '#base/files/rename-and-remove.js';
import { getActiveDataRoot } from '#base/paths/data-root.js';
import { isSingleSegment } from '#base/paths/path-policy.js';
import { type CustomNodeDefinition, summarizeManifest } from '#shared/graph/custom-nodes.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';

const MANIFEST_FILE = 'node.json';
const COMPONENT_FILE = 'NodeComponent.tsx';

type StoreOptions = { dataRoot: string; debugLog: DebugLog };

export type CustomNodeStore = ReturnType<typeof createCustomNodeStore>;

/** The kinds of nodes that the user has made, each a folder. The disk is read anew each time: users put folders there, too. */
export function createCustomNodeStore({ dataRoot, debugLog }: StoreOptions) {
  /** Where they lie; made when missing. */
  async function getCustomNodesDir(): Promise<string> {
    const folder = join(getActiveDataRoot(dataRoot), 'custom-nodes');
    await mkdir(folder, { recursive: true });
    return folder;
  }

  /** Undefined when there is no such node. */
  async function findDir(nodeId: string): Promise<string | undefined> {
    if (!isSingleSegment(nodeId)) return undefined;
    const folder = join(await getCustomNodesDir(), nodeId);
    return existsSync(folder) ? folder : undefined;
  }

  async function list(): Promise<CustomNodeDefinition[]> {
    const folder = await getCustomNodesDir();
    const entries = await readFolder(folder);
    const ids = entries.flatMap((entry) => (entry.isDirectory() ? [entry.name] : [])).sort();
    return Promise.all(
      ids.map(async (id) => {
        const path = join(folder, id);
        return { ...summarizeManifest(await readManifestOrNothing(path), id), id, path };
      }),
    );
  }

  /** The manifest as it was written, and the source text of the node's own visual. */
  async function read(nodeId: string) {
    const folder = await findDir(nodeId);
    if (!folder) return undefined;
    const manifest = await readManifest(folder);
    const component = await readOptional(join(folder, COMPONENT_FILE));
    return {
      ...(manifest === undefined
        ? { name: nodeId, version: '1.0.0', description: '', toolMapping: {} }
        : recordOf(manifest)),
      id: nodeId,
      component: component ?? '',
    };
  }

  /** For a run: nothing when the file is missing or damaged. */
  async function loadNodeManifest(nodeId: string): Promise<unknown> {
    const folder = await findDir(nodeId);
    return folder && readManifestOrNothing(folder);
  }

  /** Answers the name that the node had; undefined when there was none. */
  async function remove(nodeId: string): Promise<string | undefined> {
    const folder = await findDir(nodeId);
    if (!folder) return undefined;
    const { name } = recordOf(await readManifestOrNothing(folder));
    await rm(folder, { recursive: true });
    return textOf(name) || nodeId;
  }

  async function readManifestOrNothing(folder: string): Promise<unknown> {
    try {
      return await readManifest(folder);
    } catch {
      debugLog('[custom-nodes] a manifest cannot be read');
      return undefined;
    }
  }

  return { getCustomNodesDir, list, read, loadNodeManifest, remove };
}

async function readManifest(folder: string): Promise<unknown> {
  const text = await readOptional(join(folder, MANIFEST_FILE));
  return text === undefined ? undefined : parseJson(text);
}

async function readOptional(path: string): Promise<string | undefined> {
  try {
    return await readFile(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}
