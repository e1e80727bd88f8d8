import { randomBytes } from 'node:crypto';
import { existsSync, statSync } from 'node:fs';
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join, posix } from 'node:path';
import { parseJson } from '#base/files/parse-json.js';
import { rename, rm } from '#base/files/rename-and-remove.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import { flushFolder } from '#base/files/write-atomic.js';
import { isSingleSegment, validatePathId } from '#base/paths/path-names.js';
import { admitLateWriters, isTooLate, refuseLateWriters, wasDeleted } from '../records/late-writers.js';
import { storeLog } from '../store-log.js';
import {
  type CanonicalPath,
  requireCanonicalPath,
  resolveCanonicalPath,
  revalidateCanonicalPath,
} from './graph-path.js';

/** Gives a deleted graph back, once, in the process that deleted it. */
export type GraphDeletionStage = { readonly graphId: string; readonly staged: true };

export type GraphStore = ReturnType<typeof createGraphStore>;

type StagedFile = { former: string; recovery: string };

const SOURCES = [
  'ChatGPT',
  'Claude',
  'Claude Code',
  'Gemini',
  'Cursor',
  'Grok',
  'Twitter',
  'Kestrelbay',
  'Lumora',
];
const LEGACY_FOLDER = 'flow/graphs';
/** Every folder that may hold graphs, in the order in which they are searched. */
export const GRAPH_FOLDERS = [
  ...SOURCES.flatMap((source) => getSubfoldersForSource(source).map((subfolder) => `${source}/${subfolder}`)),
  LEGACY_FOLDER,
];
/** Where deleted graphs go. */
export const RECOVERY_FOLDER = '.graph-recovery';

const stagedFiles = new WeakMap<GraphDeletionStage, StagedFile[]>();
/** A graph is saved, deleted and restored in turn: a save that has begun would bring a deleted graph back. */
const changes = createWorkQueue();

/** Whether graphs are looked for in a folder, given relative to the store. */
export function holdsGraphs(folder: string): boolean {
  return GRAPH_FOLDERS.includes(folder);
}

/** The canvas graphs of a profile, one JSON file each, wherever an import or an earlier version has put them. */
export function createGraphStore({ basePath }: { basePath: string }) {
  /** Writes the graph back to where it is; a new one goes to the folder of its kind. */
  async function saveGraphDefinition(graphId: string, graph: unknown, isImported = false): Promise<void> {
    assertValidGraphId(graphId);
    await inTurn(graphId, async () => {
      if (isTooLate(nameOf(graphId))) throw new Error('This canvas was deleted meanwhile');
      const location = findGraphLocation(graphId)?.relativePath ?? newGraphLocation(graphId, isImported);
      await ensureFolder(posix.dirname(location));
      try {
        await replaceGraph(location, JSON.stringify(graph, null, 2));
      } catch (error) {
        storeLog.error(`Error saving graph definition ${graphId}:`, error);
        throw error;
      }
    });
  }

  async function replaceGraph(location: string, text: string): Promise<void> {
    const target = resolveGraphPath(location);
    const temporary = resolveGraphPath(`${location}.tmp-${Date.now()}-${randomBytes(3).toString('hex')}`);
    try {
      await writeFile(pathNow(temporary), text, { flush: true });
      await rename(pathNow(temporary), pathNow(target));
      await flushFolder(dirname(target.path));
    } catch (error) {
      await removeLeftover(temporary);
      throw error;
    }
  }

  async function loadGraphDefinition(graphId: string): Promise<unknown> {
    assertValidGraphId(graphId);
    const location = findGraphLocation(graphId);
    if (!location) return null;
    const path = pathNow(location.proof);
    const graph: unknown = parseJson(await readFile(path, 'utf8'));
    storeLog.info(`Loaded graph definition: ${path}`);
    return graph;
  }

  /** When the graph was last written, in milliseconds since the epoch; null when there is none. */
  async function readGraphSaveTime(graphId: string): Promise<number | null> {
    assertValidGraphId(graphId);
    // Every save asks. To prove each path, as for what a graph holds, would take as long as the save itself.
    for (const folder of GRAPH_FOLDERS) {
      const file = statSync(join(basePath, folder, `${graphId}.json`), { throwIfNoEntry: false });
      if (file) return file.mtimeMs;
    }
    return null;
  }

  async function listGraphDefinitions(): Promise<string[]> {
    const ids = new Set<string>();
    for (const folder of GRAPH_FOLDERS) {
      const proof = findPath(folder);
      if (!proof || !statSync(proof.path).isDirectory()) continue;
      for (const name of await readdir(pathNow(proof))) {
        if (!name.endsWith('.json')) continue;
        const graphId = name.slice(0, -'.json'.length);
        if (validatePathId(graphId).ok) ids.add(graphId);
        else storeLog.warn(`Ignoring graph file with unsafe identifier: ${name}`);
      }
    }
    storeLog.info(`Listed ${ids.size} graph definitions`);
    return [...ids].sort();
  }

  /** Moves every copy of the graph aside: an older one would otherwise take the place of the deleted one. */
  async function stageGraphDefinitionDeletion(graphId: string): Promise<GraphDeletionStage | null> {
    assertValidGraphId(graphId);
    return inTurn(graphId, () => stageEveryCopy(graphId));
  }

  async function stageEveryCopy(graphId: string): Promise<GraphDeletionStage | null> {
    const copies = [...existingLocations(graphId)];
    if (copies.length === 0) return null;
    await ensureFolder(RECOVERY_FOLDER);
    const staged: StagedFile[] = [];
    try {
      for (const { relativePath: former } of copies) {
        const name = `${graphId}-deleted-${Date.now()}-${randomBytes(4).toString('hex')}.json`;
        const recovery = `${RECOVERY_FOLDER}/${name}`;
        await move(former, recovery);
        staged.push({ former, recovery });
      }
    } catch (error) {
      for (const { former, recovery } of staged) await move(recovery, former);
      throw error;
    }
    refuseLateWriters(nameOf(graphId));
    const stage = Object.freeze({ graphId, staged: true } as const);
    stagedFiles.set(stage, staged);
    return stage;
  }

  async function restoreStagedGraphDefinition(stage: GraphDeletionStage): Promise<void> {
    await inTurn(stage.graphId, () => restoreEveryCopy(stage));
  }

  async function restoreEveryCopy(stage: GraphDeletionStage): Promise<void> {
    const files = stagedFiles.get(stage);
    if (!files) {
      throw new Error('invalid_graph_recovery_proof: An issued graph recovery proof is required');
    }
    for (const { former, recovery } of files) {
      await ensureFolder(posix.dirname(former));
      if (existsSync(resolveGraphPath(former).path)) {
        throw new Error('graph_restore_conflict: The original graph path is already occupied');
      }
      if (!existsSync(resolveGraphPath(recovery).path)) {
        throw new Error('graph_recovery_missing: The staged graph no longer exists');
      }
    }
    for (const { former, recovery } of files) await move(recovery, former);
    admitLateWriters(nameOf(stage.graphId));
    stagedFiles.delete(stage);
  }

  /** What the deleted graph's copies are called in the recovery folder. */
  function listRescuedGraphs(stage: GraphDeletionStage): string[] {
    return (stagedFiles.get(stage) ?? []).map(({ recovery }) => posix.basename(recovery));
  }

  /** For what the user wants gone for good, at any later time. */
  async function eraseRescuedGraphs(names: readonly string[]): Promise<void> {
    for (const name of names.filter(isSingleSegment)) {
      await rm(pathNow(resolveGraphPath(`${RECOVERY_FOLDER}/${name}`)), { force: true });
    }
  }

  /** The deleted graph stays in the recovery folder. */
  async function deleteGraphDefinition(graphId: string): Promise<void> {
    const stage = await stageGraphDefinitionDeletion(graphId);
    if (!stage) storeLog.warn(`Attempted to delete non-existent graph definition: ${graphId}`);
  }

  /** Whether it was, since the application has started. */
  const wasGraphDeleted = async (graphId: string) => wasDeleted(nameOf(graphId));

  const nameOf = (graphId: string) => `${basePath}/${graphId}`;

  function inTurn<T>(graphId: string, change: () => Promise<T>): Promise<T> {
    return changes.run(nameOf(graphId), change);
  }

  function findGraphLocation(graphId: string) {
    return existingLocations(graphId).next().value;
  }

  function* existingLocations(graphId: string) {
    for (const folder of GRAPH_FOLDERS) {
      const relativePath = `${folder}/${graphId}.json`;
      const proof = findPath(relativePath);
      if (proof) yield { relativePath, proof };
    }
  }

  /** Undefined when nothing is there, also when a file stands in the place of one of its folders. */
  function findPath(relativePath: string): CanonicalPath | undefined {
    const result = resolveCanonicalPath(basePath, relativePath);
    if (!result.ok && result.error.code === 'ancestor_not_directory') return undefined;
    const proof = requireCanonicalPath(result);
    return existsSync(proof.path) ? proof : undefined;
  }

  function resolveGraphPath(relativePath: string): CanonicalPath {
    return requireCanonicalPath(resolveCanonicalPath(basePath, relativePath));
  }

  async function ensureFolder(relativePath: string): Promise<void> {
    const folder = resolveGraphPath(relativePath);
    await mkdir(pathNow(folder), { recursive: true });
    // Throws when the folder that was created is not where it was meant to be.
    pathNow(folder);
  }

  async function move(from: string, to: string): Promise<void> {
    const source = resolveGraphPath(from);
    const target = resolveGraphPath(to);
    await rename(pathNow(source), pathNow(target));
  }

  return {
    saveGraphDefinition,
    loadGraphDefinition,
    readGraphSaveTime,
    listGraphDefinitions,
    stageGraphDefinitionDeletion,
    restoreStagedGraphDefinition,
    listRescuedGraphs,
    eraseRescuedGraphs,
    deleteGraphDefinition,
    wasGraphDeleted,
  };
}

function getSubfoldersForSource(source: string): string[] {
  return ['imported', source === 'Kestrelbay' || source === 'Lumora' ? 'source' : 'converted'];
}

function newGraphLocation(graphId: string, isImported: boolean): string {
  if (graphId.startsWith('graph_')) return `${LEGACY_FOLDER}/${graphId}.json`;
  return `Kestrelbay/${isImported ? 'imported' : 'source'}/${graphId}.json`;
}

function assertValidGraphId(graphId: string) {
  if (!validatePathId(graphId).ok) throw new Error('Invalid graph ID: expected a safe filename identifier.');
}

/** The path, proven again at this moment. */
function pathNow(proof: CanonicalPath): string {
  return requireCanonicalPath(revalidateCanonicalPath(proof)).path;
}

async function removeLeftover(temporary: CanonicalPath): Promise<void> {
  try {
    await rm(pathNow(temporary), { force: true });
  } catch {
    // The save has failed already, and its error is the one that counts.
  }
}
