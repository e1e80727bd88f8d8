import { explainDiskFailure, NOT_STORED } from '#shared/application/disk-failure.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import { type FailureAnswer, Refusal } from './refusal.js';

/** What callers are told of a failure. `expected` is what the route has said of its own by `onFailure`. */
export function describeFailure(
  error: unknown,
  expected: FailureAnswer = {},
): { status: number; body: JsonRecord } {
  const { status = 500, error: failure = '', withTrace, ...fields } = expected;
  const reason = errorMessage(error) || 'The request failed, and nothing says why';
  if (error instanceof Refusal) {
    return { status: error.status, body: { ...fields, ...error.fields, error: reason } };
  }
  const isDiskFailure = error instanceof Error && explainDiskFailure(error) !== null;
  const body: JsonRecord = { ...fields, error: reason };
  if (withTrace && error instanceof Error && !isDiskFailure) body.details = error.stack;
  if (failure.endsWith(':')) body.error = `${failure} ${reason}`;
  // Only the user can mend the disk, and not every caller reads the details.
  else if (failure && !isDiskFailure) Object.assign(body, { error: failure, details: reason });
  return { status: isDiskFailure ? NOT_STORED : status, body };
}
