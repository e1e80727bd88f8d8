/*
 * Runs an importer in a worker thread while the store it writes to stays with the main thread. A
 * `runImport` call loads the importer by name, and its changes go back over the same channel as
 * calls that it can await. `functions` may use `store` and `tell` ahead of their declarations,
 * since it reads them only once a call has come in.
 */
import { parentPort } from 'node:worker_threads';
import { connectCalls, createThreadChannel } from '#base/processes/process-calls.js';
import type { ImporterOptions, ImporterProgress, ImportStore } from './importer-contract.js';
import { IMPORTERS } from './importers.js';

/** What the main thread does for an importer. */
export type ImportServices = ImportStore & Required<Pick<ImporterProgress, 'onProgress'>>;

export type ImportFunctions = {
  /** `cancelFlag` becomes 1 when the user stops the import. */
  runImport(
    name: keyof typeof IMPORTERS,
    input: unknown,
    options: Omit<ImporterOptions, 'store' | keyof ImporterProgress>,
    cancelFlag: Int32Array<SharedArrayBuffer>,
  ): Promise<object>;
};

const functions: ImportFunctions = {
  async runImport(name, input, options, cancelFlag) {
    const importer = await IMPORTERS[name]();
    return importer(input as never, {
      ...options,
      store,
      onProgress: (...progress) => tell('onProgress', ...progress),
      // The flag lies in shared memory, so a stop is seen even while the importer keeps this
      // thread too busy to take messages.
      shouldCancel: () => Atomics.load(cancelFlag, 0) === 1,
    });
  },
};

const { call, tell } = connectCalls<ImportServices>(
  createThreadChannel(parentPort!),
  functions,
  'The application',
);

const store: ImportStore = {
  append: (...change) => call('append', ...change),
  retitle: (...change) => call('retitle', ...change),
  complete: (...change) => call('complete', ...change),
  flush: () => call('flush'),
};
