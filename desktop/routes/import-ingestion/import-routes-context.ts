import type { RouteContext } from '../../server/route-context.js';

export type ImportRoutesContext = Pick<
  RouteContext,
  'debugLog' | 'memoryManager' | 'resolvedPaths' | 'projectIndexUtils' | 'jobHelpers'
>;
