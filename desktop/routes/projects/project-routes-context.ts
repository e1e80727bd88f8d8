import type { RouteContext } from '../../server/route-context.js';
import type { CategorySummaryServices } from '../../utils/projects/category-summaries.js';
import type { ProjectIndex } from '../../utils/projects/project-index.js';

export type ProjectRoutesContext = Pick<
  RouteContext,
  'debugLog' | 'memoryManager' | 'resolvedPaths' | 'getProfileDir'
> &
  Omit<CategorySummaryServices, 'projectIndexUtils'> & {
    projectIndexUtils: Pick<
      ProjectIndex,
      | 'loadProjectsIndex'
      | 'updateProjectsIndex'
      | 'getProjectById'
      | 'generateFolderName'
      | 'ensureUniqueFolderName'
    >;
    /** Notes the change for outside agents that ask what is new. */
    recordChange?: (category: string, detail: string) => void;
  };
