import type { Request, RequestHandler } from 'express';
import { describeProviderFailure } from '../../utils/models/chat/provider-failure.js';
import { Refusal } from '../../utils/system/http/refusal.js';

/** These routes tell in the answer itself whether they succeeded, beside what the handler answers. */
export function tellingSuccess(handle: (req: Request) => object | Promise<object>): RequestHandler {
  return async (req, res) => {
    try {
      res.json({ success: true, ...(await handle(req)) });
    } catch (error) {
      const status = error instanceof Refusal ? error.status : 500;
      res.status(status).json({ success: false, error: describeProviderFailure(error) });
    }
  };
}
