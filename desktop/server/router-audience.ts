import type { NextFunction, Request, RequestHandler, Response, Router } from 'express';
import { STARTER_HEADER } from '#shared/models/usage.js';
import { type Audience, runAs } from '#store/privacy/audience.js';
import { beginWork } from '#store/records/late-writers.js';
import { runStartedBy } from '../utils/models/usage-log/started-by-hand.js';
import { refuseOutside } from '../utils/system/http/for-user-only.js';

/** Who may ask a router: see `route-table.ts`. */
export type RouterAudience = 'user' | 'everybody' | 'outside';

/**
 * Tells each handler of a router for whom it works. Not once for the request: a handler that is called when an upload has
 * been read no longer runs within what was there before.
 */
export function serveTo<Served extends Router>(audience: RouterAudience, router: Served): Served {
  for (const layer of router.stack) {
    if (layer.route) for (const step of layer.route.stack) step.handle = handleFor(audience, step.handle);
    else if (isRouter(layer.handle)) serveTo(audience, layer.handle);
    // A step that many requests pass on their way to other routers, so that it may refuse none.
    else layer.handle = handleFor(audience === 'user' ? 'everybody' : audience, layer.handle);
  }
  return router;
}

function handleFor(audience: RouterAudience, handle: RequestHandler): RequestHandler {
  // Express knows those that answer errors by their four parameters.
  if (handle.length > 3) return handle;
  return (req: Request, res: Response, next: NextFunction) => {
    const serve = () =>
      runAs(pickAudience(audience, req), () => {
        if (audience === 'user') refuseOutside();
        return beginWork(() => handle(req, res, next));
      });
    return req.get(STARTER_HEADER) === 'user' ? runStartedBy('user', serve) : serve();
  };
}

function pickAudience(served: RouterAudience, { kestrelbayAudience: asking = 'user' }: Request): Audience {
  return served === 'outside' && asking === 'user' ? 'outside' : asking;
}

function isRouter(handle: RequestHandler): handle is Router {
  return 'stack' in handle;
}
