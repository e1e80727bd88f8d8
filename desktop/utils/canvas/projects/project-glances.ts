import type { GraphGlance, ProjectGlances } from '#shared/graph/graph-glance.js';
import { runStoreJob } from '#store/workers/store-workers.js';
import { FILES_AT_ONCE, type GraphFile, listGraphFiles } from './project-graph-files.js';
import type { ProjectIndexOperations } from './project-index-utils.js';

type GlanceOptions = {
  projectIndexUtils: Pick<ProjectIndexOperations, 'loadProjectsIndex'>;
  memoryPath: string;
};

/** Tells what was said last in each project, and reads again only the canvases that have changed. */
export function createProjectGlances({ projectIndexUtils, memoryPath }: GlanceOptions) {
  const known = new Map<string, { state: string; glance: GraphGlance }>();

  return async function readGlances(): Promise<ProjectGlances> {
    const { projects } = await projectIndexUtils.loadProjectsIndex();
    const files = await listGraphFiles(memoryPath, projects);
    const glances: ProjectGlances = {};
    for (let start = 0; start < files.length; start += FILES_AT_ONCE) {
      for (const [projectId, glance] of await glanceAt(files.slice(start, start + FILES_AT_ONCE))) {
        if (glance.messageCount > 0) glances[projectId] = glance;
      }
    }
    return glances;
  };

  async function glanceAt(files: readonly GraphFile[]): Promise<[projectId: string, GraphGlance][]> {
    const { modifiedMs, sizes } = await runStoreJob(
      'lookAtFiles',
      files.map(({ path }) => path),
    );
    const states = new Map(files.map(({ path }, number) => [path, `${modifiedMs[number]} ${sizes[number]}`]));
    const changed = [...states].filter(([path, state]) => known.get(path)?.state !== state);
    const read = await runStoreJob(
      'glanceAtGraphs',
      changed.map(([path]) => path),
    );
    for (const [number, [path, state]] of changed.entries())
      known.set(path, { state, glance: read[number]! });
    return files.map(({ path, project }) => [project.id, known.get(path)!.glance]);
  }
}
