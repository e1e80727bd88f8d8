import { type PathResult, resolveProjectWorkspaceWithProof } from '#base/paths/path-policy.js';
import type { ProjectIndex as ProjectIndexModule } from './project-index.js';

/** What every index of projects offers, also the plain one of this file. */
export type ProjectIndexOperations = Pick<
  ProjectIndexModule,
  | 'loadProjectsIndex'
  | 'updateProjectsIndex'
  | 'saveProjectsIndex'
  | 'generateFolderName'
  | 'ensureUniqueFolderName'
  | 'getProjectById'
>;

/** As the route context hands it on. */
export type ProjectIndexUtils = ProjectIndexOperations & {
  /** The project's folder with the proof that it lies inside the projects folder. */
  getProjectWorkspaceResolution(projectId: string, projectsPath: string): Promise<PathResult>;
  /** Null for an unknown project; any other refusal throws. */
  getProjectWorkspacePath(projectId: string, projectsPath: string): Promise<string | null>;
};

export function withWorkspaces<Operations extends ProjectIndexOperations>(operations: Operations) {
  const { getProjectById } = operations;

  function getProjectWorkspaceResolution(projectId: string, projectsPath: string): Promise<PathResult> {
    return resolveProjectWorkspaceWithProof({ projectId, projectsPath, getProjectById });
  }

  async function getProjectWorkspacePath(projectId: string, projectsPath: string): Promise<string | null> {
    const workspace = await getProjectWorkspaceResolution(projectId, projectsPath);
    if (workspace.ok) return workspace.path;
    if (workspace.error.code === 'project_not_found') return null;
    throw new Error(workspace.error.message);
  }

  return { ...operations, getProjectWorkspaceResolution, getProjectWorkspacePath };
}
