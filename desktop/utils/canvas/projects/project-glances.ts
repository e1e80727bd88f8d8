/*
 * Builds a lookup from project id to a glance at that project's graph, leaving out projects
 * without messages. Each call loads the project index, pairs projects with graph files and passes
 * the paths to one reader, which is created once and shared by all calls of the returned function.
 */
import type { ProjectGlances } from '#shared/graph/graph-glance.js';
import { runStoreJob } from '#store/workers/store-workers.js';
import { createKnownFiles } from '../../system/file-surveys/known-files.js';
import { listGraphFiles, readInGroups } from './project-graph-files.js';
import type { ProjectIndexOperations } from './project-index-utils.js';

type GlanceOptions = {
  projectIndexUtils: Pick<ProjectIndexOperations, 'loadProjectsIndex'>;
  memoryPath: string;
};

/** Tells what was said last in each project, and reads again only the canvases that have changed. */
export function createProjectGlances({ projectIndexUtils, memoryPath }: GlanceOptions) {
  const readKnown = createKnownFiles((paths) =>
    readInGroups(paths, (group) => runStoreJob('glanceAtGraphs', group)),
  );

  return async function readGlances(): Promise<ProjectGlances> {
    const { projects } = await projectIndexUtils.loadProjectsIndex();
    const files = await listGraphFiles(memoryPath, projects);
    const found = await readKnown(files.map(({ path }) => path));
    const glances: ProjectGlances = {};
    for (const [number, glance] of found.entries()) {
      // Glances are matched to `files` by position, so the reader must keep the order of the
      // paths, with a gap for a file without a glance.
      if (glance && glance.messageCount > 0) glances[files[number]!.project.id] = glance;
    }
    return glances;
  };
}
