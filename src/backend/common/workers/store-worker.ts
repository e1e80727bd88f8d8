/*
 * Answers calls to the store's jobs inside a worker thread.
 */
import { answerCalls } from '#base/processes/worker-calls.js';
import { listBuffers, storeJobs } from './store-jobs.js';

answerCalls(storeJobs, listBuffers);
