import { Router } from 'express';
import type { Answered, InterviewEvent, InterviewQuestionAnswer } from '../../../src/shared/timeline.js';
import { listOf, recordOf, textOf } from '../../../src/shared/unknown-values.js';
import type { TimelineModelServices } from '../../utils/knowledge/timeline/ask-timeline-model.js';
import type { Timeline } from '../../utils/knowledge/timeline/timeline.js';
import { createTimelineInterview } from '../../utils/knowledge/timeline/timeline-interview.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { requireEventDate } from './event-requests.js';

/** Stores nothing: the interface keeps the interview, and saves what the user likes as an event. */
export function createInterviewRoutes(services: TimelineModelServices, timeline: Timeline) {
  const interview = createTimelineInterview(services, timeline);
  const router = Router();

  router.post('/timeline-interview/question', async (req, res) => {
    const previous = listOf(recordOf(req.body).previousQA).map(readPair);
    res.json({ question: await interview.askQuestion(previous) } satisfies InterviewQuestionAnswer);
  });

  router.post('/timeline-interview/propose', async (req, res) => {
    const { question, answer } = readPair(req.body);
    if (!question || !answer.trim()) throw new Refusal(400, 'question and answer required');
    const date = requireEventDate(recordOf(req.body));
    const content = await interview.describeEvent({ question, answer }, date);
    const proposal = { content, ...date, originalAnswer: answer.trim(), question };
    res.json({ proposal } satisfies InterviewEvent);
  });

  return router;
}

function readPair(value: unknown): Answered {
  const { question, answer } = recordOf(value);
  return { question: textOf(question), answer: textOf(answer) };
}
