/*
 * Makes a model that lives in another process usable as a `RuntimeModel`, by sending calls that
 * carry the number of the model or session. Callbacks stay on this side: a prompt puts its
 * `onText` and `functions` into the shared map under its session's number, where incoming text and
 * function calls find them, and takes them out when it ends.
 */
import type { ProcessCalls } from '#base/processes/process-calls.js';
import type { PromptOptions, RuntimeFunctions, RuntimeModel, RuntimeSession } from '../runtime-types.js';
import type { EngineFunctions, ModelFacts } from './engine-calls.js';

type Engine = ProcessCalls<EngineFunctions>;

/** Who hears the model and runs its functions, by the number of the session. */
export type RunningPrompts = Map<number, Pick<PromptOptions, 'onText' | 'functions'>>;

/** A model that is loaded in the engine's process. */
export function createModelHandle(
  engine: Engine,
  prompts: RunningPrompts,
  { modelId, ...facts }: ModelFacts & { modelId: number },
): RuntimeModel {
  const { call } = engine;
  return {
    ...facts,
    countTokens: (text) => call('countTokens', modelId, text),
    openSession: async (options) =>
      createSessionHandle(engine, prompts, await call('openSession', modelId, options)),
    dispose: () => call('disposeModel', modelId),
  };
}

function createSessionHandle(
  { call, tell }: Engine,
  prompts: RunningPrompts,
  sessionId: number,
): RuntimeSession {
  return {
    async prompt(text, { signal, onText, functions, ...options }) {
      // An aborted signal fires no second event, so the listener below would never hear an abort
      // that came before it was added.
      signal?.throwIfAborted();
      const stop = () => tell('stopPrompt', sessionId);
      signal?.addEventListener('abort', stop);
      // Has to stand before the call, since text and function calls come in while that is still
      // pending. There is one entry for each session, so overlapping prompts in one session would
      // replace and delete each other's callbacks.
      prompts.set(sessionId, { onText, functions });
      try {
        return await call('prompt', sessionId, text, {
          ...options,
          functions: functions && describeFunctions(functions),
        });
      } finally {
        signal?.removeEventListener('abort', stop);
        prompts.delete(sessionId);
      }
    },
    close: () => call('closeSession', sessionId),
  };
}

function describeFunctions(functions: RuntimeFunctions) {
  // Leaves the handlers out: a function cannot be sent to another process, so only its description
  // and parameters go.
  return Object.fromEntries(
    Object.entries(functions).map(([name, { description, params }]) => [name, { description, params }]),
  );
}
