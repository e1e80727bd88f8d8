import type { RouteContext } from '../../server/route-context.js';

/** Undefined where the store could not be opened: what stands in for it knows only how to read nothing. */
export function findMemoryManager({ getMemoryManager }: Pick<RouteContext, 'getMemoryManager'>) {
  try {
    const memoryManager = getMemoryManager();
    return 'addMemory' in memoryManager ? memoryManager : undefined;
  } catch {
    return undefined;
  }
}
