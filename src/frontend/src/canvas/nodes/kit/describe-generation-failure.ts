import { errorMessage } from '../../../../../shared/unknown-values.js';
import { ApiError } from '../../../lib/api.js';
import { textIn } from '../../graph/node-fields.js';

/** Why a model has made nothing, in the words of the server where it has any. */
export function describeGenerationFailure(error: unknown, fallback: string): string {
  if (!(error instanceof ApiError)) return errorMessage(error) || fallback;
  const { answer, status } = error;
  return textIn(answer.error) || textIn(answer.message) || `Generation failed (${status})`;
}
