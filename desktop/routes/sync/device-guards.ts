import type { RequestHandler, Response } from 'express';
import type { SyncAuth } from '../../utils/sync/phone/device-registry.js';
import type { SyncEngine } from '../../utils/sync/phone/sync-engine.js';
import { type AnswerSigner, sendAnswer } from './sync-answers.js';

/** The phone that a guard has let through. */
export function deviceOf({ locals }: Response): SyncAuth {
  return locals.auth as SyncAuth;
}

/** For programs on this computer, which the network cannot overhear. */
export function requireBearer({ authenticate }: SyncEngine): RequestHandler {
  return (req, res, next) => {
    const [, token = ''] = /^Bearer (.*)$/.exec(req.get('Authorization') ?? '') ?? [];
    const auth = authenticate(token.trim());
    if (!auth) return sendAnswer(res, { error: 'Missing, unknown, or revoked device token.' }, 401);
    res.locals.auth = auth;
    next();
  };
}

/** For the network: the phone proves that it has the key, which never travels. */
export function requireSigned({ authenticateSigned }: SyncEngine): RequestHandler {
  return (req, res, next) => {
    const signature = req.get('X-Sync-Sig') ?? '';
    const auth = authenticateSigned({
      deviceId: req.get('X-Sync-Device') ?? '',
      timestamp: req.get('X-Sync-Ts') ?? '',
      signature,
      method: req.method,
      url: req.originalUrl,
      bodyBuf: Buffer.isBuffer(req.body) ? req.body : Buffer.alloc(0),
    });
    if (auth.syncKey) {
      res.locals.signer = { requestSignature: signature, syncKey: auth.syncKey } satisfies AnswerSigner;
    }
    if ('reason' in auth) {
      const error = 'Invalid or expired request signature.';
      return sendAnswer(res, { error, reason: auth.reason }, 401);
    }
    res.locals.auth = auth;
    next();
  };
}
