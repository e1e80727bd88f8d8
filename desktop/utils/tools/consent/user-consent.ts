import { randomUUID } from 'node:crypto';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { ConsentAnswer, ConsentQuestion, OpenConsentQuestion } from '#shared/jobs/consent.js';
import { fitText } from '#shared/texts/cut-text.js';
import type { WindowTopics } from '../../system/window-topics/window-topics.js';

/** Only the first two are a yes. */
type Outcome = 'granted' | 'granted-for-conversation' | 'declined' | 'unanswered' | 'nobody-there';

export type UserConsent = ReturnType<typeof createUserConsent>;

/** A model waits with its whole answer until then. */
const PATIENCE_MS = 3 * 60_000;
/** A window that loads anew is back sooner. */
const RETURN_MS = 10_000;

/** Titles hold names that models may have given: beyond this the buttons would leave the window. */
const MAX_TITLE_LENGTH = 200;

type AskOptions = {
  patienceMs?: number;
  /** Aborted once nobody waits for the answer: a yes would come to nothing, or to something that nobody expects any more. */
  signal?: AbortSignal;
};

/** Asks the user for a yes, in every open window. The first answer counts. */
export function createUserConsent({
  windowTopics,
  clock = systemClock,
}: {
  windowTopics: Pick<WindowTopics, 'serve' | 'tell'>;
  clock?: Clock;
}) {
  const open = new Map<string, { question: OpenConsentQuestion; settle(outcome: Outcome): void }>();
  let windowCount = 0;

  /** Without a window there is nobody who could say yes. */
  function ask(
    question: ConsentQuestion,
    { patienceMs = PATIENCE_MS, signal }: AskOptions = {},
  ): Promise<Outcome> {
    if (windowCount === 0) return Promise.resolve('nobody-there');
    if (signal?.aborted) return Promise.resolve('unanswered');
    return new Promise((resolve) => {
      const id = randomUUID();
      const giveUp = () => settle('unanswered');
      const stopTimer = clock.after(patienceMs, giveUp);
      signal?.addEventListener('abort', giveUp);
      const settle = (outcome: Outcome) => {
        stopTimer();
        signal?.removeEventListener('abort', giveUp);
        open.delete(id);
        tellWindows();
        resolve(outcome);
      };
      open.set(id, { question: { ...withShortTitle(question), id }, settle });
      tellWindows();
    });
  }

  /** False when nobody waits for it any more. */
  function answer(id: string, { isGranted, isLasting }: ConsentAnswer): boolean {
    const asked = open.get(id);
    const yes = isLasting ? 'granted-for-conversation' : 'granted';
    asked?.settle(isGranted ? yes : 'declined');
    return asked !== undefined;
  }

  function settleUnseen(): void {
    if (windowCount > 0) return;
    for (const { settle } of [...open.values()]) settle('nobody-there');
  }

  const listOpen = () => Array.from(open.values(), ({ question }) => question);
  const tellWindows = () => windowTopics.tell('consent-questions', listOpen());

  windowTopics.serve('consent-questions', (tell) => {
    windowCount += 1;
    tell(listOpen());
    return () => {
      windowCount -= 1;
      if (windowCount === 0) clock.after(RETURN_MS, settleUnseen);
    };
  });

  return { ask, answer };
}

function withShortTitle(question: ConsentQuestion): ConsentQuestion {
  const { title, message } = question;
  if (title.length <= MAX_TITLE_LENGTH) return question;
  return { ...question, title: fitText(title, MAX_TITLE_LENGTH), message: `${title}\n\n${message}` };
}
