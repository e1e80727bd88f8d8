import type { RouteContext } from '../../server/route-context.js';
import type { Settings } from '../../settings/settings.js';
import type { NotebookManager } from '../../utils/knowledge/notebook/notebook-types.js';
import type { LocalInference } from '../../utils/models/local-models/local-inference-types.js';

export type MemoryRoutesContext = Pick<
  RouteContext,
  'debugLog' | 'memoryManager' | 'resolvedPaths' | 'writeText'
> & {
  settingsManager: Pick<Settings, 'getSettings'>;
  notebookManager?: Pick<NotebookManager, 'searchPages'>;
  localInference?: Pick<LocalInference, 'getStatus'>;
};

/** False when the store could not be opened; what stands in for it only reads as empty. */
export function isStoreOpen(memoryManager: RouteContext['memoryManager']): boolean {
  return 'addMemory' in memoryManager;
}
