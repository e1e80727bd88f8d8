import { Router } from 'express';
import type { ConsentAnswer } from '#shared/jobs/consent.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import { Refusal } from '../utils/system/http/refusal.js';

/** Where the window hands in what the user has said to a question. */
export function createConsentRoutes({ userConsent }: Pick<RouteContext, 'userConsent'>) {
  return Router().post('/consent/:id', ({ params, body }, res) => {
    const { isGranted }: Partial<ConsentAnswer> = recordOf(body);
    if (typeof isGranted !== 'boolean') throw new Refusal(400, 'isGranted must be true or false');
    if (!userConsent.answer(params.id, isGranted))
      throw new Refusal(404, 'Nobody waits for this answer any more');
    res.json({ success: true });
  });
}
