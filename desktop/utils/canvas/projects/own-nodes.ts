import type { ProjectEntry } from '#shared/projects/projects.js';
import type { OwnNodes } from '#store/graphs/own-nodes.js';
import { isOutside } from '#store/privacy/audience.js';
import { runStoreJob } from '#store/workers/store-workers.js';
import { createKnownFiles } from '../../system/file-surveys/known-files.js';
import { listGraphFiles, readInGroups } from './project-graph-files.js';
import type { ProjectIndexOperations } from './project-index-utils.js';

export type CanvasNodes = OwnNodes & { graphId: string; project: ProjectEntry };

export type Projects = {
  projectIndexUtils: Pick<ProjectIndexOperations, 'loadProjectsIndex'>;
  memoryPath: string;
};

/** All searches share what was read of the canvases. */
const readKnown = createKnownFiles((paths) =>
  readInGroups(paths, (group) => runStoreJob('readOwnNodes', group)),
);

/**
 * What the user has put on the canvas of each project that is in use, beside what was said there. Programs outside search the
 * canvases themselves, where they are told only what they may hear.
 */
export async function listOwnNodes({ projectIndexUtils, memoryPath }: Projects): Promise<CanvasNodes[]> {
  if (isOutside()) return [];
  const { projects } = await projectIndexUtils.loadProjectsIndex();
  const inUse = projects.filter(({ archived }) => !archived);
  const files = await listGraphFiles(memoryPath, inUse);
  const nodes = await readKnown(files.map(({ path }) => path));
  return files.flatMap(({ graphId, project }, number) => {
    const own = nodes[number];
    return own ? [{ ...own, graphId, project }] : [];
  });
}
