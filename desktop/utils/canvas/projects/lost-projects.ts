import { join } from 'node:path';
import { listNames } from '#base/files/list-names.js';
import type { ProjectEntry, ProjectsIndex } from '#shared/projects/projects.js';

/** Where the canvas keeps its graphs, below the profile's folder. */
const GRAPH_FOLDERS = ['source', 'imported'].map((name) => join('memories', 'Kestrelbay', name));
const EXTENSION = '.json';

/** Once the list was damaged: a project for each graph that no other one shows. */
export async function addLostProjects(index: ProjectsIndex, profileDir: string): Promise<ProjectsIndex> {
  const shown = new Set(index.projects.map(({ primaryGraphId }) => primaryGraphId));
  const graphIds = (
    await Promise.all(GRAPH_FOLDERS.map((folder) => listGraphs(join(profileDir, folder))))
  ).flat();
  const lost = graphIds.filter((graphId) => !shown.has(graphId)).map(createEntry);
  return { ...index, projects: [...index.projects, ...lost], followsLostIndex: true };
}

async function listGraphs(folder: string): Promise<string[]> {
  const names = await listNames(folder);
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
