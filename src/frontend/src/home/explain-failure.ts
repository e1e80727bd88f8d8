import { errorMessage } from '../../../shared/records.js';
import { ApiError } from '../lib/api.js';

/** The server's own words, else what was asked for with the status of the answer. */
export function explainFailure(error: unknown, request: string): string {
  if (!(error instanceof ApiError) || typeof error.answer.error === 'string') return errorMessage(error);
  return `${request} ${error.status}`;
}
