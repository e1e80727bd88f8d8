/*
 * Takes the user's answer to a waiting question and passes it to userConsent, and hands pasted
 * text to notePasted. Both routes check the types in the body before passing anything on, so a
 * malformed body ends in a 400 and changes nothing.
 */
import { Router } from 'express';
import type { ConsentAnswer, PastedText } from '#shared/jobs/consent.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import { Refusal } from '../utils/system/http/refusal.js';
import { notePasted } from '../utils/tools/consent/named-places.js';

/** Where the window hands in what the user has said to a question, and by what they have named no place themselves. */
export function createConsentRoutes({ userConsent }: Pick<RouteContext, 'userConsent'>) {
  return Router()
    .post('/consent/:id', ({ params, body }, res) => {
      // An answer that leaves out isLasting counts as given for this once.
      const { isGranted, isLasting = false }: Partial<ConsentAnswer> = recordOf(body);
      if (typeof isGranted !== 'boolean') throw new Refusal(400, 'isGranted must be true or false');
      if (typeof isLasting !== 'boolean') throw new Refusal(400, 'isLasting must be true or false');
      // A false from answer means that no question waits under this id, which the window learns as
      // a 404.
      if (!userConsent.answer(params.id, { isGranted, isLasting }))
        throw new Refusal(404, 'Nobody waits for this answer any more');
      res.json({ success: true });
    })
    .post('/pasted-texts', ({ body }, res) => {
      const { text }: Partial<PastedText> = recordOf(body);
      if (typeof text !== 'string' || !text) throw new Refusal(400, 'text is required');
      notePasted(text);
      res.json({ success: true });
    });
}
