import { answerCalls } from '../../../../src/backend/base/processes/worker-calls.js';
import { pageFunctions } from './page-reader.js';

answerCalls(pageFunctions);
