import type { RouteContext } from '../../server/route-context.js';
import { Refusal } from '../../utils/system/http/refusal.js';

/** Where the store could not be opened, what stands in for it knows only how to read nothing. */
export function requireMemoryStore(memoryManager: RouteContext['memoryManager']): void {
  if (!('addMemory' in memoryManager)) throw new Refusal(503, 'Memory manager unavailable');
}
