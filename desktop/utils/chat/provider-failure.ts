import { errorMessage, isRecord } from '../../../src/shared/records.js';

/** What a provider says of a failed call. One of the client libraries gives its whole answer as the error's text. */
export function describeProviderFailure(error: unknown): string {
  const text = errorMessage(error);
  if (!text.startsWith('{')) return text;
  try {
    const { error: reported }: { error?: unknown } = JSON.parse(text);
    return isRecord(reported) && typeof reported.message === 'string' ? reported.message : text;
  } catch {
    return text;
  }
}
