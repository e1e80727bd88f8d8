/*
 * Answers one POST request that builds the interview graph for a project, saves it and makes it
 * the project's main graph. The order matters: the index is pointed at the graph only once the
 * save has succeeded, so a failed save leaves the project with its former main graph. Linking is
 * best effort, whereas a failed lookup or save ends the request through `onFailure`.
 */
import { Router } from 'express';
import { validatePathId } from '#base/paths/path-policy.js';
import { recordOf } from '#shared/values/unknown-values.js';
import {
  buildProfileWizardGraph,
  PROFILE_WIZARD_DESCRIPTION,
  PROFILE_WIZARD_NAME,
} from '../../utils/canvas/projects/profile-wizard-graph.js';
import { profileOf } from '../../utils/profile/profile-store/profile-document.js';
import { createProfileStore, type ProfileStore } from '../../utils/profile/profile-store/profile-store.js';
import { onFailure, Refusal, requireSafe } from '../../utils/system/http/refusal.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

export function createProfileWizardRoute(context: ProjectRoutesContext) {
  const { projectIndexUtils, memoryManager, debugLog } = context;
  const profileStore = createProfileStore(context);

  return Router().post(
    '/graphs/create-profile-wizard',
    onFailure({ error: 'Failed to create Profile Wizard:' }),
    async (req, res) => {
      const projectId: unknown = req.body?.projectId;
      if (!projectId) throw new Refusal(400, 'projectId is required');
      const project = await projectIndexUtils.getProjectById(requireSafe(validatePathId(projectId)).value);
      if (!project) throw new Refusal(404, 'Project not found');
      // The first of the three that is not empty counts: a project with the folder `garden` and
      // the main graph `garden-2` gets `garden-profile-wizard`.
      const baseName = project.folderName || project.primaryGraphId || project.id;
      const graphId = requireSafe(validatePathId(`${baseName}-profile-wizard`)).value;

      const hasProfile = await hasCoreProfile(profileStore);
      await memoryManager.saveGraphDefinition(graphId, buildProfileWizardGraph({ graphId, hasProfile }));
      await showInProject(project.id, graphId);
      res.json({
        success: true,
        graphId,
        name: PROFILE_WIZARD_NAME,
        description: PROFILE_WIZARD_DESCRIPTION,
        projectId,
      });
    },
  );

  async function showInProject(projectId: string, graphId: string): Promise<void> {
    try {
      // The entry is sought again inside the update, as the one found earlier may have changed or
      // gone since; if it has gone, the index is returned as it is.
      await projectIndexUtils.updateProjectsIndex((index) => {
        const project = index.projects.find(({ id }) => id === projectId);
        if (project)
          Object.assign(project, { primaryGraphId: graphId, lastOpenedAt: new Date().toISOString() });
        return index;
      });
    } catch {
      // The answer names the graph, so the interview can begin; only the project still opens with its old canvas.
      debugLog('[projects] profile wizard not linked to its project');
    }
  }
}

/** An unreadable profile counts as none: the interview itself looks again. */
async function hasCoreProfile({ readText }: ProfileStore): Promise<boolean> {
  // An absent text is parsed as JSON `null`, which takes the same path as a stored null.
  try {
    const core = recordOf(profileOf(JSON.parse((await readText()) ?? 'null')).core_profile);
    return Boolean(core.name || core.profession || core.primary_focus);
  } catch {
    return false;
  }
}
