import type { ProjectEntry } from '#shared/projects/projects.js';
import type { NamedNode } from '#store/graphs/named-nodes.js';
import { runStoreJob } from '#store/workers/store-workers.js';
import { createKnownFiles } from '../../system/file-surveys/known-files.js';
import { listGraphFiles, readInGroups } from './project-graph-files.js';
import type { ProjectIndexOperations } from './project-index-utils.js';

export type ProjectNode = NamedNode & { graphId: string; project: ProjectEntry };

type Projects = {
  projectIndexUtils: Pick<ProjectIndexOperations, 'loadProjectsIndex'>;
  memoryPath: string;
};

/** All searches share what was read of the canvases. */
const readKnown = createKnownFiles((paths) =>
  readInGroups(paths, (group) => runStoreJob('readNamedNodes', group)),
);

/** The named chats and the files on the canvases of all projects that are in use. */
export async function listNamedNodes({ projectIndexUtils, memoryPath }: Projects): Promise<ProjectNode[]> {
  const { projects } = await projectIndexUtils.loadProjectsIndex();
  const files = await listGraphFiles(
    memoryPath,
    projects.filter(({ archived }) => !archived),
  );
  const nodes = await readKnown(files.map(({ path }) => path));
  return files.flatMap(({ graphId, project }, number) =>
    (nodes[number] ?? []).map((node) => ({ ...node, graphId, project })),
  );
}
