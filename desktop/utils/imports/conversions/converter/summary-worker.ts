/*
 * Answers calls from another thread with `summaryFunctions`, such as `summarizeShare`.
 */
import { answerCalls } from '#base/processes/worker-calls.js';
import { summaryFunctions } from './summarize-files.js';

answerCalls(summaryFunctions);
