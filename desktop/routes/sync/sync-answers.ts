import type { ErrorRequestHandler, Response } from 'express';
import type { DebugLog } from '../../../src/backend/base/debug-log.js';
import { isRecord, textOf } from '../../../src/shared/unknown-values.js';
import { signSyncAnswer } from '../../utils/sync/phone/sync-envelope.js';
import { SyncError } from '../../utils/sync/phone/sync-error.js';

/** Of a signed request: its answer is signed as well. */
export type AnswerSigner = { requestSignature: string; syncKey: Buffer };

/** Bytes go out as they are, everything else as JSON. */
export function sendAnswer(res: Response, body: object, status = 200): void {
  const isBinary = Buffer.isBuffer(body);
  const bytes = isBinary ? body : Buffer.from(JSON.stringify(body));
  // Set by the guard of signed requests.
  const signer = res.locals.signer as AnswerSigner | undefined;
  if (signer) {
    const { requestSignature, syncKey } = signer;
    res.set('X-Sync-Answer', signSyncAnswer({ requestSignature, status, body: bytes }, syncKey));
  }
  res
    .status(status)
    .set('Content-Type', isBinary ? 'application/octet-stream' : 'application/json; charset=utf-8')
    .set('Content-Length', String(bytes.length))
    // `send` would read many megabytes once more, for a tag that nobody asks for.
    .end(bytes);
}

/** Faults of this side stay vague: their messages may hold paths of the profile. */
export function answerFailure(debugLog: DebugLog): ErrorRequestHandler {
  return (error, req, res, next) => {
    debugLog(`[sync] ${req.method} ${req.path} failed`);
    if (res.headersSent) return next(error);
    const status = isRecord(error) && typeof error.status === 'number' ? error.status : 500;
    const message = status >= 500 ? 'Internal sync error.' : textOf(error.message) || 'Bad request';
    sendAnswer(res, { error: message, ...(error instanceof SyncError && error.details) }, status);
  };
}
