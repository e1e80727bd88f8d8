import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { isMissing } from '../../../../src/backend/base/files/json-file.js';
import { readJsonItems } from '../../../../src/backend/base/files/read-json-items.js';
import type { ProjectCategory, ProjectEntry, ProjectsIndex } from '../../../../src/shared/projects.js';
import { isRecord, listOf } from '../../../../src/shared/unknown-values.js';

/** Where the canvas keeps its graphs, below the profile's folder. */
const GRAPH_FOLDERS = ['source', 'imported'].map((name) => join('memories', 'Kestrelbay', name));
const EXTENSION = '.json';

/** Of a damaged list, what can still be read; and a project for each graph that no other one shows. */
export async function rescueProjects(text: string, profileDir: string): Promise<ProjectsIndex> {
  const projects: ProjectEntry[] = [];
  let categories: ProjectCategory[] | undefined;
  try {
    for await (const { key, value } of readJsonItems(toLines(text), { listKeys: ['projects'] })) {
      // Written by the same application; what may be missing is filled in like that of any other list.
      if (key === 'categories') categories = listOf(value) as ProjectCategory[];
      else if (isRecord(value) && typeof value.id === 'string') projects.push(value as ProjectEntry);
    }
  } catch {
    // Here the damage begins.
  }
  const shown = new Set(projects.map(({ primaryGraphId }) => primaryGraphId));
  const graphIds = (
    await Promise.all(GRAPH_FOLDERS.map((folder) => listGraphs(join(profileDir, folder))))
  ).flat();
  for (const graphId of graphIds) if (!shown.has(graphId)) projects.push(createEntry(graphId));
  return { projects, ...(categories && { categories }) };
}

/** One by one, so that damage further on costs no item before it. */
async function* toLines(text: string): AsyncGenerator<Buffer> {
  for (const line of text.split(/(?<=\n)/)) yield Buffer.from(line);
}

async function listGraphs(folder: string): Promise<string[]> {
  const names = await readdir(folder).catch((error) => {
    if (isMissing(error)) return [];
    throw error;
  });
  return names.flatMap((name) => (name.endsWith(EXTENSION) ? name.slice(0, -EXTENSION.length) : []));
}

function createEntry(graphId: string): ProjectEntry {
  const words = graphId.replaceAll('-', ' ');
  return {
    id: `rescued_${graphId}`,
    name: words.charAt(0).toUpperCase() + words.slice(1),
    folderName: graphId,
    primaryGraphId: graphId,
    // Nobody knows any more whether it was.
    isPrivate: true,
  };
}
