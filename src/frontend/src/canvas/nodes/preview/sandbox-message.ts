import { isRecord } from '../../../../../shared/records.js';

export const SANDBOX_RESULT_TYPE = 'kestrelbay:sandbox-result';
export const SANDBOX_RESULT_VERSION = 1;
/** Of the whole message as JSON in UTF-8. */
const SANDBOX_RESULT_MAX_BYTES = 64 * 1024;
const SANDBOX_RESULT_KEYS = ['nodeId', 'nonce', 'result', 'type', 'version'];

/** The one thing that a document in a preview can tell the page around it. */
type SandboxResultMessage = {
  type: typeof SANDBOX_RESULT_TYPE;
  version: typeof SANDBOX_RESULT_VERSION;
  nodeId: string;
  nonce: string;
  result: unknown;
};

export function isSandboxResultMessage(data: unknown): data is SandboxResultMessage {
  return (
    isRecord(data) &&
    Object.keys(data).sort().join() === SANDBOX_RESULT_KEYS.join() &&
    data.type === SANDBOX_RESULT_TYPE &&
    data.version === SANDBOX_RESULT_VERSION &&
    typeof data.nodeId === 'string' &&
    typeof data.nonce === 'string'
  );
}

export function fitsSandboxResultSize(data: unknown): boolean {
  try {
    const text = JSON.stringify(data);
    return text !== undefined && new TextEncoder().encode(text).length <= SANDBOX_RESULT_MAX_BYTES;
  } catch {
    // Messages can hold circles and large integers, which have no JSON text.
    return false;
  }
}
