/*
 * Runs models for an application at the other end of a channel. Models and sessions are kept in
 * two maps, and the application gets just their numbers, which it sends with later calls. `start`
 * has to finish before a call that needs `runtime`. Logs, load progress, text and function calls
 * travel back over the same channel.
 */
import { type Channel, connectCalls } from '#base/processes/process-calls.js';
import { startLlamaRuntime } from '../llama-runtime.js';
import type { RuntimeModel, RuntimeSession } from '../runtime-types.js';
import type { ApplicationFunctions, EngineFunctions } from './engine-calls.js';

type OpenSession = { session: RuntimeSession; stop: AbortController };

/** The half of the engine that runs the models. */
export function serveEngine(channel: Channel): void {
  const models = new Map<number, RuntimeModel>();
  const sessions = new Map<number, OpenSession>();
  let runtime: Awaited<ReturnType<typeof startLlamaRuntime>>;
  // Models and sessions share this counter, so no number stands for both: if the first model gets
  // 1 and a session follows, that session is 2, and asking for model 2 is refused.
  let lastId = 0;

  const functions: EngineFunctions = {
    async start(maxThreads) {
      runtime = await startLlamaRuntime({
        onLog: (level, message) => tell('noteLog', level, message),
        onLoadProgress: () => tell('noteLoadProgress'),
        maxThreads,
      });
      return runtime.gpu;
    },
    listGpuDevices: () => runtime.listGpuDevices(),
    readGpuMemory: () => runtime.readGpuMemory(),
    readFreeBytes: () => runtime.readFreeBytes(),
    createGrammar: (schema) => runtime.createGrammar(schema),

    async loadModel(path) {
      const model = await runtime.loadModel(path);
      const modelId = ++lastId;
      models.set(modelId, model);
      const { sizeBytes, gpuLayers, trainContextSize, general } = model;
      return { modelId, sizeBytes, gpuLayers, trainContextSize, general };
    },
    countTokens: (modelId, text) => modelOf(modelId).countTokens(text),
    async disposeModel(modelId) {
      const model = modelOf(modelId);
      // Removed before the wait, so that calls arriving during the disposal are refused instead of
      // reaching a model that is going away.
      models.delete(modelId);
      await model.dispose();
    },

    async openSession(modelId, options) {
      const session = await modelOf(modelId).openSession(options);
      const sessionId = ++lastId;
      sessions.set(sessionId, { session, stop: new AbortController() });
      return sessionId;
    },
    async prompt(sessionId, text, { functions, ...options }) {
      const open = sessionOf(sessionId);
      // A controller that was aborted stays so. Without a new one here, a prompt that was stopped
      // once would end every later prompt of this session at its start.
      open.stop = new AbortController();
      return open.session.prompt(text, {
        ...options,
        signal: open.stop.signal,
        onText: (piece) => tell('takeText', sessionId, piece),
        ...(functions && {
          functions: Object.fromEntries(
            Object.entries(functions).map(([name, described]) => {
              // The real handler stayed with the application, so this one sends the name and
              // arguments there and waits for the text.
              const handler = (args: unknown) => call('callFunction', sessionId, name, args);
              return [name, { ...described, handler }];
            }),
          ),
        }),
      });
    },
    // A stop may cross with the closing of its session, so an unknown number is ignored here,
    // while other calls refuse it.
    stopPrompt: (sessionId) => sessions.get(sessionId)?.stop.abort(),
    async closeSession(sessionId) {
      const { session } = sessionOf(sessionId);
      sessions.delete(sessionId);
      await session.close();
    },
  };
  // The functions above use `call` and `tell` before they are declared, which works as long as
  // none of them runs until this line is done.
  const { call, tell } = connectCalls<ApplicationFunctions>(channel, functions, 'The application');

  function modelOf(modelId: number): RuntimeModel {
    return models.get(modelId) ?? refuse();
  }

  function sessionOf(sessionId: number): OpenSession {
    return sessions.get(sessionId) ?? refuse();
  }
}

function refuse(): never {
  throw new Error('This model was unloaded');
}
