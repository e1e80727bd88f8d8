import { errorMessage, isRecord } from '../../../src/shared/records.js';

/** Node's own words for it, which some client libraries pass on. They would tell a user nothing. */
const LOST_CONNECTION = ['fetch failed', 'terminated'];

/** What a provider says of a failed call. */
export function describeProviderFailure(error: unknown): string {
  // One client library adds the request's id, path and type to the text.
  if (error instanceof Error && 'apiMessage' in error && error.apiMessage) {
    return [...('status' in error && error.status ? [error.status] : []), error.apiMessage].join(' ');
  }
  // Another gives the whole answer as the text.
  const text = errorMessage(error);
  if (LOST_CONNECTION.includes(text)) return 'Connection error.';
  if (!text.startsWith('{')) return text;
  try {
    const { error: reported }: { error?: unknown } = JSON.parse(text);
    return isRecord(reported) && typeof reported.message === 'string' ? reported.message : text;
  } catch {
    return text;
  }
}
