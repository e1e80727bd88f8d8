import { isStoreOpen } from '../../memory/open-memory-store.js';
import type { RouteContext } from '../../server/route-context.js';

/** Undefined where the store could not be opened. */
export function findMemoryManager({ getMemoryManager }: Pick<RouteContext, 'getMemoryManager'>) {
  try {
    const memoryManager = getMemoryManager();
    return isStoreOpen(memoryManager) ? memoryManager : undefined;
  } catch {
    return undefined;
  }
}
