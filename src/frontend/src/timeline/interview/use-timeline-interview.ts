import { useEffect, useRef, useState } from 'react';
import type { Answered, InterviewEvent, InterviewQuestionAnswer } from '../../../../shared/timeline.js';
import { sendJson } from '../../lib/api.js';
import { showToast } from '../../lib/toast.js';
import type { PartialDate } from '../../lib/ui/partial-date.js';
import { readEventDate } from '../events/event-date-field.js';
import { describeRefusal, reasonOf } from '../refusals.js';
import { reloadTimeline } from '../use-timeline.js';

export type TimelineInterview = ReturnType<typeof useTimelineInterview>;

export const LEAST_LENGTH = 3;
const LONGEST_REASON = 160;
const PAUSE_MS = 400;

/** One question after the other, each of which may become an event. It is forgotten with the panel. */
export function useTimelineInterview() {
  const [question, setQuestion] = useState<string | null>(null);
  const [answer, setAnswer] = useState('');
  const [date, setDate] = useState(() => startDate('year'));
  const [proposal, setProposal] = useState<InterviewEvent['proposal'] | null>(null);
  const [history, setHistory] = useState<readonly Answered[]>([]);
  const [busyLabel, setBusyLabel] = useState<string | null>(null);
  const nextQuestion = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
      clearTimeout(nextQuestion.current);
    };
  }, []);

  const eventDate = readEventDate(date);
  const canSubmit = answer.trim().length >= LEAST_LENGTH && eventDate !== null;

  const work = async (label: string, task: () => Promise<void>, explain: (error: unknown) => string) => {
    setBusyLabel(label);
    try {
      await task();
    } catch (error) {
      showToast(explain(error), 5000, 'error');
    } finally {
      setBusyLabel(null);
    }
  };

  const ask = (previousQA = history) =>
    work(
      'Thinking of a question...',
      async () => {
        clearTimeout(nextQuestion.current);
        const path = '/api/timeline-interview/question';
        const next = await sendJson<InterviewQuestionAnswer>('POST', path, { previousQA });
        setAnswer('');
        setQuestion(next.question);
      },
      (error) => describeRefusal(error, (status) => `Question failed (${status})`),
    );

  const distill = () =>
    work(
      'Distilling your answer...',
      async () => {
        const body = { question, answer: answer.trim(), eventDate, eventPrecision: date.precision };
        const found = await sendJson<InterviewEvent>('POST', '/api/timeline-interview/propose', body);
        setProposal(found.proposal);
      },
      (error) => reasonOf(error, 'Distillation failed').slice(0, LONGEST_REASON),
    );

  const add = (content: string) =>
    work(
      'Adding to timeline...',
      async () => {
        if (!proposal) return;
        const { eventDate, eventPrecision, originalAnswer } = proposal;
        await sendJson('POST', '/api/timeline/events', { content, eventDate, eventPrecision });
        const answered = [...history, { question: proposal.question, answer: originalAnswer }];
        setHistory(answered);
        setProposal(null);
        setQuestion(null);
        setAnswer('');
        setDate(startDate(date.precision));
        void reloadTimeline();
        showToast('Event added — asking another question...', 2500, 'success');
        // Each question costs a call to the model.
        if (isShown.current) nextQuestion.current = setTimeout(() => ask(answered), PAUSE_MS);
      },
      (error) => reasonOf(error, 'Add failed').slice(0, LONGEST_REASON),
    );

  return {
    question,
    answer,
    setAnswer,
    date,
    setDate,
    proposal,
    history,
    busyLabel,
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
