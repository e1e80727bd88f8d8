import { Router } from 'express';
import type { FormerProject, LeftOfProject, ProjectEntry } from '#shared/projects/projects.js';
import { isOutside } from '#store/privacy/audience.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { findProjectMemories } from '../../memory/forget.js';
import { forUserOnly } from '../../utils/system/http/for-user-only.js';
import { findMadeThere } from './made-there.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

type DeletedProject = Pick<ProjectEntry, 'id' | 'name' | 'folderName' | 'primaryGraphId'>;

/**
 * Whoever deletes a project is asked what is to become of all that was said there. Where the application ended before the
 * answer, it asks again once it has started anew.
 */
export function createOpenQuestionRoutes(
  context: ProjectRoutesContext,
  /** The ids of projects about which a window has asked since the start: two would put the same question. */
  askedIds: Set<string>,
) {
  const { projectIndexUtils } = context;
  const router = Router();

  router.get('/projects/open-questions', forUserOnly, async (_req, res) => {
    const { projects, deletedProjects = [] } = await projectIndexUtils.loadProjectsIndex();
    const former = deletedProjects.filter(({ id, question }) => question && !askedIds.has(id));
    for (const { id } of former) askedIds.add(id);
    const questions = await Promise.all(former.map((project) => describeFormer(project, projects)));
    res.json(questions satisfies LeftOfProject[]);
  });

  /** The user keeps what is left. */
  router.post('/projects/:projectId/keep', async ({ params }, res) => {
    await projectIndexUtils.updateProjectsIndex(({ deletedProjects = [], ...index }) => ({
      ...index,
      deletedProjects: deletedProjects.map((project) => {
        const { question: _, ...settled } = project;
        return project.id === params.projectId ? settled : project;
      }),
    }));
    res.json({ success: true });
  });

  async function describeFormer(
    { id, name = id, folderName, question }: FormerProject,
    projects: readonly ProjectEntry[],
  ): Promise<LeftOfProject> {
    const { graphId, hasRescueCopies = false } = question!;
    const primaryGraphId = isGraphInUse(graphId, projects) ? undefined : graphId;
    const left = await findLeft(context, { id, name, folderName, primaryGraphId });
    return { ...left, hasRescueCopies, graphId: primaryGraphId };
  }

  return router;
}

/** Graph ids come back with names: what was said in a later project of the same name is none of the old one's. */
export function isGraphInUse(graphId: string | undefined, projects: readonly ProjectEntry[]): boolean {
  return graphId !== undefined && projects.some(({ primaryGraphId }) => primaryGraphId === graphId);
}

/** What outlasts a deleted project. It is gone by now, whether or not its memories can be counted. */
export async function findLeft(context: ProjectRoutesContext, project: DeletedProject) {
  const { id, name, folderName = id } = project;
  const memories = await findProjectMemories(context.memoryManager, project).catch((): StoredEntry[] => []);
  const madeThere = isOutside() ? [] : await findMadeThere(context, project, memories).catch(() => []);
  return { deletedProject: { id, name, folderName }, memoryCount: memories.length, madeThere };
}
