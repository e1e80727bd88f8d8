/*
 * Asks the user questions about themselves and turns an answer into a keystone proposal. Nothing
 * of the conversation is kept here: the client sends the earlier questions and answers along each
 * time. Each request runs as an errand and builds its own interview.
 */
import { Router } from 'express';
import type { InterviewProposal, InterviewQuestion } from '#shared/memory/keystones.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import {
  createKeystoneInterview,
  type InterviewServices,
} from '../../utils/knowledge/keystone-miner/keystone-interview.js';
import { withStop } from '../../utils/models/model-policy/with-stop.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';

export function createInterviewRoutes(services: InterviewServices & Pick<RouteContext, 'errands'>) {
  const { errands } = services;
  // Built per request, because the services are tied to the signal of that one errand.
  const interviewUntil = (signal: AbortSignal) => createKeystoneInterview(withStop(services, signal));
  const router = Router();
  // Stands before the routes, so that their failures are answered with `success: false` beside the
  // error.
  router.use('/keystone-interview', onFailure({ success: false }));

  router.post(
    '/keystone-interview/question',
    errands.route('keystone-interview/question', async ({ body }, { signal }) => {
      const { previousQA, provider } = recordOf(body);
      const interview = interviewUntil(signal);
      const question = await interview.askQuestion(listOf(previousQA).map(readPair), textOf(provider));
      return { success: true, question } satisfies InterviewQuestion;
    }),
  );

  router.post(
    '/keystone-interview/propose',
    errands.route('keystone-interview/proposal', async ({ body }, { signal }) => {
      const pair = readPair(body);
      // The pair is already trimmed, so blanks count as missing, and this is refused before a
      // model is asked.
      if (!pair.question || !pair.answer) throw new Refusal(400, 'question and answer required');
      const interview = interviewUntil(signal);
      const result = await interview.proposeFromAnswer(pair, textOf(recordOf(body).provider));
      return { success: true, ...result } satisfies InterviewProposal;
    }),
  );

  return router;
}

/**
 * Brings unknown input to two trimmed strings; a missing part becomes an empty one.
 */
function readPair(value: unknown) {
  const { question, answer } = recordOf(value);
  return { question: textOf(question).trim(), answer: textOf(answer).trim() };
}
