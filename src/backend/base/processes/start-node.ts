import { type ChildProcess, type SpawnOptions, spawn } from 'node:child_process';
import watchSource from './application-watch.cjs?raw';

/**
 * Starts a script of our own in a process of its own, which ends with the application however that ends, and however busy
 * the script is. It can be ended with all that it has started by `endProcessTree`.
 */
export function startNode(args: string[], options: Omit<SpawnOptions, 'detached'>): ChildProcess {
  const watch = `import { Worker } from 'node:worker_threads';
    new Worker(${JSON.stringify(watchSource)}, { eval: true, workerData: ${process.pid} }).unref();`;
  const preload = `data:text/javascript,${encodeURIComponent(watch)}`;
  return spawn(process.execPath, ['--import', preload, ...args], {
    windowsHide: true,
    ...options,
    detached: process.platform !== 'win32',
  });
}
