import { errorMessage } from '../../../shared/records.js';
import { ApiError } from '../lib/api.js';
import type { ShowToast } from '../lib/toast.js';

const SHOWN_MS = 3500;

export type Notify = ReturnType<typeof createNotify>;

export function createNotify(showToast: ShowToast) {
  return (type: 'success' | 'error', message: string) => showToast(message, SHOWN_MS, type);
}

/** The server's own words when it has refused, else what broke off. */
export function describeFailure(action: string, error: unknown): string {
  return error instanceof ApiError ? error.message : `Error ${action}: ${errorMessage(error)}`;
}
