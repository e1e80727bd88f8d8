import { errorMessage, isRecord, ownValue } from '../../../../src/shared/unknown-values.js';

/** What the client libraries say of it, or pass on from Node. It would tell a user nothing. */
const LOST_CONNECTION = /^(fetch failed|terminated|Connection error\.|Connection to \S+ failed: .*)$/;

const WAIT = 'Wait a few minutes, or go on with another model.';
const WAYS_ON: Record<string, string> = {
  401: 'Put in a working key under Tools → API Providers.',
  429: WAIT,
  503: WAIT,
  529: WAIT,
};

/** What a provider says of a failed call, and what the user can do. */
export function describeProviderFailure(error: unknown): string {
  const text = readProviderWords(error);
  const status = isRecord(error) ? String(error.status) : '';
  const wayOn = ownValue(WAYS_ON, status);
  return wayOn ? `${text} (${wayOn})` : text;
}

/** What a provider says, for callers with advice of their own. */
export function readProviderWords(error: unknown): string {
  // One client library adds the request's id, path and type to the text.
  if (error instanceof Error && 'apiMessage' in error && error.apiMessage) {
    return [...('status' in error && error.status ? [error.status] : []), error.apiMessage].join(' ');
  }
  // Another gives the whole answer as the text.
  const text = errorMessage(error);
  if (LOST_CONNECTION.test(text)) {
    return 'Connection error. Check your network, or go on with a local model.';
  }
  if (!text.startsWith('{')) return text;
  try {
    const { error: reported }: { error?: unknown } = JSON.parse(text);
    return isRecord(reported) && typeof reported.message === 'string' ? reported.message : text;
  } catch {
    return text;
  }
}
