import { Router } from 'express';
import type { InterviewProposal, InterviewQuestion } from '../../../src/shared/keystones.js';
import { listOf, recordOf, textOf } from '../../../src/shared/unknown-values.js';
import {
  createKeystoneInterview,
  type InterviewServices,
} from '../../utils/knowledge/keystone-miner/keystone-interview.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';

export function createInterviewRoutes(services: InterviewServices) {
  const interview = createKeystoneInterview(services);
  const router = Router();
  router.use('/keystone-interview', onFailure({ success: false }));

  router.post('/keystone-interview/question', async ({ body }, res) => {
    const { previousQA, provider } = recordOf(body);
    const question = await interview.askQuestion(listOf(previousQA).map(readPair), textOf(provider));
    res.json({ success: true, question } satisfies InterviewQuestion);
  });

  router.post('/keystone-interview/propose', async ({ body }, res) => {
    const pair = readPair(body);
    if (!pair.question || !pair.answer) throw new Refusal(400, 'question and answer required');
    const result = await interview.proposeFromAnswer(pair, textOf(recordOf(body).provider));
    res.json({ success: true, ...result } satisfies InterviewProposal);
  });

  return router;
}

function readPair(value: unknown) {
  const { question, answer } = recordOf(value);
  return { question: textOf(question).trim(), answer: textOf(answer).trim() };
}
