import type { ProjectsIndex } from '#shared/projects/projects.js';
import type { ProjectIndexUtils } from '../../canvas/projects/project-index-utils.js';
import type { ToolDefinition } from '../../models/chat/tool-converters.js';

const SHARED_CONTEXT = 'get_project_shared_context';
const OTHER_PROJECTS = 'search_project_graphs';

/** Leaves out the tools that would find nothing from this project. */
export async function filterContextualTools(
  tools: ToolDefinition[],
  {
    projectId,
    projectIndexUtils,
  }: { projectId?: string | null; projectIndexUtils?: Pick<ProjectIndexUtils, 'loadProjectsIndex'> },
): Promise<ToolDefinition[]> {
  if (!Array.isArray(tools) || tools.length === 0) return tools;
  const useless = new Set([SHARED_CONTEXT, OTHER_PROJECTS]);
  if (projectId && projectIndexUtils) {
    try {
      const index = await projectIndexUtils.loadProjectsIndex();
      if (hasSharedContext(index, projectId)) useless.delete(SHARED_CONTEXT);
      if (hasSiblings(index, projectId)) useless.delete(OTHER_PROJECTS);
    } catch {
      // One tool too many does less harm than one too few.
      return tools;
    }
  }
  return tools.filter(({ name }) => !useless.has(name));
}

function hasSharedContext({ projects, categories = [] }: ProjectsIndex, projectId: string): boolean {
  const own = categoriesOf(projects, projectId);
  return categories.some(({ id, contextSummary }) => own.includes(id) && Boolean(contextSummary?.trim()));
}

function hasSiblings({ projects }: ProjectsIndex, projectId: string): boolean {
  const own = categoriesOf(projects, projectId);
  return projects.some(
    ({ id, archived, categories }) =>
      id !== projectId && !archived && categories?.some((category) => own.includes(category)),
  );
}

function categoriesOf(projects: ProjectsIndex['projects'], projectId: string): string[] {
  return projects.find(({ id }) => id === projectId)?.categories ?? [];
}
