/*
 * Runs the interview: ask for a question, distill the answer into a proposal, add it as an event,
 * and after a short pause ask again. All that the user sees lies in one form state, and its
 * `question` and `proposal` decide the step. Two errands talk to the model and write their results
 * into that state, while adding goes through an attempt. The history goes along with each request
 * for a question.
 */
import { useEffect, useRef, useState } from 'react';
import { confirmDiscard } from '#lib/forms/confirm-discard.js';
import { useForm } from '#lib/forms/use-form.js';
import { sendJson } from '#lib/server/api.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import type { PartialDate } from '#lib/ui/partial-date.js';
import { showToast } from '#lib/window/toast.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { Answered, InterviewEvent, InterviewQuestionAnswer } from '#shared/profile/timeline.js';
import { readEventDate } from '../events/event-date-field.js';
import { reloadTimeline } from '../use-timeline.js';

export type TimelineInterview = ReturnType<typeof useTimelineInterview>;

/**
 * Least number of characters, without outer white space, for an answer and for the distilled text
 * alike.
 */
export const LEAST_LENGTH = 3;
/**
 * Wait between an added event and the next question.
 */
const PAUSE_MS = 400;

const LABELS = {
  ask: 'Thinking of a question...',
  distill: 'Distilling your answer...',
  add: 'Adding to timeline...',
};

/**
 * `proposal` set means review, else `question` set means answer, else start. The answer and its
 * date stay in place during the review, so that `revise` can go back to them.
 */
type InterviewState = {
  question: string | null;
  answer: string;
  date: PartialDate;
  proposal: InterviewEvent['proposal'] | null;
  /** What the model has made of the answer, and the user of that. */
  distilled: string;
  /**
   * Only questions whose event was added get in here, not the skipped ones.
   */
  history: readonly Answered[];
};

/** One question after the other, each of which may become an event. It is forgotten once the user closes the panel. */
export function useTimelineInterview() {
  // Held in state so that every render passes the same starting object to the form, not a new one
  // each time.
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
  const { attempt, isRunning } = useAttempts();
  const asking = useErrand<InterviewQuestionAnswer>('timeline-interview/question', {
    path: '/api/timeline-interview/question',
    failure: 'Question failed ({status})',
    // The old answer is emptied in the same change that brings the new question, so it never
    // stands under the wrong one.
    onDone: (next) => change({ answer: '', question: next.question }),
  });
  const distilling = useErrand<InterviewEvent>('timeline-interview/proposal', {
    path: '/api/timeline-interview/propose',
    failure: { otherwise: 'Distillation failed', elsewhere: 'Your answer was not added to the timeline' },
    // `distilled` starts as a copy of the proposal's content, and the user's edits go to that
    // copy.
    onDone: ({ proposal }) => change({ proposal, distilled: proposal.content }),
  });
  // One value for the three kinds of work, taken in this order. `add` is the only work given to
  // `attempt` here, so a running attempt means adding.
  const running = asking.isRunning ? 'ask' : distilling.isRunning ? 'distill' : isRunning() ? 'add' : null;
  // A ref, since the timer must outlive renders without causing one.
  const nextQuestion = useRef<ReturnType<typeof setTimeout>>(undefined);
  // If the panel goes away during the pause, the timer must not ask a question that nobody will
  // see.
  useEffect(() => () => clearTimeout(nextQuestion.current), []);

  const eventDate = readEventDate(date);
  // Needs both parts: three characters of answer and a date that can be read.
  const canSubmit = answer.trim().length >= LEAST_LENGTH && eventDate !== null;

  // The history can be passed in because `add` calls this from a closure that still holds the list
  // without the newest answer.
  const ask = (previousQA = history) => {
    // A question asked by hand during the pause takes the place of the planned one; otherwise two
    // would be asked.
    clearTimeout(nextQuestion.current);
    return asking.start({ previousQA });
  };

  const distill = () =>
    distilling.start({ question, answer: answer.trim(), eventDate, eventPrecision: date.precision });

  const add = async (content: string) => {
    if (!proposal) return;
    const { eventDate, eventPrecision, originalAnswer } = proposal;
    // Question and answer come from the proposal, so the history holds what was distilled.
    const answered = [...history, { question: proposal.question, answer: originalAnswer }];
    // The state is cleared only after the request has gone through. If it throws, the lines below
    // it do not run, and the proposal with the user's edits stays. The new date keeps the
    // precision last used but starts again from a suggested year.
    const isAdded = await attempt({ otherwise: 'Add failed' }, async () => {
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
    });
    // Each question costs a call to the model.
    if (isAdded) nextQuestion.current = setTimeout(() => ask(answered), PAUSE_MS);
  };

  const discardAnswer = (goOn: () => void) =>
    void confirmDiscard(answer.trim() !== '', goOn, 'Your answer has not become an event.');

  /** Nobody waits for what a model makes of it any more. */
  const giveUp = (onClose: () => void) => () => {
    // Only errands that are running are stopped, and then the panel closes without waiting for the
    // stop.
    for (const errand of [asking, distilling]) if (errand.isRunning) void errand.stop();
    onClose();
  };

  return {
    question,
    answer,
    setAnswer(text: string) {
      // A year that the user has chosen themselves stays.
      const isChosen = date.year !== suggestYear(answer);
      // The old year is compared with what the old answer suggested. If they are equal, it was
      // only a suggestion and follows the text: typing "in 1998" turns the present year into 1998.
      // If the user had set 1997, it differs and stays.
      change({ answer: text, ...(!isChosen && { date: { ...date, year: suggestYear(text) } }) });
    },
    date,
    setDate: (typed: PartialDate) => change({ date: typed }),
    proposal,
    distilled,
    setDistilled: (text: string) => change({ distilled: text }),
    history,
    asking,
    distilling,
    busyLabel: running ? LABELS[running] : null,
    canSubmit,
    // Wrapped so that a click handler's event is not taken for the history.
    ask: () => ask(),
    distill,
    add,
    /** Leaves no trace, so that the question may come again. */
    skip: () => discardAnswer(() => change({ question: null, answer: '' })),
    // Only the proposal goes, so the answer form comes back with question, answer and date as they
    // were.
    revise: () => change({ proposal: null }),
    close: (onClose: () => void) =>
      leave(giveUp(onClose), {
        isAsked: answer.trim() !== '',
        message: 'Your answer has not become an event.',
      }),
  };
}

/**
 * Month and day start empty; the year is a suggestion that `setAnswer` may still replace.
 */
function startDate(precision: PartialDate['precision']): PartialDate {
  return { precision, year: suggestYear(''), month: '', day: '' };
}

/** The first year that the answer names, else the present one. */
function suggestYear(answer: string): string {
  const thisYear = new Date().getFullYear();
  // Finds 1900 to 2099 standing alone. Digits, points, commas, colons or hyphens before it rule it
  // out, as do digits, a colon or a decimal part after it: "in 1998." gives 1998, "2000.50" and
  // "555-2010" give nothing, and "1998-2001" gives only 1998.
  const named = answer.match(/(?<![\d.,:-])(?:19|20)\d\d(?![\d:]|[.,]\d)/g) ?? [];
  // Years still to come are passed over: "planned for 2099, begun in 2015" gives 2015 as long as
  // 2099 lies ahead.
  return named.find((year) => Number(year) <= thisYear) ?? String(thisYear);
}
