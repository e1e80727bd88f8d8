import { Router } from 'express';
import type { InterviewProposal, InterviewQuestion } from '../../../src/shared/keystones.js';
import { listOf, recordOf, textOf } from '../../../src/shared/unknown-values.js';
import {
  createKeystoneInterview,
  type InterviewServices,
} from '../../utils/knowledge/keystone-miner/keystone-interview.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { tellingSuccess } from './telling-success.js';

export function createInterviewRoutes(services: InterviewServices) {
  const interview = createKeystoneInterview(services);
  const router = Router();

  router.post(
    '/keystone-interview/question',
    tellingSuccess(async (req) => {
      const { previousQA, provider } = recordOf(req.body);
      const question = await interview.askQuestion(listOf(previousQA).map(readPair), textOf(provider));
      return { question } satisfies Omit<InterviewQuestion, 'success'>;
    }),
  );

  router.post(
    '/keystone-interview/propose',
    tellingSuccess(async (req) => {
      const pair = readPair(req.body);
      if (!pair.question || !pair.answer) throw new Refusal(400, 'question and answer required');
      const proposal = await interview.proposeFromAnswer(pair, textOf(recordOf(req.body).provider));
      return { proposal } satisfies Omit<InterviewProposal, 'success'>;
    }),
  );

  return router;
}

function readPair(value: unknown) {
  const { question, answer } = recordOf(value);
  return { question: textOf(question).trim(), answer: textOf(answer).trim() };
}
