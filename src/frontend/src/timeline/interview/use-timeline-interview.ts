import { useEffect, useRef, useState } from 'react';
import type { Answered, InterviewEvent, InterviewQuestionAnswer } from '../../../../shared/timeline.js';
import { sendJson } from '../../lib/api.js';
import { confirmDiscard } from '../../lib/forms/confirm-discard.js';
import { useForm } from '../../lib/forms/use-form.js';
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

type InterviewState = {
  question: string | null;
  answer: string;
  date: PartialDate;
  proposal: InterviewEvent['proposal'] | null;
  /** What the model has made of the answer, and the user of that. */
  distilled: string;
  history: readonly Answered[];
};

/** One question after the other, each of which may become an event. It is forgotten once the user closes the panel. */
export function useTimelineInterview() {
  const [start] = useState<InterviewState>(() => ({
    question: null,
    answer: '',
    date: startDate('year'),
    proposal: null,
    distilled: '',
    history: [],
  }));
  const { values, change, leave } = useForm({ name: 'timeline-interview', stored: start });
  const { question, answer, date, proposal, distilled, history } = values;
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
        change({ answer: '', question: next.question });
      },
      'ask',
    );

  const distill = () =>
    attempt(
      { otherwise: 'Distillation failed' },
      async () => {
        const body = { question, answer: answer.trim(), eventDate, eventPrecision: date.precision };
        const found = await sendJson<InterviewEvent>('POST', '/api/timeline-interview/propose', body);
        change({ proposal: found.proposal, distilled: found.proposal.content });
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
        change({
          history: answered,
          proposal: null,
          question: null,
          answer: '',
          date: startDate(date.precision),
        });
        void reloadTimeline();
        showToast('Event added — asking another question...', 2500, 'success');
      },
      'add',
    );
    // Each question costs a call to the model.
    if (isAdded) nextQuestion.current = setTimeout(() => ask(answered), PAUSE_MS);
  };

  const discardAnswer = (goOn: () => void) =>
    void confirmDiscard(answer.trim() !== '', goOn, 'Your answer has not become an event.');

  return {
    question,
    answer,
    setAnswer: (text: string) => change({ answer: text }),
    date,
    setDate: (typed: PartialDate) => change({ date: typed }),
    proposal,
    distilled,
    setDistilled: (text: string) => change({ distilled: text }),
    history,
    busyLabel: running ? LABELS[running] : null,
    canSubmit,
    ask: () => ask(),
    distill,
    add,
    /** Leaves no trace, so that the question may come again. */
    skip: () => discardAnswer(() => change({ question: null, answer: '' })),
    revise: () => change({ proposal: null }),
    close: (onClose: () => void) =>
      leave(onClose, {
        isAsked: answer.trim() !== '',
        message: 'Your answer has not become an event.',
      }),
  };
}

function startDate(precision: PartialDate['precision']): PartialDate {
  return { precision, year: String(new Date().getFullYear()), month: '', day: '' };
}
