import { answerCalls } from '#base/processes/worker-calls.js';
import { surveyFunctions } from './surveys.js';

answerCalls(surveyFunctions);
