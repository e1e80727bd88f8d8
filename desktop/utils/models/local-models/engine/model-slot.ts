import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { DebugLog } from '#base/debug-log.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import { checkHeader } from '../files/gguf-header.js';
import { createHeaderReader } from '../files/model-header.js';
import { toFileName } from '../files/model-names.js';
import type { LoadedModel } from '../local-inference-types.js';
import { chooseContextSize } from './context-size.js';
import type { LocalModelIdentity } from './identity-note.js';
import { LocalModelLoadError } from './load-error.js';
import { createModelUsers, type ModelUser } from './model-users.js';
import type { NativeLog } from './native-log.js';
import type { LocalRuntime, RuntimeModel } from './runtime-types.js';

const readModelHeader = createHeaderReader();

const MEBIBYTE = 1024 ** 2;
const PREVIEW_RESPONSE_TOKENS = 4096;
/** Its lines come from other threads, some of them after the failure that they explain. */
const LATE_LOG_MS = 100;

export type ResidentModel = {
  filename: string;
  model: RuntimeModel;
  identity: LocalModelIdentity;
  contextSize: number | null;
  contextSizeMeasuredAt: 'load' | 'turn' | null;
};

export type ModelSlot = ReturnType<typeof createModelSlot>;

type SlotOptions = {
  modelsDir: string;
  getRuntime: () => Promise<LocalRuntime>;
  nativeLog: NativeLog;
  debugLog: DebugLog;
};

/** Holds the one loaded model. Loading another waits until nobody works with it. */
export function createModelSlot({ modelsDir, getRuntime, nativeLog, debugLog }: SlotOptions) {
  const users = createModelUsers();
  const queue = createWorkQueue();
  let resident: ResidentModel | null = null;
  let lastLoad: { filename: string; result: Promise<LoadedModel>; stop: AbortController } | null = null;

  async function load(requested: string, { isUrgent = false } = {}): Promise<LoadedModel> {
    const filename = toFileName(requested);
    if (isUrgent) users.interrupt();
    // Somebody who opens the application and asks at once would otherwise wait for the same model twice.
    if (lastLoad?.filename === filename) return lastLoad.result;
    if (isUrgent) stopLoading();
    const stop = new AbortController();
    const result = queue.run('model', () => replace(filename, stop.signal));
    const entry = { filename, result, stop };
    lastLoad = entry;
    try {
      return await result;
    } finally {
      if (lastLoad === entry) lastLoad = null;
    }
  }

  /** From a slow disk it takes minutes, for which the user need not wait. */
  function stopLoading(): void {
    lastLoad?.stop.abort(new Error('The loading was stopped.'));
  }

  async function replace(filename: string, signal: AbortSignal): Promise<LoadedModel> {
    signal.throwIfAborted();
    const runtime = await getRuntime();
    const path = join(modelsDir, filename);
    const isFile = await stat(path).then(
      (found) => found.isFile(),
      () => false,
    );
    if (!isFile) throw new Error(`Model file not found: ${filename}`);
    // Before the good one is gone. The library would also take minutes and gigabytes to find out.
    await checkHeader(path);
    const before = await free();

    const startMs = Date.now();
    const model = await runtime.loadModel(path, signal).catch(async (error) => {
      signal.throwIfAborted();
      await wait(LATE_LOG_MS);
      const reason = nativeLog.findFailureReason(startMs);
      debugLog(`[local-inference] Load failed: ${errorMessage(error)}`, reason);
      // Whoever worked with it finds it again.
      if (before && before !== filename) void load(before).catch(() => {});
      if (reason) throw new LocalModelLoadError(error, reason);
      if ((await readModelHeader(path)).architecture) throw error;
      // What the runtime says then is about its own code.
      throw new Error('This file is damaged, or no GGUF model. Delete it and download it again.', {
        cause: error,
      });
    });
    debugLog(`[local-inference] Model loaded: ${filename}`);
    const contextSize = await sizeContext(model, {
      promptTokens: 0,
      responseTokens: PREVIEW_RESPONSE_TOKENS,
      isGenerous: true,
    });
    resident = {
      filename,
      model,
      identity: { filename, ...readIdentity(model.general) },
      contextSize,
      contextSizeMeasuredAt: 'load',
    };
    const { gpuLayers, sizeBytes, trainContextSize } = model;
    return { filename, gpuLayers, sizeMB: Math.round(sizeBytes / MEBIBYTE), trainContextSize };
  }

  async function unload({ isUrgent = false } = {}): Promise<void> {
    if (isUrgent) {
      users.interrupt();
      stopLoading();
    }
    // Whoever loads the same model from now on wants it back.
    lastLoad = null;
    await queue.run('model', free);
  }

  /** Answers which model it was. */
  async function free(): Promise<string | undefined> {
    const old = await users.whenFree(() => {
      const last = resident;
      resident = null;
      return last;
    });
    if (!old) return undefined;
    await old.model.dispose();
    debugLog(`[local-inference] Model unloaded: ${old.filename}`);
    return old.filename;
  }

  /** The process that held it is gone. */
  function forget(): void {
    resident = null;
  }

  async function sizeContext(
    { trainContextSize }: RuntimeModel,
    need: { promptTokens: number; responseTokens: number; isGenerous?: boolean },
  ): Promise<number> {
    const runtime = await getRuntime();
    const freeBytes = await runtime.readFreeBytes().catch(() => null);
    return chooseContextSize({ ...need, trainContextSize, freeBytes });
  }

  /**
   * Runs on the model of this name, or without one on whichever is loaded or just being loaded. It stays until the task has
   * ended.
   */
  async function use<T>(
    task: (resident: ResidentModel, user: ModelUser) => Promise<T>,
    requested?: string | null,
  ): Promise<T | null> {
    const filename = toFileName(requested);
    // Another request may load its own model in the moment in which this one is there.
    while (filename && resident?.filename !== filename) await load(filename);
    if (!resident) await lastLoad?.result.catch(() => {});
    if (!resident) return null;
    const user = users.enter();
    try {
      return await task(resident, user);
    } finally {
      user.leave();
    }
  }

  /** Also one that is just being loaded. */
  const hasModel = () => resident !== null || lastLoad !== null;

  return { load, unload, use, forget, sizeContext, getResident: () => resident, hasModel };
}

function readIdentity({ name, architecture }: JsonRecord): Omit<LocalModelIdentity, 'filename'> {
  return {
    declaredName: typeof name === 'string' ? name : null,
    architecture: typeof architecture === 'string' ? architecture : null,
  };
}
