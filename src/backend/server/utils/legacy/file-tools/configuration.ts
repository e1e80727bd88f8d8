/*
 * Works out the folders and the context file for the file tools from environment variables, with
 * fallbacks around the working directory, and prints the result.
 */
import { dirname, join } from 'node:path';
import { defaultMemoryRoot } from '#store/shards/shard-path.js';

export type FileToolsConfiguration = ReturnType<typeof readConfiguration>;

/** The server sets the same variables at its start, to the folders of the active profile. */
export function readConfiguration(env: NodeJS.ProcessEnv = process.env) {
  // `||` treats an empty variable like an unset one. Started in `/srv/app` without variables, the
  // base is `/srv` and the projects are in `/srv/projects`, while `/srv/app` itself is the
  // read-only root.
  const basePath = env.KESTRELBAY_BASE_PATH || dirname(process.cwd());
  return {
    basePath,
    readOnlyRoots: [env.KESTRELBAY_CODEBASE_PATH || process.cwd()],
    projectsPath: env.KESTRELBAY_PROJECTS_PATH || join(basePath, 'projects'),
    memoryPath: env.KESTRELBAY_MEMORY_PATH || defaultMemoryRoot(),
    contextFile: env.KESTRELBAY_CONTEXT_PATH || join(basePath, 'context', 'memory001.veskctx'),
  };
}

export function printConfiguration(configuration: FileToolsConfiguration): void {
  const { basePath, projectsPath, memoryPath, contextFile, readOnlyRoots } = configuration;
  console.log('[FILE-SYSTEM-UTILS] Configuration:');
  console.log(`  - Base Path: ${basePath}`);
  console.log(`  - Projects: ${projectsPath}`);
  console.log(`  - Memory: ${memoryPath}`);
  console.log(`  - Context: ${contextFile}`);
  console.log(`  - Read-only roots: ${readOnlyRoots.join(', ')}`);
}
