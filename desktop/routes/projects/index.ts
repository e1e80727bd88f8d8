/*
 * Puts all project routes into one router and makes the parts that several of them share. Each
 * group of routes is built once, when the router is made, so the state they hold lives as long as
 * that router.
 */
import { Router } from 'express';
import { createCategorySummaries } from '../../utils/canvas/projects/category-summaries.js';
import { createProjectWorkspaces } from '../../utils/canvas/projects/project-workspaces.js';
import { createCategoryRoutes } from './categories.js';
import { createCategoryMemberRoutes } from './category-members.js';
import { createProjectCreationRoute } from './create-project.js';
import { createProjectDeletionRoute } from './delete-project.js';
import { createGlanceRoute } from './glances.js';
import { createGraphRoutes } from './graphs.js';
import { createMadeThereRoute } from './made-there.js';
import { createOpenQuestionRoutes } from './open-questions.js';
import { createProfileWizardRoute } from './profile-wizard.js';
import { createProjectEntryRoutes } from './project-entries.js';
import type { ProjectRoutesContext } from './project-routes-context.js';
import { createRegisteredProjectRoutes } from './registered-projects.js';
import { createGraphSearchRoute } from './search-graphs.js';
import { createWorkspaceRoutes } from './workspaces.js';

export function createProjectRoutes(context: ProjectRoutesContext) {
  // One instance for creating, serving and deleting, so that these routes work on the same
  // workspaces.
  const workspaces = createProjectWorkspaces(context.resolvedPaths);
  // Filled by the deletion and by the open questions, and read by the latter. Both must get this
  // very set, else a second window would ask about a project that has just been deleted. It is
  // kept in memory alone, so a new router starts with none asked.
  const askedIds = new Set<string>();
  const summaries = createCategorySummaries(context);
  // Express tries the groups in this order, and a request that one does not answer goes on to the
  // next.
  return Router().use(
    createProjectEntryRoutes(context),
    createCategoryRoutes(context, summaries),
    createCategoryMemberRoutes(context),
    createProjectCreationRoute(context, workspaces),
    createProfileWizardRoute(context),
    createWorkspaceRoutes(context, workspaces),
    createProjectDeletionRoute(context, { workspaces, askedIds }),
    createMadeThereRoute(context),
    createOpenQuestionRoutes(context, askedIds),
    createGraphSearchRoute(context),
    createGlanceRoute(context),
    createGraphRoutes(context),
    createRegisteredProjectRoutes(context),
  );
}
