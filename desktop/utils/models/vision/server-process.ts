import { type ChildProcess, spawn } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { systemClock } from '#base/clock/clock.js';
import { endProcessTree } from '#base/processes/process-tree.js';
import { isRecord } from '#shared/values/unknown-values.js';
import type { VisionStartOptions } from './vision-sidecar-types.js';

export type ServerProcess = {
  child: ChildProcess;
  port: number;
  baseURL: string;
  apiKey: string;
  /** Also when it could not be started. */
  ended: Promise<void>;
  end(): Promise<void>;
};

const HEALTH_TIMEOUT_MS = 3000;
/** Less than the application takes to quit. */
const ENDING_MS = 3000;

/** Starts `llama-server`, which then loads the model for some seconds. */
export async function startServerProcess(
  program: string,
  {
    modelPath,
    mmprojPath,
    contextSize = 24_576,
    gpuLayers = 99,
    extraArgs = [],
  }: Omit<VisionStartOptions, 'filename'> & { modelPath: string; mmprojPath: string },
): Promise<ServerProcess> {
  const port = await findFreePort();
  const apiKey = randomBytes(24).toString('hex');
  const args = [
    ...['-m', modelPath, '--mmproj', mmprojPath, '--port', port, '-ngl', gpuLayers],
    // The model's own template, which calls of tools need.
    '--jinja',
    '--no-warmup',
    // One conversation has the whole context, and large screenshots stay legible.
    ...['-c', contextSize, '--parallel', 1, '--image-min-tokens', 1024],
    ...extraArgs,
  ].map(String);
  const child = spawn(program, args, {
    // The server lets any web page call it that knows the port, and only a key keeps them out. Other programs can read
    // arguments, but not the environment.
    env: { ...process.env, LLAMA_API_KEY: apiKey, LLAMA_ARG_HOST: '127.0.0.1' },
    // It prints parts of what the user asks.
    stdio: 'ignore',
    windowsHide: true,
    detached: process.platform !== 'win32',
  });
  const ended = new Promise<void>((resolve) => {
    child.once('exit', () => resolve());
    child.once('error', () => resolve());
  });

  // A start may still be under way when the application has ended all that it knew of.
  const endNow = () => endProcessTree(child, 'SIGKILL');
  process.once('exit', endNow);
  void ended.then(() => process.off('exit', endNow));

  return {
    child,
    port,
    baseURL: `http://127.0.0.1:${port}/v1`,
    apiKey,
    ended,
    async end() {
      endProcessTree(child, 'SIGTERM');
      const cancel = systemClock.after(ENDING_MS, endNow);
      await ended;
      cancel();
    },
  };
}

export async function isServerHealthy({ port }: Pick<ServerProcess, 'port'>): Promise<boolean> {
  try {
    const response = await fetch(`http://127.0.0.1:${port}/health`, {
      signal: AbortSignal.timeout(HEALTH_TIMEOUT_MS),
    });
    const body = parseJson(await response.text());
    return body === undefined ? response.status === 200 : isRecord(body) && body.status === 'ok';
  } catch {
    return false;
  }
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

async function findFreePort(): Promise<number> {
  const listener = createServer().listen(0, '127.0.0.1');
  await once(listener, 'listening');
  const { port } = listener.address() as AddressInfo;
  listener.close();
  await once(listener, 'close');
  return port;
}
