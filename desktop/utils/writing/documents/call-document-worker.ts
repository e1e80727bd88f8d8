import { getScriptPath } from '#base/processes/script-path.js';
import { openWorkerCalls } from '#base/processes/worker-calls.js';
import { createDocumentFunctions, type DocumentFunctions } from './document-functions.js';

type Call = ReturnType<typeof openWorkerCalls<DocumentFunctions>>['call'];

const TIME_LIMIT_MS = 60_000;

/** Reads or writes one document in a thread of its own, which is ended when it takes too long or too much memory. */
export async function callDocumentWorker<Result>(work: (call: Call) => Promise<Result>): Promise<Result> {
  const scriptPath = getScriptPath('document-worker.js', import.meta.dirname);
  const worker = openWorkerCalls(scriptPath, createDocumentFunctions);
  let timer: NodeJS.Timeout | undefined;
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('The document takes more than a minute')), TIME_LIMIT_MS);
  });
  try {
    return await Promise.race([work(worker.call), timeout]);
  } finally {
    clearTimeout(timer);
    worker.close();
  }
}
