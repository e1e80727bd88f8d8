import { useState } from 'react';
import type { InterviewProposal, InterviewQuestion } from '../../../../shared/keystones.js';
import { sendJson } from '../../lib/api.js';
import { confirmDiscard } from '../../lib/forms/confirm-discard.js';
import { useForm } from '../../lib/forms/use-form.js';
import { reloadAnswers } from '../../lib/use-answer.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { KEYSTONES_PATH } from './use-keystone-actions.js';

type InterviewState = {
  question: string;
  answer: string;
  /** What has become of the answer. */
  proposal: InterviewProposal['proposal'] | null;
  /** Sent with each new question, so that none comes twice. */
  answered: { question: string; answer: string }[];
};

const START: InterviewState = { question: '', answer: '', proposal: null, answered: [] };

/** A model asks the user about what it does not know yet. */
export function useInterview() {
  const { values, change } = useForm<InterviewState>({ name: 'keystone-interview', stored: START });
  const { question, answer, proposal, answered } = values;
  const [status, setStatus] = useState('');
  const { attempt, isRunning } = useAttempts((failure) => failure && setStatus(failure));

  /** `work` gives what to say in the end, or null where nothing came of it. */
  const run = (label: string, otherwise: string, work: () => Promise<string | null>) =>
    attempt({ otherwise }, async () => {
      setStatus(label);
      setStatus((await work()) ?? otherwise);
    });

  function askNext(): void {
    change({ question: '', answer: '', proposal: null });
    void run('Thinking of a question...', 'Failed to generate question', async () => {
      const body = { previousQA: answered };
      const next = await sendJson<InterviewQuestion | null>('POST', '/api/keystone-interview/question', body);
      if (!next?.question) return null;
      change({ question: next.question });
      return '';
    });
  }

  return {
    question,
    answer,
    proposal,
    isBusy: isRunning(),
    status,
    setAnswer: (text: string) => change({ answer: text }),
    ask: () =>
      confirmDiscard(answer.trim() !== '' && !proposal, askNext, 'Your answer has not become a keystone.'),
    submit: async () => {
      const pair = { question, answer: answer.trim() };
      if (!pair.answer) return;
      await run('Processing your answer...', 'Failed to generate proposal', async () => {
        const result = await sendJson<InterviewProposal | null>(
          'POST',
          '/api/keystone-interview/propose',
          pair,
        );
        if (!result?.proposal) return null;
        change({ proposal: result.proposal, answered: [...answered, pair] });
        await reloadAnswers(KEYSTONES_PATH);
        return result.isKnown
          ? 'This is known already: a keystone says the same.'
          : 'Keystone proposed! Check the Pending column above.';
      });
    },
  };
}
