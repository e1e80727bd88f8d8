import { existsSync } from 'node:fs';
import { systemClock } from '#base/clock/clock.js';
import { connectCalls, createLocalChannel } from '#base/processes/process-calls.js';
import { endProcessTree } from '#base/processes/process-tree.js';
import { getScriptPath } from '#base/processes/script-path.js';
import { startNode } from '#base/processes/start-node.js';
import type { LocalRuntime, RuntimeOptions } from '../runtime-types.js';
import type { ApplicationFunctions, EngineFunctions } from './engine-calls.js';
import { createModelHandle, type RunningPrompts } from './model-handle.js';
import { serveEngine } from './serve-engine.js';

/** Even from a slow disk, the next part of a model comes sooner. */
const LOAD_SILENCE_MS = 60_000;
const NO_MODEL =
  'Nothing was read of this file for a minute. It seems to be damaged: delete it, and download the model again.';

type EngineOptions = RuntimeOptions & {
  /** Told when its process has ended, and all models with it. */
  onEnd: () => void;
};

/**
 * Runs llama.cpp in a process of its own, since a damaged model may end that process or keep it busy for ever. Where the
 * build has left no script for it, as in tests, this process does the work.
 */
export async function startEngine({ onLog, onEnd, maxThreads }: EngineOptions): Promise<LocalRuntime> {
  const child = startProcess();
  const prompts: RunningPrompts = new Map();
  let noteLoadProgress = () => {};
  const own: ApplicationFunctions = {
    noteLog: onLog,
    noteLoadProgress: () => noteLoadProgress(),
    takeText: (sessionId, text) => prompts.get(sessionId)?.onText?.(text),
    callFunction: async (sessionId, name, args) => prompts.get(sessionId)!.functions![name]!.handler(args),
  };
  const engine = connectCalls<EngineFunctions>(child ?? serveHere(), own, 'The engine of local models');
  const { call } = engine;
  const end = () => child && endProcessTree(child, 'SIGKILL');

  async function loadModel(path: string, signal: AbortSignal) {
    signal.throwIfAborted();
    const silence = new AbortController();
    const stop = AbortSignal.any([signal, silence.signal]);
    stop.addEventListener('abort', end);
    let cancelLimit = () => {};
    noteLoadProgress = () => {
      cancelLimit();
      cancelLimit = systemClock.after(LOAD_SILENCE_MS, () => silence.abort(new Error(NO_MODEL)));
    };
    noteLoadProgress();
    try {
      return createModelHandle(engine, prompts, await call('loadModel', path));
    } catch (error) {
      throw stop.aborted ? stop.reason : error;
    } finally {
      noteLoadProgress = () => {};
      cancelLimit();
      stop.removeEventListener('abort', end);
    }
  }

  const gpu = await call('start', maxThreads).catch((error) => {
    end();
    throw error;
  });
  child?.once('disconnect', onEnd);
  return {
    gpu,
    listGpuDevices: () => call('listGpuDevices'),
    readGpuMemory: () => call('readGpuMemory'),
    readFreeBytes: () => call('readFreeBytes'),
    createGrammar: (schema) => call('createGrammar', schema),
    loadModel,
  };
}

function startProcess() {
  const scriptPath = getScriptPath('local-model-process.js', import.meta.dirname);
  if (!existsSync(scriptPath)) return null;
  return startNode([scriptPath], {
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    // The headers of models hold larger numbers than JSON.
    serialization: 'advanced',
  });
}

function serveHere() {
  const [here, there] = createLocalChannel();
  serveEngine(there);
  return here;
}
