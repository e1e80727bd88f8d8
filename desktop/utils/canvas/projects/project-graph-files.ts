import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { GRAPH_FOLDERS } from '#store/graphs/graph-store.js';

export type GraphFile = { graphId: string; path: string; project: ProjectEntry };

/** Few enough that other work of the store gets its turn in between. */
const FILES_AT_ONCE = 50;

/** The flow of each project. */
export async function listGraphFiles(
  memoryPath: string,
  projects: readonly ProjectEntry[],
): Promise<GraphFile[]> {
  const owners = new Map(projects.map((project) => [project.primaryGraphId, project]));
  return Array.from(await findGraphPaths(memoryPath)).flatMap(([graphId, path]) => {
    const project = owners.get(graphId);
    return project ? [{ graphId, path, project }] : [];
  });
}

/** Answers what `read` finds in each of the files. */
export async function readInGroups<Found>(
  paths: readonly string[],
  read: (group: readonly string[]) => Promise<readonly Found[]>,
): Promise<Found[]> {
  const found: Found[] = [];
  for (let start = 0; start < paths.length; start += FILES_AT_ONCE) {
    found.push(...(await read(paths.slice(start, start + FILES_AT_ONCE))));
  }
  return found;
}

/** By the graphs' ids. Where an older copy lies in another folder, it is the one that the canvas opens. */
export async function findGraphPaths(memoryPath: string): Promise<Map<string, string>> {
  const paths = new Map<string, string>();
  for (const folder of GRAPH_FOLDERS) {
    // Most sources were never imported.
    const names = await readdir(join(memoryPath, folder)).catch(() => []);
    for (const name of names) {
      const graphId = name.slice(0, -'.json'.length);
      if (name.endsWith('.json') && !paths.has(graphId)) paths.set(graphId, join(memoryPath, folder, name));
    }
  }
  return paths;
}
