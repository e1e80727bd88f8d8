import {
  classifyProviderFailure,
  describeProviderFailure,
  type ProviderFailure,
} from '../chat/provider-failure.js';

type NoTextReason =
  | ProviderFailure
  /** The user has no key for the provider. */
  | 'no-key'
  /** What was meant for a model on this machine came to nothing. */
  | 'local-model'
  /** The model, or its provider's filter, declined. */
  | 'refused'
  /** The output limit was reached before there was anything of use. */
  | 'cut-off'
  | 'empty';

const LASTING_REASONS: readonly NoTextReason[] = [
  'no-key',
  'refused-key',
  'no-credit',
  'no-access',
  'no-such-model',
];
const DECLINING_REASONS: readonly NoTextReason[] = ['refused', 'cut-off', 'empty'];

/** Why no text came of a call. The message is for the user: the provider's own words, and what helps. */
export class NoTextError extends Error {
  constructor(
    readonly reason: NoTextReason,
    message: string,
    options?: ErrorOptions,
  ) {
    super(message, options);
  }
}

/** For a text that the output limit has ended: what has come of it may be kept as a beginning, and never as the whole. */
export function createCutOffError(): NoTextError {
  return new NoTextError(
    'cut-off',
    'The model reached the limit of what it can write at once, and the end of the text is missing. Try a shorter length or another model.',
  );
}

/** Whether a model was there, but did not write this text. */
export function isDeclined(error: unknown): boolean {
  return error instanceof NoTextError && DECLINING_REASONS.includes(error.reason);
}

/** Whether every later call would fail alike, until the user has done something about it. */
export function isLastingFailure(error: unknown): boolean {
  return error instanceof NoTextError && LASTING_REASONS.includes(error.reason);
}

export function toNoTextError(cause: unknown): NoTextError {
  return new NoTextError(classifyProviderFailure(cause), describeProviderFailure(cause), { cause });
}
