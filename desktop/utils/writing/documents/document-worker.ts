import { answerCalls } from '../../../../src/backend/base/processes/worker-calls.js';
import { createDocumentFunctions } from './document-functions.js';

answerCalls(createDocumentFunctions());
