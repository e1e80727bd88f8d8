import type { ConsentQuestion } from '#shared/jobs/consent.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { findProgressTeller } from '../../models/tool-loop/tool-progress.js';
import { allowFromNowOn, isInConversation } from './named-places.js';
import type { UserConsent } from './user-consent.js';

/**
 * Whether the user has to say yes before a tool runs. What deletes something, runs by itself later, or goes into every later
 * conversation needs it, and asks a question that names the thing in full; null for a call that does none of this. What only
 * reads, adds, or edits something with earlier versions says `false`.
 */
export type NeedsYes<Call> =
  false | ((args: JsonRecord, call: Call) => ConsentQuestion | null | Promise<ConsentQuestion | null>);

const REFUSALS = {
  declined:
    'Not done: the user was asked in the window and said no. Accept it, and do not try again unless they ask you to.',
  unanswered:
    'Not done: the user was asked in the window and has not answered. Tell them what you wanted to do.',
  'nobody-there':
    'Not done: only the user can allow this, and no window of Kestrelbay is open in which they could be asked.',
};

/** Whether a tool has not run because the user did not allow it. */
export function isRefusal(result: string): boolean {
  return Object.values(REFUSALS).some((refusal) => result.includes(refusal));
}

/** It stands beside the buttons, which must stay in the window. */
const MAX_LASTING_LENGTH = 100;

export type FindRefusal = ReturnType<typeof createYesAsker>;

/**
 * For one turn. What the user has once declined in it, they are not asked again. With `signal`, a question ends with the
 * turn.
 */
export function createYesAsker({ ask }: Pick<UserConsent, 'ask'>, signal?: AbortSignal) {
  const refusals = new Map<string, string>();

  /** Answers what to tell the model when the tool must not run. */
  return async function findRefusal<Call>(
    { needsYes }: { needsYes: NeedsYes<Call> },
    args: JsonRecord,
    call: Call,
  ): Promise<string | undefined> {
    const question = needsYes && (await needsYes(args, call));
    if (!question) return undefined;
    const key = JSON.stringify(question);
    const known = refusals.get(key);
    if (known) return known;
    const { lastingFor = [], ...onlyOnce } = question;
    const canLast = isInConversation() && lastingFor.join().length < MAX_LASTING_LENGTH;
    const tellProgress = findProgressTeller();
    tellProgress('Waits for your yes or no…');
    const outcome = await ask(canLast ? question : onlyOnce, { signal });
    tellProgress('Running…');
    if (outcome === 'granted-for-conversation') allowFromNowOn(lastingFor);
    if (outcome === 'granted' || outcome === 'granted-for-conversation') return undefined;
    refusals.set(key, REFUSALS[outcome]);
    return REFUSALS[outcome];
  };
}
