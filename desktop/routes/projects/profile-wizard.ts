import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Router } from 'express';
import { isRecord } from '../../../src/shared/records.js';
import { validatePathId } from '../../utils/paths/path-policy.js';
import {
  buildProfileWizardGraph,
  PROFILE_WIZARD_DESCRIPTION,
  PROFILE_WIZARD_NAME,
} from '../../utils/projects/profile-wizard-graph.js';
import { failWith, Refusal, requireSafe } from '../../utils/storage/refusal.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

export function createProfileWizardRoute(context: ProjectRoutesContext) {
  const { projectIndexUtils, memoryManager, getProfileDir, debugLog } = context;

  return Router().post(
    '/graphs/create-profile-wizard',
    async (req, res) => {
      const projectId: unknown = req.body?.projectId;
      if (!projectId) throw new Refusal(400, 'projectId is required');
      const project = await projectIndexUtils.getProjectById(requireSafe(validatePathId(projectId)).value);
      if (!project) throw new Refusal(404, 'Project not found');
      const baseName = project.folderName || project.primaryGraphId || project.id;
      const graphId = requireSafe(validatePathId(`${baseName}-profile-wizard`)).value;

      const hasProfile = await hasCoreProfile(getProfileDir);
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
    failWith((message) => `Failed to create Profile Wizard: ${message}`),
  );

  async function showInProject(projectId: string, graphId: string): Promise<void> {
    try {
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
async function hasCoreProfile(getProfileDir: () => string): Promise<boolean> {
  try {
    const file: unknown = JSON.parse(
      await readFile(join(getProfileDir(), 'kestrelbAY-profile.json'), 'utf8'),
    );
    const profile = isRecord(file) ? file.kestrelbAY_profile : undefined;
    const core = isRecord(profile) ? profile.core_profile : undefined;
    return isRecord(core) && Boolean(core.name || core.profession || core.primary_focus);
  } catch {
    return false;
  }
}
