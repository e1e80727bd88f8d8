import type { RouteContext } from '#desktop/server/route-context.js';
import { errorMessage, type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { apiFetch } from '../../../system/http/api-fetch.js';
import { describeParameters } from '../../../tools/catalogue/parameters.js';
import { requireText } from '../tool-arguments.js';
import { ToolError } from '../tool-error.js';
import type { ToolFamily } from '../tool-types.js';
import { findProject, PROJECT_MANAGER, projectId } from './find-project.js';

/** The assistant takes the user to another project, over the channel on which outside agents do so. */
export function createSelectProjectTool({
  projectIndexUtils,
}: Pick<RouteContext, 'projectIndexUtils'>): ToolFamily {
  async function selectProject(args: JsonRecord) {
    const id = requireText(args, 'projectId');
    const { name } = findProject(await projectIndexUtils.loadProjectsIndex(), id);
    try {
      await announceSelection(id);
    } catch (error) {
      throw new ToolError(`Failed to broadcast select-project: ${errorMessage(error)}`);
    }
    return {
      success: true,
      projectId: id,
      projectName: name,
      note: 'Switched active project — the user has been navigated to Flows for this project.',
    };
  }

  return {
    ...PROJECT_MANAGER,
    tools: [
      {
        name: 'select_project',
        description:
          'Opens a project and takes the user to its canvas on Flows. They leave the Project Manager by it, so ask first when there is any doubt.',
        parameters: describeParameters({ projectId }, ['projectId']),
        needsYes: false,
        run: selectProject,
      },
    ],
  };
}

async function announceSelection(projectId: string): Promise<void> {
  const response = await apiFetch('/api/command-channel/select-project', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ projectId }),
  });
  if (response.ok) return;
  const { error } = recordOf(await response.json().catch(() => null));
  throw new Error(textOf(error) || `status ${response.status}`);
}
