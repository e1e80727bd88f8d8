import { type ChildProcess, type SpawnOptions, spawn } from 'node:child_process';
import watchSource from './application-watch.cjs?raw';
import { endProcessTree } from './process-tree.js';

const children = new Set<ChildProcess>();
process.once('exit', () => {
  for (const child of children) endProcessTree(child, 'SIGKILL');
});

/**
 * Starts a script of our own in a process of its own, which ends with the application however that ends, and however busy
 * the script is. `endProcessTree` ends it with all that it has started itself.
 */
export function startNode(args: string[], options: Omit<SpawnOptions, 'detached'>): ChildProcess {
  // What the script starts itself belongs to its own process, and would else inherit the watch.
  const watch = `import { Worker } from 'node:worker_threads';
    new Worker(${JSON.stringify(watchSource)}, { eval: true, workerData: ${process.pid} }).unref();
    process.execArgv.splice(process.execArgv.indexOf('--import'), 2);`;
  const preload = `data:text/javascript,${encodeURIComponent(watch)}`;
  const child = spawn(process.execPath, ['--import', preload, ...args], {
    windowsHide: true,
    ...options,
    detached: process.platform !== 'win32',
  });
  children.add(child);
  child.once('close', () => children.delete(child));
  return child;
}
