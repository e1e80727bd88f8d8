import type { ConsentQuestion } from '#shared/jobs/consent.js';
import type { UserConsent } from './user-consent.js';

/** A user who says yes to everything, until `outcome` is changed. Keeps what they were asked. */
export function createTestConsent() {
  const consent = {
    asked: [] as ConsentQuestion[],
    outcome: 'granted' as Awaited<ReturnType<UserConsent['ask']>>,
    async ask(question: ConsentQuestion) {
      consent.asked.push(question);
      return consent.outcome;
    },
    answer: () => true,
  };
  return consent;
}
