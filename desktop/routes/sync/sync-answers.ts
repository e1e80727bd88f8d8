import type { ErrorRequestHandler, Response } from 'express';
import { isRecord, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { signSyncAnswer } from '../../utils/sync/phone/sync-envelope.js';
import { SyncError } from '../../utils/sync/phone/sync-error.js';
import { traceFailure } from '../../utils/system/dev-log/trace-failure.js';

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

/**
 * In place of the pipeline's: the phone wants answers signed, and what is wrong on this side stays vague, since it may
 * name paths of the profile.
 */
export function answerFailure({
  debugLog,
  isDev,
}: Pick<RouteContext, 'debugLog' | 'isDev'>): ErrorRequestHandler {
  return (error, req, res, _next) => {
    debugLog(`[sync] ${req.method} ${req.path} failed`);
    const status = isRecord(error) && typeof error.status === 'number' ? error.status : 500;
    if (status === 500) traceFailure(error, req, isDev);
    if (res.headersSent) return void req.socket.destroy();
    const message = status >= 500 ? 'Internal sync error.' : textOf(error.message) || 'Bad request';
    sendAnswer(res, { error: message, ...(error instanceof SyncError && error.details) }, status);
  };
}
