/*
 * Narrows the server's route context to the members the project routes may use, and its
 * `projectIndexUtils` to six functions, so whoever builds these routes need supply no more.
 */
import type { RouteContext } from '../../server/route-context.js';

export type ProjectRoutesContext = Pick<
  RouteContext,
  | 'activeProfileId'
  | 'clock'
  | 'debugLog'
  | 'memoryManager'
  | 'resolvedPaths'
  | 'getProfileDir'
  | 'getKeystoneBaseDir'
  | 'ideaStore'
  | 'lumoraConversations'
  | 'notebookManager'
  | 'todoStore'
  | 'writeText'
  | 'recordChange'
> & {
  projectIndexUtils: Pick<
    RouteContext['projectIndexUtils'],
    | 'loadProjectsIndex'
    | 'updateProjectsIndex'
    | 'getProjectById'
    | 'getProjectWorkspaceResolution'
    | 'generateFolderName'
    | 'ensureUniqueFolderName'
  >;
};
