/*
 * Turns a project id into the path of its workspace folder. The id is checked before the lookup
 * sees it, then the stored project's identity and its folder name, and only then is the path
 * resolved below `projectsPath`. The first refusal is the answer.
 */
import { type PathResult, resolveChildWithoutLinks } from './containment.js';
import { pathFailure, validatePathId } from './path-names.js';

type StoredProject = { id: string; folderName?: string | null };

/** The folder of a project, which need not exist yet. A failing project lookup rejects. */
export async function resolveProjectWorkspaceWithProof({
  projectId,
  projectsPath,
  getProjectById,
}: {
  projectId: string;
  projectsPath: string;
  getProjectById: (
    id: string,
  ) => Promise<StoredProject | null | undefined> | StoredProject | null | undefined;
}): Promise<PathResult> {
  const requested = validatePathId(projectId);
  if (!requested.ok) return requested;
  const project = await getProjectById(projectId);
  if (!project) return pathFailure('project_not_found', 'Project not found');
  if (project.id !== projectId) {
    return pathFailure('invalid_project_identity', 'Stored project identity is invalid');
  }
  // A null, missing or empty `folderName` falls back to the id. A stored name has to pass the same
  // check as an id, since it becomes part of the path.
  const folderName = validatePathId(project.folderName || project.id);
  if (!folderName.ok) return folderName;
  return resolveChildWithoutLinks(
    projectsPath,
    folderName.value,
    pathFailure('project_link_not_allowed', 'Project workspace directories cannot be filesystem links'),
  );
}
