import { useEffect, useRef, useState } from 'react';
import type { Answered, InterviewEvent, InterviewQuestionAnswer } from '../../../../shared/timeline.js';
import { sendJson } from '../../lib/api.js';
import { showToast } from '../../lib/toast.js';
import type { PartialDate } from '../../lib/ui/partial-date.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { readEventDate } from '../events/event-date-field.js';
import { reloadTimeline } from '../use-timeline.js';

export type TimelineInterview = ReturnType<typeof useTimelineInterview>;

export const LEAST_LENGTH = 3;
const PAUSE_MS = 400;

const LABELS = {
  ask: 'Thinking of a question...',
  distill: 'Distilling your answer...',
  add: 'Adding to timeline...',
};

/** One question after the other, each of which may become an event. It is forgotten with the panel. */
export function useTimelineInterview() {
  const [question, setQuestion] = useState<string | null>(null);
  const [answer, setAnswer] = useState('');
  const [date, setDate] = useState(() => startDate('year'));
  const [proposal, setProposal] = useState<InterviewEvent['proposal'] | null>(null);
  const [history, setHistory] = useState<readonly Answered[]>([]);
  const { attempt, isRunning } = useAttempts<keyof typeof LABELS>();
  const running = (['ask', 'distill', 'add'] as const).find(isRunning);
  const nextQuestion = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(nextQuestion.current), []);

  const eventDate = readEventDate(date);
  const canSubmit = answer.trim().length >= LEAST_LENGTH && eventDate !== null;

  const ask = (previousQA = history) =>
    attempt(
      'Question failed ({status})',
      async () => {
        clearTimeout(nextQuestion.current);
        const path = '/api/timeline-interview/question';
        const next = await sendJson<InterviewQuestionAnswer>('POST', path, { previousQA });
        setAnswer('');
        setQuestion(next.question);
      },
      'ask',
    );

  const distill = () =>
    attempt(
      { otherwise: 'Distillation failed' },
      async () => {
        const body = { question, answer: answer.trim(), eventDate, eventPrecision: date.precision };
        const found = await sendJson<InterviewEvent>('POST', '/api/timeline-interview/propose', body);
        setProposal(found.proposal);
      },
      'distill',
    );

  const add = async (content: string) => {
    if (!proposal) return;
    const { eventDate, eventPrecision, originalAnswer } = proposal;
    const answered = [...history, { question: proposal.question, answer: originalAnswer }];
    const isAdded = await attempt(
      { otherwise: 'Add failed' },
      async () => {
        await sendJson('POST', '/api/timeline/events', { content, eventDate, eventPrecision });
        setHistory(answered);
        setProposal(null);
        setQuestion(null);
        setAnswer('');
        setDate(startDate(date.precision));
        void reloadTimeline();
        showToast('Event added — asking another question...', 2500, 'success');
      },
      'add',
    );
    // Each question costs a call to the model.
    if (isAdded) nextQuestion.current = setTimeout(() => ask(answered), PAUSE_MS);
  };

  return {
    question,
    answer,
    setAnswer,
    date,
    setDate,
    proposal,
    history,
    busyLabel: running ? LABELS[running] : null,
    canSubmit,
    ask: () => ask(),
    distill,
    add,
    /** Leaves no trace, so that the question may come again. */
    skip() {
      setQuestion(null);
      setAnswer('');
    },
    revise: () => setProposal(null),
  };
}

function startDate(precision: PartialDate['precision']): PartialDate {
  return { precision, year: String(new Date().getFullYear()), month: '', day: '' };
}
