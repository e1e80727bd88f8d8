import { isRecord } from '#shared/values/unknown-values.js';

/** Begins the argument that tells the child its configuration, as base64url text. */
export const ACQUISITION_CONFIG_ARGUMENT = '--config-base64url=';
/** Begins the one line of the child's output that counts. */
export const ACQUISITION_RESULT_PREFIX = 'KESTRELBAY_EMBEDDING_RESULT:';

/** Begins a line of the child's output that tells the percentage of the download. */
export const ACQUISITION_PROGRESS_PREFIX = 'KESTRELBAY_EMBEDDING_PROGRESS:';

/** The last percentage that a piece of the output tells. A line that is cut in two is passed over: the next one comes. */
export function findAcquisitionProgress(output: string): number | undefined {
  const lines = output.split('\n').slice(0, -1);
  const last = lines.findLast((line) => line.startsWith(ACQUISITION_PROGRESS_PREFIX));
  return last === undefined ? undefined : Number(last.slice(ACQUISITION_PROGRESS_PREFIX.length));
}

/** Returns when the output reports success, else throws what it reports. */
export function parseAcquisitionResult(output: string) {
  const results = output.split(/\r?\n/).filter((line) => line.startsWith(ACQUISITION_RESULT_PREFIX));
  if (results.length !== 1) {
    throw new Error('Embedding acquisition process returned an invalid bounded result');
  }
  const result = parseJson(results[0]!.slice(ACQUISITION_RESULT_PREFIX.length));
  if (isRecord(result) && result.ok === true) return;
  const message = isRecord(result) && typeof result.error === 'string' ? result.error : '';
  throw new Error(message || 'Embedding acquisition process failed');
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Error('Embedding acquisition process returned invalid JSON');
  }
}
