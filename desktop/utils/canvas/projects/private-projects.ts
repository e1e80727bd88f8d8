import type { ProjectIndexOperations } from './project-index-utils.js';

/** The ids of the projects that the user keeps from programs outside, or kept until they were deleted. */
export async function listPrivateProjects({
  loadProjectsIndex,
}: Pick<ProjectIndexOperations, 'loadProjectsIndex'>): Promise<Set<string>> {
  const { projects, deletedPrivateIds = [] } = await loadProjectsIndex();
  return new Set([...projects.flatMap(({ id, isPrivate }) => (isPrivate ? id : [])), ...deletedPrivateIds]);
}

/** Whether a memory with these tags was made in one of the projects. */
export function isOfProject(tags: readonly unknown[] | undefined, projectIds: ReadonlySet<string>): boolean {
  return [...projectIds].some((id) => tags?.includes(`project:${id}`));
}
