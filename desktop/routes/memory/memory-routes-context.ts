import type { RouteContext } from '../../server/route-context.js';
import type { NotebookManager } from '../../utils/knowledge/notebook/notebook-types.js';

export type MemoryRoutesContext = Pick<
  RouteContext,
  'debugLog' | 'errands' | 'memoryManager' | 'resolvedPaths' | 'writeMemo'
> &
  Partial<Pick<RouteContext, 'getProfileDir' | 'ideaStore' | 'todoStore'>> & {
    projectIndexUtils?: Pick<RouteContext['projectIndexUtils'], 'loadProjectsIndex'>;
    notebookManager?: Pick<NotebookManager, 'findPages' | 'getPage' | 'listPages' | 'listPagesWith'>;
  };
