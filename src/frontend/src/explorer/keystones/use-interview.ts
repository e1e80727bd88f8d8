/*
 * Runs an interview in which a model asks a question and a second request turns the user's answer
 * into a proposed keystone. The texts live in a form named `keystone-interview`, the two requests
 * are errands, and both report through one status line. Each answer that led to a proposal joins
 * `answered`, which goes along with the next request for a question.
 */
import { useState } from 'react';
import { confirmDiscard } from '#lib/forms/confirm-discard.js';
import { useForm } from '#lib/forms/use-form.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { InterviewProposal, InterviewQuestion } from '#shared/memory/keystones.js';
import { KEYSTONES_PATH } from './use-keystone-actions.js';

type InterviewState = {
  question: string;
  answer: string;
  /** The answer that was last sent: the user may type on while a model works on it. */
  sent: string;
  /** What has become of the answer. */
  proposal: InterviewProposal['proposal'] | null;
  /** Sent with each new question, so that none comes twice. */
  answered: { question: string; answer: string }[];
};

const NO_QUESTION = 'Failed to generate question';
const NO_PROPOSAL = 'Failed to generate proposal';

const START: InterviewState = { question: '', answer: '', sent: '', proposal: null, answered: [] };

/** A model asks the user about what it does not know yet. */
export function useInterview() {
  const { values, change } = useForm<InterviewState>({ name: 'keystone-interview', stored: START });
  const { question, answer, proposal, answered } = values;
  const [status, setStatus] = useState('');
  // A null failure clears the status.
  const tell = (failure: string | null) => setStatus(failure ?? '');

  const asking = useErrand<InterviewQuestion | null>('keystone-interview/question', {
    path: '/api/keystone-interview/question',
    failure: { otherwise: NO_QUESTION, elsewhere: 'No question for a keystone was written' },
    tell,
    onDone(next) {
      // A reply can arrive without a question. The fields then stay as `askNext` left them, and
      // only the status tells of it.
      setStatus(next?.question ? '' : NO_QUESTION);
      if (next?.question) change({ question: next.question, answer: '', proposal: null });
    },
  });

  const proposing = useErrand<InterviewProposal | null>('keystone-interview/proposal', {
    path: '/api/keystone-interview/propose',
    failure: { otherwise: NO_PROPOSAL, elsewhere: 'No keystone was proposed' },
    tell,
    changes: [KEYSTONES_PATH],
    onDone(result) {
      if (!result?.proposal) return setStatus(NO_PROPOSAL);
      change(({ question, answer, sent, answered }) => ({
        answer: answer.trim() === sent ? '' : answer,
        proposal: result.proposal,
        answered: [...answered, { question, answer: sent }],
      }));
      setStatus(
        result.isWaiting
          ? 'This is known already: a keystone that says the same waits for your approval above.'
          : result.isKnown
            ? 'This is known already: a keystone that you have approved says the same.'
            : 'Keystone proposed! Check the Pending column above. It counts once you approve it.',
      );
    },
  });

  function askNext(): void {
    // `answered` is left alone here, since it must outlast the single question.
    change({ question: '', answer: '', proposal: null });
    void asking.start({ previousQA: answered });
  }

  function submit(): void {
    const sent = answer.trim();
    // An answer of spaces alone starts nothing.
    if (!sent) return;
    // Stored trimmed, because `onDone` compares the trimmed field with it.
    change({ sent });
    void proposing.start({ question, answer: sent });
  }

  return {
    question,
    answer,
    proposal,
    asking,
    proposing,
    status: asking.isRunning
      ? 'Thinking of a question...'
      : proposing.isRunning
        ? 'Processing your answer...'
        : status,
    setAnswer: (text: string) => change({ answer: text }),
    // Asking anew empties the answer, so the user is asked first if there is more in it than
    // spaces.
    ask: () => confirmDiscard(answer.trim() !== '', askNext, 'Your answer has not become a keystone.'),
    submit,
  };
}
