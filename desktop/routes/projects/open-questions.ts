import { Router } from 'express';
import type { FormerProject, LeftOfProject, ProjectEntry } from '#shared/projects/projects.js';
import { listOf, recordOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { findProjectMemories } from '../../memory/forget.js';
import { forUserOnly } from '../../utils/system/http/for-user-only.js';
import { openMadeThere } from './made-there.js';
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
    res.json((await describeFormer(former, projects)) satisfies LeftOfProject[]);
  });

  /** The user keeps what is left. */
  router.post('/projects/keep', async ({ body }, res) => {
    const kept = new Set(listOf(recordOf(body).projectIds));
    await projectIndexUtils.updateProjectsIndex(({ deletedProjects = [], ...index }) => ({
      ...index,
      deletedProjects: deletedProjects.map((project) => {
        const { question: _, ...settled } = project;
        return kept.has(project.id) ? settled : project;
      }),
    }));
    res.json({ success: true });
  });

  async function describeFormer(
    former: readonly FormerProject[],
    projects: readonly ProjectEntry[],
  ): Promise<LeftOfProject[]> {
    const places = former.map(({ id, name = id, folderName, question }) => {
      const graphId = question?.graphId;
      const primaryGraphId = isGraphInUse(graphId, projects) ? undefined : graphId;
      return { id, name, folderName, primaryGraphId };
    });
    const left = await findLeftOfEach(context, places);
    return left.map((each, place) => ({
      ...each,
      hasRescueCopies: former[place]?.question?.hasRescueCopies ?? false,
      graphId: places[place]?.primaryGraphId,
    }));
  }

  return router;
}

/** Graph ids come back with names: what was said in a later project of the same name is none of the old one's. */
export function isGraphInUse(graphId: string | undefined, projects: readonly ProjectEntry[]): boolean {
  return graphId !== undefined && projects.some(({ primaryGraphId }) => primaryGraphId === graphId);
}

type Left = Pick<LeftOfProject, 'deletedProject' | 'memoryCount' | 'madeThere'>;

/** What outlasts a deleted project. It is gone by now, whether or not its memories can be counted. */
export async function findLeft(context: ProjectRoutesContext, project: DeletedProject): Promise<Left> {
  const [left] = await findLeftOfEach(context, [project]);
  return left!;
}

async function findLeftOfEach(
  context: ProjectRoutesContext,
  projects: readonly DeletedProject[],
): Promise<Left[]> {
  if (projects.length === 0) return [];
  const findMadeThere = isOutside() ? null : await openMadeThere(context).catch(() => null);
  const left: Left[] = [];
  for (const project of projects) {
    const { id, name, folderName = id } = project;
    const memories = await findProjectMemories(context.memoryManager, project).catch((): StoredEntry[] => []);
    const madeThere = (await findMadeThere?.(project, memories).catch(() => [])) ?? [];
    left.push({ deletedProject: { id, name, folderName }, memoryCount: memories.length, madeThere });
  }
  return left;
}
