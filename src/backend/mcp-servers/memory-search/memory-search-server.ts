import { join } from 'node:path';
import { resolveDataRoot } from '../../base/paths/data-root.js';
import { MemoryManager } from '../../common/memory-manager.js';
import { defaultMemoryRoot } from '../../common/shard-path.js';
import { addDocumentTools } from './document-tools.js';
import { createEventLog } from './event-log.js';
import { addMemoryInfoTool } from './memory-info-tool.js';
import { addMemorySearchTool } from './memory-search-tool.js';
import { addQuotesComposerTool } from './quotes-composer-tool.js';
import { createAndRunStdioServer } from './stdio-server.js';
import { createToolRegistrar } from './tool-registrar.js';

/**
 * Lets local agents read the user's memories, never change them, over this process's standard input and output. The
 * environment says whose memories.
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
  const readMemories = () => memory.getMemories();

  await createAndRunStdioServer('memory-search', '1.0.0', (server) => {
    const addTool = createToolRegistrar(server, logEvent);
    addMemorySearchTool(addTool, readMemories);
    addQuotesComposerTool(addTool, readMemories);
    addMemoryInfoTool(addTool, readMemories);
    addDocumentTools(addTool, memory.baseMemoryPath);
    logEvent('all tools registered');
  });
  process.stdin.on('data', () => logEvent('input'));
}
