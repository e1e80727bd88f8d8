import { NOT_STORED } from '../../../shared/disk-failure.js';
import { errorMessage, textOf } from '../../../shared/unknown-values.js';
import { ApiError } from './api.js';

/** The server's own words, else `failure`, in which `{status}` stands for the status of the answer. */
export function explainFailure(error: unknown, failure: string): string {
  if (!(error instanceof ApiError)) return errorMessage(error) || failure;
  const { message, error: told } = error.answer;
  return textOf(message) || textOf(told) || nameFailure(error, failure);
}

/** The same without the server's words, for lists whose users would not know what it speaks of. */
export function nameFailure(error: unknown, failure: string): string {
  // A page that the server does not know any more has to be opened again, whatever it has asked for; and a full disk
  // is for the user to mend.
  const isNamed = error instanceof ApiError && error.status !== 401 && error.status !== NOT_STORED;
  return isNamed ? failure.replace('{status}', String(error.status)) : errorMessage(error) || failure;
}
