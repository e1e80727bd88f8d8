/*
 * Runs an interview about the user's life, in which a model asks the next question or puts an
 * answer into words as an event. Both routes are errands, and the signal of each run is tied to
 * the model services, so that stopping the errand reaches the model call. The earlier questions
 * and answers come with each request.
 */
import { Router } from 'express';
import type { Answered, InterviewEvent, InterviewQuestionAnswer } from '#shared/profile/timeline.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import type { TimelineModelServices } from '../../utils/knowledge/timeline/ask-timeline-model.js';
import type { Timeline } from '../../utils/knowledge/timeline/timeline.js';
import { createTimelineInterview } from '../../utils/knowledge/timeline/timeline-interview.js';
import { withStop } from '../../utils/models/model-policy/with-stop.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { requireEventDate } from './event-requests.js';

/** Stores nothing: the interface keeps the interview, and saves what the user likes as an event. */
export function createInterviewRoutes(
  services: TimelineModelServices & Pick<RouteContext, 'errands'>,
  timeline: Timeline,
) {
  const { errands } = services;
  // Made anew for each request, because the signal belongs to a single run and must not stop
  // another one.
  const interviewUntil = (signal: AbortSignal) =>
    createTimelineInterview(withStop(services, signal), timeline);
  const router = Router();

  router.post(
    '/timeline-interview/question',
    errands.route('timeline-interview/question', async ({ body }, { signal }) => {
      // A request without earlier pairs is valid and asks for the opening question.
      const previous = listOf(recordOf(body).previousQA).map(readPair);
      const question = await interviewUntil(signal).askQuestion(previous);
      return { question } satisfies InterviewQuestionAnswer;
    }),
  );

  router.post(
    '/timeline-interview/propose',
    errands.route('timeline-interview/proposal', async ({ body }, { signal }) => {
      const { question, answer } = readPair(body);
      // An answer of nothing but spaces counts as missing.
      if (!question || !answer.trim()) throw new Refusal(400, 'question and answer required');
      // Comes before the model is asked, so that a wrong date is refused without waiting for a
      // model call.
      const date = requireEventDate(recordOf(body));
      const content = await interviewUntil(signal).describeEvent({ question, answer }, date);
      // Only the content is the model's. The date is the one from the request, and the answer is
      // kept in the user's own words, trimmed.
      const proposal = { content, ...date, originalAnswer: answer.trim(), question };
      return { proposal } satisfies InterviewEvent;
    }),
  );

  return router;
}

function readPair(value: unknown): Answered {
  const { question, answer } = recordOf(value);
  return { question: textOf(question), answer: textOf(answer) };
}
