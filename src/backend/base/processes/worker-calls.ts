import { existsSync } from 'node:fs';
import { parentPort, Worker } from 'node:worker_threads';
import { errorMessage } from '#shared/values/unknown-values.js';

type Functions = Record<string, (...args: never[]) => unknown>;
type Call = { name: string; args: never[] };
type Answer = { result: unknown } | { error: string };
type Waiting = { resolve: (result: unknown) => void; reject: (error: unknown) => void };

type WorkerCalls<Callable extends Functions> = {
  call<Name extends keyof Callable & string>(
    name: Name,
    ...args: Parameters<Callable[Name]>
  ): Promise<Awaited<ReturnType<Callable[Name]>>>;
  /** Ends the thread, and what it is doing. */
  close(): void;
};

/** The worker's half: answers calls of these functions one after another. */
export function answerCalls(functions: Functions): void {
  let lastCall = Promise.resolve();
  parentPort!.on('message', (call: Call) => {
    lastCall = lastCall.then(async () => parentPort!.postMessage(await answer(functions, call)));
  });
}

async function answer(functions: Functions, { name, args }: Call): Promise<Answer> {
  try {
    return { result: await functions[name]!(...args) };
  } catch (error) {
    return { error: errorMessage(error) };
  }
}

/**
 * Calls functions in a thread of their own, where they can keep something open between the calls. Where the build has
 * left no script for it, as in tests, this thread does the work.
 */
export function openWorkerCalls<Callable extends Functions>(
  scriptPath: string,
  createHere: () => Callable,
): WorkerCalls<Callable> {
  const { call, close } = existsSync(scriptPath) ? startWorker(scriptPath) : callHere(createHere());
  // A function answers what its type says, also across threads.
  return { call: call as WorkerCalls<Callable>['call'], close };
}

function callHere(functions: Functions) {
  return {
    call: async (name: string, ...args: never[]): Promise<unknown> => functions[name]!(...args),
    close() {},
  };
}

function startWorker(scriptPath: string) {
  const worker = new Worker(scriptPath);
  const waiting: Waiting[] = [];
  let failure: unknown;

  worker.on('message', (answer: Answer) => {
    const { resolve, reject } = waiting.shift()!;
    if ('error' in answer) reject(new Error(answer.error));
    else resolve(answer.result);
  });
  worker.on('error', fail);
  worker.on('exit', () => fail(new Error('The thread ended without an answer')));

  function fail(error: unknown) {
    failure ??= error;
    for (const { reject } of waiting.splice(0)) reject(failure);
  }

  return {
    call(name: string, ...args: never[]): Promise<unknown> {
      return new Promise((resolve, reject) => {
        if (failure !== undefined) return reject(failure);
        waiting.push({ resolve, reject });
        worker.postMessage({ name, args } satisfies Call);
      });
    },
    close: () => void worker.terminate(),
  };
}
