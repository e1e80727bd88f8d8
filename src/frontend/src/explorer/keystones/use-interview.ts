import { useState } from 'react';
import type { InterviewProposal, InterviewQuestion } from '../../../../shared/keystones.js';
import { sendJson } from '../../lib/api.js';
import { reloadAnswers } from '../../lib/use-answer.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { KEYSTONES_PATH } from './use-keystone-actions.js';

/** A model asks the user about what it does not know yet. */
export function useInterview() {
  const [question, setQuestion] = useState<string | null>(null);
  const [answer, setAnswer] = useState('');
  const [proposal, setProposal] = useState<InterviewProposal['proposal'] | null>(null);
  /** Sent with each new question, so that none comes twice. */
  const [answered, setAnswered] = useState<{ question: string; answer: string }[]>([]);
  const [status, setStatus] = useState('');
  const { attempt, isRunning } = useAttempts((failure) => failure && setStatus(failure));

  /** `work` gives what to say in the end, or null where nothing came of it. */
  const run = (label: string, otherwise: string, work: () => Promise<string | null>) =>
    attempt({ otherwise }, async () => {
      setStatus(label);
      setStatus((await work()) ?? otherwise);
    });

  return {
    question,
    answer,
    proposal,
    isBusy: isRunning(),
    status,
    setAnswer,
    ask: () => {
      setQuestion(null);
      setAnswer('');
      setProposal(null);
      return run('Thinking of a question...', 'Failed to generate question', async () => {
        const body = { previousQA: answered };
        const next = await sendJson<InterviewQuestion | null>(
          'POST',
          '/api/keystone-interview/question',
          body,
        );
        if (!next?.question) return null;
        setQuestion(next.question);
        return '';
      });
    },
    submit: async () => {
      const pair = { question: question ?? '', answer: answer.trim() };
      if (!pair.answer) return;
      await run('Processing your answer...', 'Failed to generate proposal', async () => {
        const result = await sendJson<InterviewProposal | null>(
          'POST',
          '/api/keystone-interview/propose',
          pair,
        );
        if (!result?.proposal) return null;
        setProposal(result.proposal);
        setAnswered((pairs) => [...pairs, pair]);
        await reloadAnswers(KEYSTONES_PATH);
        return 'Keystone proposed! Check the Pending column above.';
      });
    },
  };
}
