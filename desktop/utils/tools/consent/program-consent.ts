import type { JsonRecord } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import { createYesAsker, type NeedsYes } from './ask-first.js';
import type { UserConsent } from './user-consent.js';

/** Most programs give up on a tool after a minute. They must not hear that it has failed, and then it happens. */
const PATIENCE_MS = 50_000;

/** Answers what to tell another program when what it asks for must not happen. The user's own windows need no yes. */
export async function findRefusalForProgram<Call>(
  { ask }: Pick<UserConsent, 'ask'>,
  needsYes: NeedsYes<Call>,
  args: JsonRecord,
  call: Call,
): Promise<string | undefined> {
  if (!isOutside()) return undefined;
  const findRefusal = createYesAsker({ ask: (question) => ask(question, { patienceMs: PATIENCE_MS }) });
  return findRefusal({ needsYes }, args, call);
}
