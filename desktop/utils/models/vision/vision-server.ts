/*
 * Keeps at most one model server current and hands out its address and key. A request first joins
 * a pending start for the same file name; otherwise it queues, and then either reuses the healthy
 * server or stops it and starts another. `server` is set as soon as the process exists, `active`
 * only once it answers, and both are cleared together when it ends or is stopped. Models whose
 * start failed are noted in `pairs`, which then stops offering them.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { DebugLog } from '#base/debug-log.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import { createProgramNotes } from '#base/processes/left-programs.js';
import { disabledExecutionResult, isV1CapabilityEnabled } from '../../../config/v1-execution-policy.js';
import { projectorOf, toFileName } from '../local-models/files/model-names.js';
import { createModelPairs } from './model-pairs.js';
import { isServerHealthy, type ServerProcess, startServerProcess } from './server-process.js';
import type {
  ActiveVisionModel,
  ModelPaths,
  VisionServer,
  VisionStart,
  VisionStartOptions,
} from './vision-sidecar-types.js';

export type VisionServerOptions = {
  modelsDir: string;
  runtimeDir: string;
  serverBinaryPath(): string | null;
  startupTimeoutMs?: number;
  /** Makes room in the graphics memory. */
  onBeforeStart?(): Promise<void>;
};

const NOT_INSTALLED =
  'Vision runtime not installed — the llama.cpp mtmd binary (llama-server) is missing. Download it from Tools > Local Models.';
const POLL_INTERVAL_MS = 1000;

/** Runs one server at a time, which stays for the next turn. */
export function createVisionServer(
  debugLog: DebugLog,
  { modelsDir, runtimeDir, serverBinaryPath, startupTimeoutMs = 120_000, onBeforeStart }: VisionServerOptions,
): VisionServer {
  const pairs = createModelPairs(modelsDir);
  const starts = createWorkQueue();
  // Keyed by file name alone: a caller who joins gets the running start, whatever other options
  // were passed.
  const pending = new Map<string, Promise<VisionStart>>();
  const notes = createProgramNotes(join(runtimeDir, 'running.json'));
  // Begins at creation, and the first start waits for it. The failure is caught here, so that
  // awaiting it later cannot make a start fail.
  const leftEnded = notes
    .endLeft()
    .catch(() => debugLog('[vision] a server of an earlier run could not be ended'));
  let server: ServerProcess | null = null;
  let active: ActiveVisionModel | null = null;

  async function ensureStarted(options: VisionStartOptions) {
    if (!isV1CapabilityEnabled('visionSidecar')) return disabledExecutionResult('visionSidecar');
    const { filename } = options;
    let start = pending.get(filename);
    if (!start) {
      start = starts.run('server', () => reuseOrStart(options)).finally(() => pending.delete(filename));
      pending.set(filename, start);
    }
    return start;
  }

  async function reuseOrStart(options: VisionStartOptions): Promise<VisionStart> {
    const { filename } = options;
    // Held in a constant because `server` may change while the health check is awaited.
    const current = server;
    if (current && active?.filename === filename && (await isServerHealthy(current))) {
      return describe(current, true);
    }
    // Comes before the checks below, so a request for a missing model still ends the server that
    // ran before.
    await stop();
    await leftEnded;

    const program = serverBinaryPath();
    if (!program) throw new Error(NOT_INSTALLED);
    const paths = choosePaths(options);
    try {
      // Making room is an attempt only: the start goes on when it fails.
      await onBeforeStart?.();
    } catch {
      debugLog('[vision] no room made before the start');
    }
    const started = await startServerProcess(program, { ...options, ...paths });
    // Set before the model has loaded, so that `stop` can reach a server that is still starting.
    server = started;
    notes.add(started.child).catch(() => debugLog('[vision] the server could not be noted'));
    void started.ended.then(() => {
      debugLog(`[vision] the server has ended with code ${started.child.exitCode}`);
      // By the time this one ends, a successor may already be in place, and its state must stay.
      if (server === started) forget();
    });
    await waitUntilHealthy(started, paths);
    active = { filename, ...paths };
    return describe(started, false);
  }

  function choosePaths({ filename, ...given }: VisionStartOptions): ModelPaths {
    const name = toFileName(filename);
    const modelPath = given.modelPath ?? join(modelsDir, name);
    // A path given by the caller comes first, then the pair found in the folder. The last choice
    // gives the error below a path to name when there is no pair.
    const mmprojPath =
      given.mmprojPath ?? pairs.resolveModelPaths(name)?.mmprojPath ?? join(modelsDir, projectorOf(name));
    if (!existsSync(modelPath)) throw new Error(`Vision model not found: ${modelPath}`);
    if (!existsSync(mmprojPath)) throw new Error(`mmproj projector not found: ${mmprojPath}`);
    return { modelPath, mmprojPath };
  }

  async function waitUntilHealthy(started: ServerProcess, paths: ModelPaths): Promise<void> {
    // This clock only moves forward, so setting the system time does not change the timeout.
    const deadline = performance.now() + startupTimeoutMs;
    while (performance.now() < deadline) {
      // `forget` has run since the last round, so waiting any longer would be pointless.
      if (server !== started) {
        pairs.noteFailure(paths);
        throw new Error('Vision sidecar process exited during startup (see debug log).');
      }
      // Compared again, since the process may have gone while the request was under way.
      if ((await isServerHealthy(started)) && server === started) return;
      await wait(POLL_INTERVAL_MS);
    }
    pairs.noteFailure(paths);
    // The process may still be loading and would otherwise keep its memory after the error.
    await stop();
    throw new Error('Vision sidecar did not become healthy within the startup timeout.');
  }

  async function stop(): Promise<void> {
    const ending = server;
    // Done before the wait, so that nobody is given the address of a server that is about to end.
    forget();
    await ending?.end();
  }

  function forget(): void {
    server = null;
    active = null;
  }

  const isHealthy = async () => server !== null && isServerHealthy(server);

  return {
    isVisionModel: pairs.isVisionModel,
    resolveModelPaths: pairs.resolveModelPaths,
    ensureStarted,
    stop,
    isHealthy,
    // Already set while the model loads; `getActive` is the one that waits for health.
    baseURL: () => server?.baseURL ?? null,
    getPort: () => server?.port ?? null,
    getActive: () => active,
  };
}

function describe({ port, baseURL, apiKey }: ServerProcess, reused: boolean): VisionStart {
  return { port, baseURL, apiKey, reused };
}
