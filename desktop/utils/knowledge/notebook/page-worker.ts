/*
 * Runs in a worker and answers the calls that `openPageReader` sends.
 */
import { answerCalls } from '#base/processes/worker-calls.js';
import { pageFunctions } from './page-reader.js';

answerCalls(pageFunctions);
