import { errorMessage } from '../../../shared/unknown-values.js';
import { ApiError } from '../lib/api.js';

/** The server's own words when it has refused, else what broke off. */
export function describeFailure(action: string, error: unknown): string {
  return error instanceof ApiError ? error.message : `Error ${action}: ${errorMessage(error)}`;
}
