/*
 * Joins the parts of the local engine into one object: a runtime started on demand, a slot for the
 * loaded model, the model files, the downloads and the single texts. The slot and the single texts
 * get `getRuntime` as a function, so whichever needs the runtime first starts it for all. When the
 * runtime ends, its promise, its object and the slot's model are let go together, and the next use
 * begins afresh.
 */
import { mkdir } from 'node:fs/promises';
import type { DebugLog } from '#base/debug-log.js';
import { isStopped } from '#shared/values/is-stopped.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { type ChatTurn, playChatTurn } from './engine/chat-turn.js';
import { createModelSlot } from './engine/model-slot.js';
import { createNativeLog } from './engine/native-log.js';
import { startEngine } from './engine/process/start-engine.js';
import type { LocalRuntime } from './engine/runtime-types.js';
import { createSingleShot } from './engine/single-shot.js';
import { createModelDownloads } from './files/model-downloads.js';
import { createModelFiles } from './files/model-files.js';
import { isSameModel, toFileName } from './files/model-names.js';
import type { LocalInference, LocalInferenceStatus } from './local-inference-types.js';

const MEBIBYTE = 1024 ** 2;

/** Nothing happens until it is first used: many never run a model of their own. */
export function createLocalInference(
  debugLog: DebugLog,
  modelsDir: string,
  { startRuntime = startEngine }: { startRuntime?: typeof startEngine } = {},
): LocalInference {
  const nativeLog = createNativeLog(debugLog);
  const slot = createModelSlot({ modelsDir, getRuntime, nativeLog, debugLog });
  const files = createModelFiles({ modelsDir, debugLog });
  const downloads = createModelDownloads({ modelsDir, debugLog });
  // Set as soon as a start begins, whereas `runtime` is set only once it has succeeded. The status
  // looks at `runtime`, so asking for it starts nothing.
  let starting: Promise<LocalRuntime> | null = null;
  let runtime: LocalRuntime | null = null;

  function getRuntime(): Promise<LocalRuntime> {
    // Callers who come during the start share its promise, so that only one runtime is started.
    starting ??= start();
    return starting;
  }

  async function start(): Promise<LocalRuntime> {
    try {
      const started = await startRuntime({ onLog: nativeLog.record, onEnd: forgetRuntime });
      await mkdir(modelsDir, { recursive: true });
      debugLog(`[local-inference] GPU: ${started.gpu || 'none'}`);
      runtime = started;
      return started;
    } catch (error) {
      debugLog(`[local-inference] Init failed: ${errorMessage(error)}`);
      // The next one who needs it tries again.
      starting = null;
      // Thrown on, because whoever waits for the shared promise has to learn of the failure.
      throw error;
    }
  }

  /** Whoever needs it next starts it anew. */
  function forgetRuntime(): void {
    debugLog('[local-inference] The engine has ended');
    starting = null;
    runtime = null;
    // The model went with the process; if the slot kept it, the status would go on calling it
    // loaded.
    slot.forget();
  }

  async function init(): ReturnType<LocalInference['init']> {
    if (runtime) return getStatus();
    const { gpu, listGpuDevices } = await getRuntime();
    return { gpu, devices: await listGpuDevices() };
  }

  async function getStatus(): Promise<LocalInferenceStatus> {
    if (!runtime) return { initialized: false, loaded: false, gpu: false, vram: null };
    const [gpuDevices, { total, used, free }] = await Promise.all([
      runtime.listGpuDevices(),
      runtime.readGpuMemory(),
    ]);
    // Taken once and after the waiting, so that the fields below describe one and the same model,
    // even if another was loaded meanwhile.
    const resident = slot.getResident();
    return {
      initialized: true,
      loaded: resident !== null,
      modelName: resident?.filename ?? null,
      gpu: runtime.gpu,
      gpuDevices,
      vram: { totalMB: toMB(total), usedMB: toMB(used), freeMB: toMB(free) },
      gpuLayers: resident?.model.gpuLayers ?? 0,
      modelSizeMB: toMB(resident?.model.sizeBytes ?? 0),
      modelIdentity: resident?.identity ?? null,
      trainContextSize: resident?.model.trainContextSize ?? null,
      contextSize: resident?.contextSize ?? null,
      contextSizeMeasuredAt: resident?.contextSizeMeasuredAt ?? null,
    };
  }

  async function deleteModel(name: string): Promise<void> {
    // Cut to the bare name first, so that the comparison and the removal speak of the same file.
    const filename = toFileName(name);
    const loaded = slot.getResident()?.filename;
    // Awaited, so the model is out of use before its file goes. Being urgent, it breaks off a
    // running answer.
    if (loaded !== undefined && isSameModel(loaded, filename)) await slot.unload({ isUrgent: true });
    await files.remove(filename);
  }

  async function chatStream(
    ...[messages, tools, executeTool, onEvent, signal, filename]: ChatStreamArguments
  ) {
    try {
      const turn: ChatTurn = { messages, tools, executeTool, onEvent, signal };
      const answer = await slot.use(async (resident, user) => {
        try {
          // The `await` makes the `finally` block run after the turn and not at its start. What is
          // thrown there takes the place of the turn's own result or error.
          return await playChatTurn(turn, { resident, user, sizeContext: slot.sizeContext });
        } finally {
          // Says why, where llama.cpp only finds its memory gone.
          user.signal.throwIfAborted();
        }
      }, filename);
      // Thrown only to reach the `catch` below, which turns it into an `error` event.
      if (!answer) throw new Error('No model loaded. Load a model from Tools > Local Models.');
      const { text, isTruncated } = answer;
      // A whole answer sends a bare `done`, as its text has already gone out in pieces; one that
      // broke off adds the text and the mark.
      onEvent({ type: 'done', ...(isTruncated && { result: { text, truncated: true } }) });
    } catch (error) {
      // Leaving is an ordinary end and gives `done`. An unloaded model does not count as leaving,
      // so its reader gets the error.
      const hasCallerLeft = signal.aborted || isStopped(error);
      onEvent(hasCallerLeft ? { type: 'done' } : { type: 'error', error: errorMessage(error) });
    }
  }

  return {
    init,
    loadModel: slot.load,
    unloadModel: slot.unload,
    getStatus,
    // The name of the loaded file lets the list mark that model as loaded; it is undefined when
    // there is none.
    listModels: () => files.list(slot.getResident()?.filename),
    downloadModel: downloads.downloadModel,
    downloadMmproj: downloads.downloadMmproj,
    cancelDownload: downloads.cancelAll,
    listUnfinished: downloads.listUnfinished,
    removeUnfinished: downloads.removeUnfinished,
    deleteModel,
    chatStream,
    ...createSingleShot({ slot, getRuntime, debugLog }),
  };
}

type ChatStreamArguments = Parameters<LocalInference['chatStream']>;

function toMB(bytes: number): number {
  // Rounded to whole units: 1,572,864 bytes are 1.5 and become 2.
  return Math.round(bytes / MEBIBYTE);
}
