import { existsSync } from 'node:fs';
import { Worker } from 'node:worker_threads';
import { connectCalls, createThreadChannel } from '#base/processes/process-calls.js';
import { getScriptPath } from '#base/processes/script-path.js';
import { explainDiskFailure } from '#shared/application/disk-failure.js';
import { isLeftVersion, LEFT_TAG } from '#shared/imports/left-version.js';
import { errorMessage, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isImported } from '#store/imports/imported.js';
import { MemoryManager } from '#store/memory-manager.js';
import { openStoreCore } from '#store/store-core.js';
import { retitleLine } from './conversation-titles.js';
import type { ImportFunctions, ImportServices } from './import-worker.js';
import type { ImporterOptions, ImportStore, MessageChange } from './importer-contract.js';
import { IMPORTERS, type Importers } from './importers.js';

type RunOptions = Omit<ImporterOptions, 'store'>;

const CANCEL_POLL_MS = 100;
/** The system allows only so many open files. */
const APPENDS_BEFORE_FLUSH = 50;

/** With this limit an import is no slower, and does not fill another 30 MB with what it has long handed over. */
const resourceLimits = { maxYoungGenerationSizeMb: 16 };

/**
 * Runs an importer in a worker, so that requests are answered meanwhile. Importers go on past what fails, but a full disk
 * takes nothing more: then the import ends with what it has brought.
 */
export function runImporter<Name extends keyof Importers>(
  name: Name,
  input: Parameters<Importers[Name]>[0],
  options: RunOptions,
): ReturnType<Importers[Name]> {
  const { store, hasFailed, explainEnd } = watchDisk(openImportStore(options.baseMemoryPath));
  const watched = {
    ...options,
    store,
    shouldCancel: () => hasFailed() || (options.shouldCancel?.() ?? false),
  };
  const scriptPath = getScriptPath('import-worker.js', import.meta.dirname);
  const work = existsSync(scriptPath) ? runInWorker(scriptPath, name, input, watched) : runHere();
  // The importer of that name answers what its type says, also across threads.
  return work.then(explainEnd) as ReturnType<Importers[Name]>;

  async function runHere(): Promise<object> {
    const importer = await IMPORTERS[name]();
    return importer(input as never, watched);
  }
}

function watchDisk(store: ImportStore) {
  let failure: Error | undefined;

  function watch<Change extends unknown[]>(write: (...change: Change) => Promise<void>) {
    return async (...change: Change): Promise<void> => {
      try {
        await write(...change);
      } catch (error) {
        if (error instanceof Error && explainDiskFailure(error)) failure ??= error;
        // Its other fields would not reach the worker.
        throw new Error(errorMessage(error), { cause: error });
      }
    };
  }

  /** One reason in place of one for each conversation that came too late. */
  function explainEnd(summary: object): object {
    if (!failure) return summary;
    const { imported, errors } = recordOf(summary);
    if (!imported) throw failure;
    const reason = errorMessage(failure);
    const others = listOf(errors).filter((error) => !textOf(error).includes(reason));
    const end = `${reason} What was read until then stays; the same file goes on from there.`;
    return { ...summary, errors: [...others, end] };
  }

  const watched = {
    ...store,
    append: watch(store.append),
    retitle: watch(store.retitle),
    complete: watch(store.complete),
  };
  return { store: watched, hasFailed: () => failure !== undefined, explainEnd };
}

/** The store's own files, written by the thread that owns them. */
export function openImportStore(baseMemoryPath: string): ImportStore {
  const core = openStoreCore(baseMemoryPath);
  /** Stored messages that have got another text. */
  const rewritten = new Set<string>();
  let appends = 0;
  return {
    async append(path, records) {
      if (!records.every(isImported)) throw new Error('An imported record must name its source');
      await core.append(path, records, { isFlushed: false });
      appends += 1;
      if (appends % APPENDS_BEFORE_FLUSH === 0) await core.flush();
    },
    async retitle(path, titles) {
      await core.rewrite(path, (line) => retitleLine(line, titles));
    },
    async complete(path, changes) {
      await core.rewrite(path, (line) => completeLine(line, changes.get(textOf(line.id))));
      for (const [id, { content }] of changes) if (content !== undefined) rewritten.add(id);
    },
    async flush() {
      await core.flush();
      if (rewritten.size === 0) return;
      // Their vectors would go on leading searches to the old texts. All at once, since they share large files.
      const memoryManager = new MemoryManager({ baseMemoryPath, skipMigrations: true });
      // All messages are there; at worst, some are found by less than they say.
      await memoryManager.removeEmbeddings([...rewritten]).catch(() => {});
      rewritten.clear();
    },
  };
}

function completeLine(line: JsonRecord, change: MessageChange | undefined): JsonRecord {
  if (!change) return line;
  const { imageRefs, content, isLeft = isLeftVersion(line) } = change;
  const tags = listOf(line.tags).filter((tag) => tag !== LEFT_TAG);
  return {
    ...line,
    tags: isLeft ? [...tags, LEFT_TAG] : tags,
    ...(content !== undefined && { content }),
    ...(imageRefs && { data: { ...recordOf(line.data), imageRefs } }),
  };
}

async function runInWorker(
  scriptPath: string,
  name: keyof Importers,
  input: unknown,
  { onProgress, shouldCancel, store, ...options }: ImporterOptions,
): Promise<object> {
  const cancelFlag = new Int32Array(new SharedArrayBuffer(4));
  const cancelPoll = setInterval(() => {
    if (shouldCancel?.()) Atomics.store(cancelFlag, 0, 1);
  }, CANCEL_POLL_MS);
  const worker = new Worker(scriptPath, { resourceLimits });
  const services: ImportServices = { ...store, onProgress: (...progress) => onProgress?.(...progress) };
  const { call } = connectCalls<ImportFunctions>(createThreadChannel(worker), services, 'The import');
  /** Tells why the thread has ended, such as for want of memory. */
  const failure = new Promise<never>((_, reject) => worker.once('error', reject));
  try {
    return await Promise.race([call('runImport', name, input, options, cancelFlag), failure]);
  } finally {
    clearInterval(cancelPoll);
    void worker.terminate();
  }
}
