import { errorMessage } from '../../../../../shared/unknown-values.js';
import { ApiError } from '../../../lib/api.js';

/** As "Check-in failed: 404 No canonical profile saved". */
export function describeFailure(what: string, error: unknown): string {
  return error instanceof ApiError
    ? `${what}: ${error.status} ${error.message}`
    : `${what}: ${errorMessage(error)}`;
}
