import { cutText, shortenText } from '#shared/texts/cut-text.js';

/** The call that a proposed one repeats, as far as a notice tells of it. */
type RepeatedCall = { toolId?: string | null; result?: unknown };

const REPLAY_EXCERPT_LENGTH = 12_000;
const BLOCK_EXCERPT_LENGTH = 4_000;
const ARGS_ERROR_LENGTH = 300;

/** For the round after the guard asked for an answer. */
export const SYNTHESIS_NOTE =
  'Tool access is paused for this reply: the last two rounds repeated calls without producing new evidence. Answer now from the evidence already gathered in this turn. Cite the specific results (ids, dates) you are relying on, keep to what they support, and state plainly what remains unknown or unverified.';

/** For the last round that a caller allows. */
export const BUDGET_NOTE =
  'Tool access is paused for this reply: the tool-call budget for this turn is used up. Answer now from the evidence already gathered. Cite the specific results you rely on and state plainly what remains unknown.';

export function buildReplayNotice(
  name: string,
  matched: RepeatedCall | null,
  { maxChars }: { maxChars?: number } = {},
): string {
  const length = Number.isFinite(maxChars) ? Number(maxChars) : REPLAY_EXCERPT_LENGTH;
  return [
    `Your ${name} call is identical to one you already made this turn${reference(matched)}. It was not run again; the result is unchanged:`,
    `${shortenText(toText(matched?.result), length)}\n`,
    'Do not repeat this call. Either answer now from the evidence you already have — citing the specific results (ids, dates) you rely on and saying what remains unknown — or change the query, filters, or approach.',
  ].join('\n');
}

export function buildBlockNotice(name: string, matched: RepeatedCall | null): string {
  return [
    `Your ${name} call is identical to one already executed this turn${reference(matched)}. It was NOT run again, to avoid a duplicate side effect. Earlier receipt:`,
    `${shortenText(toText(matched?.result), BLOCK_EXCERPT_LENGTH)}\n`,
    'If you genuinely need a second execution, change the arguments; otherwise continue from the earlier receipt.',
  ].join('\n');
}

export function buildArgsErrorNotice(name: string, argsError: string): string {
  const reason = cutText(argsError, ARGS_ERROR_LENGTH);
  return `Your ${name} call could not be executed: its arguments were not valid JSON (${reason}). Re-issue the call with well-formed JSON arguments, or answer without it.`;
}

function reference(matched: RepeatedCall | null): string {
  return matched?.toolId ? ` (call ${matched.toolId})` : '';
}

function toText(result: unknown): string {
  if (result === undefined || typeof result === 'string') return result ?? '';
  try {
    return JSON.stringify(result) ?? String(result);
  } catch {
    return String(result);
  }
}
