/*
 * Runs the model download in a child Node process and turns what the child prints, and how it
 * exits, into one promise. A request is checked against the fixed model, packed into a single
 * argument and given to a child with a filtered environment. From then on one watcher holds the
 * pipes, a timer and the abort listener until the first outcome. Success takes both an ok result
 * line on standard output and exit code 0.
 */
import { ChildProcess, type SpawnOptions, spawn } from 'node:child_process';
import { resolve } from 'node:path';
import { getScriptPath } from '#base/processes/script-path.js';
import { classifyManagedProcess } from '#base/processes/terminate-process.js';
import {
  ACQUISITION_CONFIG_ARGUMENT,
  findAcquisitionProgress,
  parseAcquisitionResult,
} from './acquisition-protocol.js';
import { boundedInteger } from './bounded-integer.js';
import type { AcquisitionConfig } from './embedding-acquisition.js';
import {
  EMBEDDING_MODEL,
  EMBEDDING_REVISION,
  MAX_MODEL_AGGREGATE_BYTES,
  MAX_MODEL_CACHE_BYTES,
  MAX_MODEL_CACHE_ENTRIES,
  MAX_MODEL_RESPONSE_BYTES,
  MODEL_RESPONSE_TIMEOUT_MS,
} from './embedding-model.js';

export type AcquisitionRequest = {
  cacheDir: string;
  model?: string;
  revision?: string;
  signal?: AbortSignal;
  /** Told the percentage of the download, if there is anything to download. */
  onProgress?: (percent: number) => void;
};

type StartProcess = (program: string, args: string[], options: SpawnOptions) => ChildProcess;

type WatchOptions = {
  timeoutMs?: number;
  maxOutputBytes?: number;
  signal?: AbortSignal;
  onProgress?: (percent: number) => void;
  terminate?: (child: ChildProcess) => unknown;
};

export const MODEL_ACQUISITION_TIMEOUT_MS = 180_000;
export const MAX_ACQUISITION_OUTPUT_BYTES = 64 * 1024;
const MAX_ACQUISITION_CONFIG_BYTES = 16 * 1024;

/** Downloads the fixed model in a short-lived process, so that the application itself never does. */
export async function acquireModelInIsolatedProcess(
  {
    cacheDir,
    model = EMBEDDING_MODEL,
    revision = EMBEDDING_REVISION,
    signal,
    onProgress,
  }: AcquisitionRequest,
  {
    environment = process.env,
    startProcess = spawn as StartProcess,
    scriptPath = getAcquisitionProcessScriptPath(),
  } = {},
): Promise<void> {
  // The defaults pass; a caller that names another model or revision is rejected before a process
  // is started.
  if (model !== EMBEDDING_MODEL || revision !== EMBEDDING_REVISION) {
    throw new Error('Embedding acquisition process requires the fixed model and revision');
  }
  // The folder is made absolute here, so that its meaning does not hang on the child's working
  // directory. The limits travel along, and the child checks the cache and aggregate limits again.
  const config: AcquisitionConfig = {
    cacheDir: resolve(cacheDir),
    model,
    revision,
    maxResponseBytes: MAX_MODEL_RESPONSE_BYTES,
    maxAggregateBytes: MAX_MODEL_AGGREGATE_BYTES,
    maxCacheBytes: MAX_MODEL_CACHE_BYTES,
    maxCacheEntries: MAX_MODEL_CACHE_ENTRIES,
    responseTimeoutMs: MODEL_RESPONSE_TIMEOUT_MS,
  };
  const serialised = Buffer.from(JSON.stringify(config));
  // Counts the JSON before it is encoded: base64url adds a third, so the full 16,384 bytes become
  // an argument of 21,846 characters.
  if (serialised.length > MAX_ACQUISITION_CONFIG_BYTES) {
    throw new Error('Embedding acquisition process configuration is too large');
  }
  const child = startProcess(
    process.execPath,
    [scriptPath, `${ACQUISITION_CONFIG_ARGUMENT}${serialised.toString('base64url')}`],
    {
      env: createAcquisitionProcessEnvironment(environment),
      shell: false,
      windowsHide: true,
      stdio: ['ignore', 'pipe', 'pipe'],
    },
  );
  await waitForAcquisitionProcess(child, { signal, onProgress });
}

/** Without the options of the script host, which could load other code into the child. */
export function createAcquisitionProcessEnvironment(environment = process.env): NodeJS.ProcessEnv {
  // Names are compared in upper case because Windows ignores their case: `node_options` goes just
  // as `NODE_OPTIONS` does, while `PATH` stays.
  return Object.fromEntries(
    Object.entries(environment).filter(([name]) => !name.toUpperCase().startsWith('NODE_')),
  );
}

export function getAcquisitionProcessScriptPath(folder = import.meta.dirname): string {
  return getScriptPath('embedding-acquisition-process.js', folder);
}

/** Resolves when the child reports success; whatever else comes first fails and, if need be, ends the child. */
export function waitForAcquisitionProcess(
  child: ChildProcess,
  { signal, onProgress, terminate = forceTerminateAcquisitionProcess, ...limits }: WatchOptions = {},
): Promise<void> {
  // A limit of 0 does not mean "no limit": it throws, and does so directly rather than through the
  // promise, since this function is not async.
  const timeoutMs = boundedInteger(
    limits.timeoutMs,
    MODEL_ACQUISITION_TIMEOUT_MS,
    'embedding acquisition process timeout',
  );
  const maxOutputBytes = boundedInteger(
    limits.maxOutputBytes,
    MAX_ACQUISITION_OUTPUT_BYTES,
    'embedding acquisition process output limit',
  );

  return new Promise((succeed, fail) => {
    // Kept as bytes and joined only at the end, so that a character cut in two by a chunk border
    // is still decoded whole.
    const output: Buffer[] = [];
    // One budget for both streams: 40 KiB of output and 30 KiB of errors together break the
    // default of 64 KiB, though neither does alone. Exactly 64 KiB still passes.
    let outputBytes = 0;
    const timer = setTimeout(
      () => abandon(new Error(`Embedding acquisition process timed out after ${timeoutMs}ms`)),
      timeoutMs,
    );
    child.stdout?.on('data', keepOutput);
    child.stderr?.on('data', countOutput);
    child.on('error', abandon);
    // Waits for `close` and not `exit`, because only then have both pipes ended and the result
    // line is sure to have been read.
    child.on('close', readResult);
    signal?.addEventListener('abort', cancel);
    // A signal that was aborted earlier fires no further event. This comes after the listeners are
    // attached, so that they are all taken off again.
    if (signal?.aborted) cancel();

    function keepOutput(chunk: Buffer) {
      output.push(chunk);
      const percent = findAcquisitionProgress(chunk.toString());
      if (percent !== undefined) onProgress?.(percent);
      countOutput(chunk);
    }

    function countOutput(chunk: Buffer) {
      outputBytes += chunk.length;
      if (outputBytes > maxOutputBytes) {
        abandon(new Error(`Embedding acquisition process output exceeded ${maxOutputBytes} bytes`));
      }
    }

    function cancel() {
      // A plain `abort()` carries an error, which is passed on as it is; `abort('stop')` carries a
      // string and gets the general message instead.
      const reason: unknown = signal?.reason;
      abandon(reason instanceof Error ? reason : new Error('Embedding acquisition process was cancelled'));
    }

    function readResult(code: number | null, signalName: NodeJS.Signals | null) {
      stopWatching();
      try {
        // Read before the exit code, since the child's own message tells more than a bare code 1.
        // A child that dies without a result line therefore fails here, whatever its code.
        parseAcquisitionResult(Buffer.concat(output).toString());
      } catch (error) {
        fail(error);
        return;
      }
      // Reached only when the child reported success, so a code other than 0 contradicts its own
      // result.
      if (code === 0) succeed();
      else fail(new Error(describeExit(code, signalName)));
    }

    // Stops watching first: the `close` that follows the kill must not be read as a result, nor
    // the timer fire later.
    function abandon(error: Error) {
      stopWatching();
      fail(error);
      // A late error of the child would otherwise end this process.
      child.on('error', () => {});
      // Nobody reads on, and a full pipe would keep a child alive that could not be ended.
      child.stdout?.resume();
      child.stderr?.resume();
      // Comes last because a kill that cannot be delivered may itself emit `error`, which the
      // empty listener above has to catch.
      terminate(child);
    }

    function stopWatching() {
      clearTimeout(timer);
      signal?.removeEventListener('abort', cancel);
      child.stdout?.off('data', keepOutput);
      child.stderr?.off('data', countOutput);
      child.off('error', abandon);
      child.off('close', readResult);
    }
  });
}

/** Ends only the child behind this very handle; answers whether the signal was sent. */
export function forceTerminateAcquisitionProcess(child: unknown, { currentPid = process.pid } = {}): boolean {
  if (!(child instanceof ChildProcess) || classifyManagedProcess(child, currentPid) !== 'external') {
    return false;
  }
  try {
    return child.kill('SIGKILL');
  } catch {
    return false;
  }
}

function describeExit(code: number | null, signalName: NodeJS.Signals | null): string {
  // A child ended by a signal has no code, which reads "exited with code null (SIGKILL)".
  const suffix = signalName ? ` (${signalName})` : '';
  return `Embedding acquisition process exited with code ${code}${suffix}`;
}
