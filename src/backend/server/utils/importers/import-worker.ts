import { parentPort, workerData } from 'node:worker_threads';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type {
  ConversationTitle,
  ImporterOptions,
  ImporterProgress,
  ImportStore,
  MessageChange,
} from './importer-contract.js';
import { IMPORTERS } from './importers.js';

export type ImportRequest = {
  name: keyof typeof IMPORTERS;
  input: unknown;
  options: Omit<ImporterOptions, 'store' | keyof ImporterProgress>;
  /** Becomes 1 when the user stops the import. */
  cancelFlag: Int32Array<SharedArrayBuffer>;
};

export type MessageFromWorker =
  | { kind: 'progress'; progress: Parameters<NonNullable<ImporterProgress['onProgress']>> }
  | { kind: 'append'; id: number; path: string; records: StoredEntry[] }
  | { kind: 'retitle'; id: number; path: string; titles: ReadonlyMap<string, ConversationTitle> }
  | { kind: 'complete'; id: number; path: string; changes: ReadonlyMap<string, MessageChange> }
  | { kind: 'flush'; id: number }
  | { kind: 'done'; summary: object }
  | { kind: 'failed'; error: unknown };

export type MessageToWorker = { id: number; error?: unknown };

type Waiting = { resolve: () => void; reject: (error: unknown) => void };

const port = parentPort!;
const { name, input, options, cancelFlag } = workerData as ImportRequest;
const waiting = new Map<number, Waiting>();
let lastId = 0;

port.on('message', ({ id, error }: MessageToWorker) => {
  const request = waiting.get(id);
  waiting.delete(id);
  if (error === undefined) request?.resolve();
  else request?.reject(error);
});

const store: ImportStore = {
  append: (path, records) => ask((id) => ({ kind: 'append', id, path, records })),
  retitle: (path, titles) => ask((id) => ({ kind: 'retitle', id, path, titles })),
  complete: (path, changes) => ask((id) => ({ kind: 'complete', id, path, changes })),
  flush: () => ask((id) => ({ kind: 'flush', id })),
};

function ask(createMessage: (id: number) => MessageFromWorker): Promise<void> {
  const id = ++lastId;
  return new Promise((resolve, reject) => {
    waiting.set(id, { resolve, reject });
    port.postMessage(createMessage(id));
  });
}

function tell(message: MessageFromWorker) {
  port.postMessage(message);
}

try {
  const importer = await IMPORTERS[name]();
  const summary = await importer(input as never, {
    ...options,
    store,
    onProgress: (...progress) => tell({ kind: 'progress', progress }),
    shouldCancel: () => Atomics.load(cancelFlag, 0) === 1,
  });
  tell({ kind: 'done', summary });
} catch (error) {
  tell({ kind: 'failed', error });
}
