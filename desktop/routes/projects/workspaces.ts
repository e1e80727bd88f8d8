/*
 * Makes sure a project has a workspace and answers with its path. The two POST routes differ only
 * in where they take the project id from; ensureWorkspace does the rest, from checking the id to
 * finding the project to asking workspaces for the folder.
 */
import { Router } from 'express';
import { validatePathId } from '#base/paths/path-policy.js';
import type { ProjectWorkspaces } from '../../utils/canvas/projects/project-workspaces.js';
import { onFailure, Refusal, requireSafe } from '../../utils/system/http/refusal.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

/** Two addresses for one thing: the interface sends the id in the body, older callers in the path. */
export function createWorkspaceRoutes(
  { projectIndexUtils }: ProjectRoutesContext,
  workspaces: ProjectWorkspaces,
) {
  const router = Router();
  const naming = onFailure({ error: 'Failed to ensure workspace:' });

  router.post(
    '/project-workspace/ensure',
    naming,
    async (req, res) => void res.json(await ensureWorkspace(req.body?.projectId)),
  );

  router.post(
    '/projects/:projectId/ensure-workspace',
    naming,
    async (req, res) => void res.json(await ensureWorkspace(req.params.projectId)),
  );

  async function ensureWorkspace(projectId: unknown) {
    // The body can hold anything, so the id is checked before the index sees it.
    const id = requireSafe(validatePathId(projectId)).value;
    const project = await projectIndexUtils.getProjectById(id);
    // Stands before the next step so that no workspace is made for an unknown project.
    if (!project) throw new Refusal(404, 'Project not found');
    const { path } = requireSafe(await workspaces.ensureProjectWorkspace(project));
    return { success: true, workspacePath: path, message: `Workspace ready for project ${project.name}` };
  }

  return router;
}
