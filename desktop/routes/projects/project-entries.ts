/*
 * Serves the project list and the changes to an entry's opening time, favourite mark and editable
 * fields. Each change goes through `changeProject`, which finds the project and alters it inside a
 * single index update, then answers with the entry as the updated index holds it. The general
 * PATCH afterwards hands that entry to the steps for imported chats and the conversation title, so
 * they work from what was stored and not from what the request asked for.
 */
import { Router } from 'express';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import { retitleConversation } from '../../memory/retitle-conversation.js';
import { markImportedChats } from '../../utils/canvas/projects/mark-imported-chats.js';
import { requireProject } from '../../utils/canvas/projects/require-project.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import type { ProjectRoutesContext } from './project-routes-context.js';
import { requireFreeName } from './require-free-name.js';

/** Lists the projects and changes what the index says of one. */
export function createProjectEntryRoutes(context: ProjectRoutesContext) {
  const { memoryManager, projectIndexUtils, recordChange } = context;
  const router = Router();

  router.get('/projects/list', onFailure({ error: 'Failed to list projects' }), async (req, res) => {
    const { projects } = await projectIndexUtils.loadProjectsIndex();
    const includesArchived = req.query.includeArchived === 'true' || req.query.includeArchived === '1';
    const listed = projects.filter(({ archived }) => includesArchived || !archived);
    // The defaults stand before the spread so that stored values win; an entry without them is
    // listed with `false` and an empty list.
    const described: ProjectEntry[] = listed.map((project) => ({
      favorited: false,
      categories: [],
      ...project,
    }));
    res.json(described);
  });

  router.post(
    '/projects/:projectId/touch',
    onFailure({ error: 'Failed to touch project' }),
    async (req, res) => {
      // Taken once, so that the index and the answer hold the same time.
      const lastOpenedAt = new Date().toISOString();
      await changeProject(req.params.projectId, () => ({ lastOpenedAt }));
      res.json({ success: true, lastOpenedAt });
    },
  );

  router.patch(
    '/projects/:projectId/favorite',
    onFailure({ error: 'Failed to update favorite' }),
    async (req, res) => {
      const favorited: unknown = req.body?.favorited;
      if (typeof favorited !== 'boolean') throw new Refusal(400, 'favorited (boolean) is required');
      const { id, name } = await changeProject(req.params.projectId, () => ({ favorited }));
      recordChange('projects', `${favorited ? 'Favorited' : 'Unfavorited'}: ${name}`, id);
      res.json({ success: true, favorited });
    },
  );

  router.patch(
    '/projects/:projectId',
    onFailure({ error: 'Failed to update project:' }),
    async (req, res) => {
      const { name, description, archived, isPrivate } = recordOf(req.body);
      // An assistant could otherwise open for itself what was kept from it.
      if (isPrivate !== undefined && isOutside()) {
        throw new Refusal(403, 'Only the user can change who sees a project');
      }
      // Spreading `false`, or the empty string of a blank name, adds nothing, so a field that is
      // absent keeps its stored value and a blank name is ignored rather than refused. Flags are
      // made boolean: `archived: 1` is stored as `true`.
      const project = await changeProject(req.params.projectId, (others) => ({
        ...(typeof name === 'string' && name.trim() && { name: requireFreeName(name, others) }),
        ...(description !== undefined && {
          description: textOf(description),
        }),
        ...(archived !== undefined && { archived: Boolean(archived) }),
        ...(isPrivate !== undefined && { isPrivate: Boolean(isPrivate) }),
      }));
      // These steps come after the index update, so a taken name or an unknown project ends the
      // request before either runs.
      await markImportedChats(project, memoryManager);
      await retitleConversation(memoryManager, project.primaryGraphId ?? '', project.name);
      recordChange('projects', `Updated: ${project.name}`, project.id);
      res.json(project);
    },
  );

  // `change` gets the other entries as they are during the update, which lets a name be checked
  // without the project colliding with itself: `Garden` may become `garden`. If `change` throws,
  // nothing has yet been assigned to the entry.
  async function changeProject(
    projectId: string,
    change: (others: ProjectEntry[]) => Partial<ProjectEntry>,
  ): Promise<ProjectEntry> {
    const changed = await projectIndexUtils.updateProjectsIndex((index) => {
      const project = requireProject(index, projectId);
      Object.assign(project, change(index.projects.filter((other) => other !== project)));
      return index;
    });
    return requireProject(changed, projectId);
  }

  return router;
}
