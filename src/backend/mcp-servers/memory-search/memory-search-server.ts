import { dirname, join } from 'node:path';
import { isWithinRoot } from '../../base/paths/canonical-path.js';
import { resolveDataRoot } from '../../base/paths/data-root.js';
import { filterInSlices } from '../../base/processes/work-slices.js';
import { MemoryManager } from '../../common/memory-manager.js';
import { readMemoryFilter } from '../../common/privacy-marks.js';
import { defaultMemoryRoot } from '../../common/shard-path.js';
import { addDocumentTools } from './document-tools.js';
import { createEventLog } from './event-log.js';
import { addMemoryInfoTool } from './memory-info-tool.js';
import { addMemorySearchTool } from './memory-search-tool.js';
import { addQuotesComposerTool } from './quotes-composer-tool.js';
import { createAndRunStdioServer } from './stdio-server.js';
import { createToolRegistrar } from './tool-registrar.js';

/**
 * Lets local agents read the user's memories, but for those that the user keeps from them, and never change them, over
 * this process's standard input and output. The environment says whose memories.
 */
export async function startMemorySearchServer(env: NodeJS.ProcessEnv = process.env): Promise<void> {
  const logEvent = createEventLog({
    logsDir: join(resolveDataRoot(env), 'logs'),
    isEnabled: env.KESTRELBAY_DEV_LOGS === 'true',
  });
  logEvent('start');
  const memory = new MemoryManager({
    baseMemoryPath: env.KESTRELBAY_MEMORY_PATH || defaultMemoryRoot(),
    skipMigrations: true,
  });
  const memoryRoot = memory.baseMemoryPath;
  const profileDir = findProfileDir(memoryRoot, env);
  const readMemories = async () => {
    const memories = await memory.getMemories();
    const isShared = await readMemoryFilter({ profileDir, memoryRoot });
    return filterInSlices(memories, isShared, { pauseMs: 0 });
  };

  await createAndRunStdioServer('memory-search', '1.0.0', (server) => {
    const addTool = createToolRegistrar(server, logEvent);
    addMemorySearchTool(addTool, readMemories);
    addQuotesComposerTool(addTool, readMemories);
    addMemoryInfoTool(addTool, readMemories);
    addDocumentTools(addTool, { memoryRoot, profileDir });
    logEvent('all tools registered');
  });
  process.stdin.on('data', () => logEvent('input'));
}

/** The memories may lie deeper in the profile than usual, which only the application's own environment tells. */
function findProfileDir(
  memoryRoot: string,
  { KESTRELBAY_USER_DATA_DIR: activeDir }: NodeJS.ProcessEnv,
): string {
  return activeDir && isWithinRoot(activeDir, memoryRoot) ? activeDir : dirname(memoryRoot);
}
