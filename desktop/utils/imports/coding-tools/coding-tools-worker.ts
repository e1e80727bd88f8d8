import { answerCalls } from '../../../../src/backend/base/processes/worker-calls.js';
import { createCodingToolsFunctions } from './coding-tools-reader.js';

answerCalls(createCodingToolsFunctions());
