import type { JsonRecord } from '../../../src/shared/records.js';
import type { TryRoutedLocal } from '../../memory/local-generation.js';
import type { RouteContext } from '../../server/route-context.js';
import type { Settings } from '../../settings/settings.js';
import type { UsageLog } from '../../utils/usage-log/usage-log.js';

export type MemoryRoutesContext = Pick<RouteContext, 'debugLog' | 'memoryManager' | 'resolvedPaths'> & {
  settingsManager: Pick<Settings, 'getSettings'>;
  notebookManager?: NotebookSearch;
  localInference?: { getStatus(): Promise<JsonRecord> };
  tryRoutedLocal?: TryRoutedLocal;
  usageLog?: Pick<UsageLog, 'recordUsage'>;
};

type NotebookSearch = {
  /** Pages with the text in their title come first. */
  searchPages?(profileId: string, text: string, options: { limit: number }): Promise<NotebookPage[]>;
};

export type NotebookPage = {
  id: string;
  title?: string;
  breadcrumb: { identity?: string; domain?: string; subdomain?: string };
  /** HTML */
  content?: string;
  updatedAt?: string;
};

/** False when the store could not be opened; what stands in for it only reads as empty. */
export function isStoreOpen(memoryManager: RouteContext['memoryManager']): boolean {
  return 'addMemory' in memoryManager;
}
