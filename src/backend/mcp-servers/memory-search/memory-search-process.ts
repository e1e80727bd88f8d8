import { startMemorySearchServer } from './memory-search-server.js';

// A process of its own: the application starts it while it is developed, and agents from outside start it themselves.
try {
  await startMemorySearchServer();
} catch (error) {
  console.error('Fatal error in MCP Server:', error);
  process.exit(1);
}
