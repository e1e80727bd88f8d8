/*
 * Runs in the reader's worker thread and answers its calls with the coding-tools functions.
 */
import { answerCalls } from '#base/processes/worker-calls.js';
import { createCodingToolsFunctions } from './coding-tools-reader.js';

answerCalls(createCodingToolsFunctions());
