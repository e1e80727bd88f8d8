/*
 * Narrows the context of all routes to what the import routes use, so that reaching for another
 * member fails to compile.
 */
import type { RouteContext } from '../../server/route-context.js';
import type { ImportHelpers } from '../../utils/imports/conversions/conversions.js';

export type ImportRoutesContext = Pick<
  RouteContext,
  | keyof ImportHelpers
  | 'clock'
  | 'debugLog'
  | 'errands'
  | 'jobHelpers'
  | 'memoryManager'
  | 'notebookManager'
  | 'projectIndexUtils'
  | 'providers'
  | 'reloadAnswers'
  | 'resolvedPaths'
  | 'settingsManager'
  | 'writeText'
>;
