/*
 * Stops a request with status 503 when the memory store is not open, before its handler touches
 * any memories.
 */
import { isStoreOpen } from '../../memory/open-memory-store.js';
import type { RouteContext } from '../../server/route-context.js';
import { Refusal } from '../../utils/system/http/refusal.js';

export function requireMemoryStore(memoryManager: RouteContext['memoryManager']): void {
  if (!isStoreOpen(memoryManager)) throw new Refusal(503, 'Memory manager unavailable');
}
