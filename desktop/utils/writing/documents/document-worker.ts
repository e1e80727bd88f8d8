/*
 * Answers calls inside the worker thread with the document functions.
 */
import { answerCalls } from '#base/processes/worker-calls.js';
import { createDocumentFunctions } from './document-functions.js';

answerCalls(createDocumentFunctions());
