import { errorMessage } from '../../../shared/unknown-values.js';
import { ApiError } from '../lib/api.js';

/** What the server gave as its reason, or `fallback` where it gave none. A lost connection speaks for itself. */
export function reasonOf(error: unknown, fallback: string): string {
  if (!(error instanceof ApiError)) return errorMessage(error) || fallback;
  return String(error.answer.error || fallback);
}

/** What has failed, by which status, and why: "scan start failed (409): scan already running". */
export function describeRefusal(error: unknown, whatFailed: (status: number) => string): string {
  if (!(error instanceof ApiError)) return errorMessage(error);
  const reason = reasonOf(error, '');
  return whatFailed(error.status) + (reason && `: ${reason}`);
}
