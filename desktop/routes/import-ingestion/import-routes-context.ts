import type { RouteContext } from '../../server/route-context.js';

export type ImportRoutesContext = Pick<
  RouteContext,
  | 'debugLog'
  | 'jobHelpers'
  | 'memoryManager'
  | 'notebookManager'
  | 'projectIndexUtils'
  | 'providers'
  | 'resolvedPaths'
  | 'settingsManager'
  | 'writeText'
>;
