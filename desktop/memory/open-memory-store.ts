import type { DebugLog } from '#base/debug-log.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { ServiceModules } from '../server/service-modules.js';
import type { ProjectSummary } from '../utils/canvas/projects/fallback-project-index.js';
import { Refusal } from '../utils/system/http/refusal.js';

/** Opens the profile's memory store; the application also starts when it cannot be opened. */
export function openMemoryStore(options: {
  module: ServiceModules['memoryStore'] | undefined;
  baseMemoryPath: string;
  getActiveProjects: () => Promise<ProjectSummary[]>;
  debugLog: DebugLog;
}): MemoryManager {
  const { module, baseMemoryPath, getActiveProjects, debugLog } = options;
  try {
    if (module) return new module.MemoryManager({ baseMemoryPath });
  } catch {
    debugLog('[server] the memory store could not be opened');
  }
  return createFallbackMemoryManager(getActiveProjects);
}

/** False when the store could not be opened: what stands in for it reads as empty, which would pass for the truth. */
export function isStoreOpen(memoryManager: object): boolean {
  return 'addMemory' in memoryManager;
}

/** Reads as an empty store. Everything else is refused, which routes answer with 503. */
function createFallbackMemoryManager(getActiveProjects: () => Promise<ProjectSummary[]>): MemoryManager {
  const operations = {
    search: async () => [],
    getActiveProjects,
    getConversationSummaries: async () => ({}),
    getMemories: async () => [],
    listIngestedDocuments: async () => [],
    getDocumentChunks: async () => [],
    getSpecificChunkContent: async () => null,
    onDeleted: () => () => {},
    onUnreadableFile() {},
    setNodeWriters() {},
    setNotebookResolver() {},
    wasEnded: async () => false,
  };
  const fallback = new Proxy(operations, {
    get(target, name, receiver) {
      // `then` would make every `await` of the store itself fail.
      if (name in target || typeof name === 'symbol' || name === 'then') {
        return Reflect.get(target, name, receiver);
      }
      return async () => {
        throw new Refusal(503, 'The memory store is not available');
      };
    },
  });
  // It answers every operation of the class, by a result or a rejection.
  return fallback as unknown as MemoryManager;
}
