import { isRecord } from '#shared/values/unknown-values.js';

/** A tool that may never run is refused with a code in place of an error. */
export function hasFailed(result: unknown): boolean {
  return isRecord(result) && Boolean(result.error || result.code === 'V1_EXECUTION_DISABLED');
}
