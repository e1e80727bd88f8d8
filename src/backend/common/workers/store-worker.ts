import { answerCalls } from '#base/processes/worker-calls.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { storeJobs } from './store-jobs.js';

answerCalls(storeJobs, listBuffers);

/** The numbers of a result, of which there may be many. */
function listBuffers(value: unknown): ArrayBuffer[] {
  if (ArrayBuffer.isView(value)) return [value.buffer as ArrayBuffer];
  return isRecord(value) ? Object.values(value).flatMap(listBuffers) : [];
}
