import { existsSync } from 'node:fs';
import { parentPort, type ResourceLimits, type TransferListItem, Worker } from 'node:worker_threads';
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

type ThreadOptions = {
  resourceLimits?: ResourceLimits;
  /** Told once the thread can answer no more. */
  onEnd?: () => void;
  /** What of the argument of a function is handed over without copying it. */
  listMoved?: (name: string, argument: unknown) => TransferListItem[];
};

/**
 * The worker's half: answers calls of these functions one after another. What `listMoved` names of a result is handed over
 * without copying it.
 */
export function answerCalls(
  functions: Functions,
  listMoved: (result: unknown) => TransferListItem[] = () => [],
): void {
  let lastCall = Promise.resolve();
  parentPort!.on('message', (call: Call) => {
    lastCall = lastCall.then(async () => {
      const answered = await answer(functions, call);
      parentPort!.postMessage(answered, 'result' in answered ? listMoved(answered.result) : []);
    });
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
  if (existsSync(scriptPath)) return startThread<Callable>(scriptPath);
  const functions = createHere();
  const call = async (name: string, ...args: never[]) => functions[name]!(...args);
  return { call: call as WorkerCalls<Callable>['call'], close() {} };
}

/** Starts a thread that answers calls. While it has none, it does not keep the process alive. */
export function startThread<Callable extends Functions>(
  scriptPath: string,
  { resourceLimits, onEnd, listMoved }: ThreadOptions = {},
): WorkerCalls<Callable> & { countCalls: () => number } {
  const worker = new Worker(scriptPath, { resourceLimits });
  const waiting: Waiting[] = [];
  let failure: unknown;

  worker.on('message', (answer: Answer) => {
    const { resolve, reject } = waiting.shift()!;
    if ('error' in answer) reject(new Error(answer.error));
    else resolve(answer.result);
    if (waiting.length === 0) worker.unref();
  });
  worker.on('error', fail);
  worker.on('exit', () => fail(new Error('The thread ended without an answer')));

  function fail(error: unknown) {
    if (failure !== undefined) return;
    failure = error;
    onEnd?.();
    for (const { reject } of waiting.splice(0)) reject(failure);
  }

  function call(name: string, ...args: never[]): Promise<unknown> {
    return new Promise((resolve, reject) => {
      if (failure !== undefined) return reject(failure);
      worker.ref();
      waiting.push({ resolve, reject });
      worker.postMessage({ name, args } satisfies Call, listMoved?.(name, args[0]));
    });
  }

  return {
    // A function answers what its type says, also across threads.
    call: call as WorkerCalls<Callable>['call'],
    close: () => void worker.terminate(),
    countCalls: () => waiting.length,
  };
}
