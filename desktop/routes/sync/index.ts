import { type RequestHandler, Router } from 'express';
import type { DebugLog } from '#base/debug-log.js';
import type { RouteContext } from '../../server/route-context.js';
import type { SyncEngine } from '../../utils/sync/phone/sync-engine.js';
import { createAdminRoutes } from './admin-routes.js';
import { createDeviceRoutes } from './device-routes.js';
import { answerFailure } from './sync-answers.js';

export type SyncRoutesOptions = Pick<RouteContext, 'isDev' | 'recordChange'> & {
  debugLog: DebugLog;
  syncEngine: SyncEngine;
};

type DesktopOptions = SyncRoutesOptions & Pick<RouteContext, 'lanController' | 'settingsManager'>;

const LOCAL_ADDRESSES: ReadonlySet<string | undefined> = new Set(['127.0.0.1', '::1', '::ffff:127.0.0.1']);

/** The sync as the desktop's own screen and local tools use it. */
export function createSyncRoutes(options: DesktopOptions) {
  const router = Router();
  router.use('/sync', requireLocalCaller);
  router.use(createDeviceRoutes(options, { isLan: false }), createAdminRoutes(options));
  router.use(answerFailure(options));
  return router;
}

/** All that the local network reaches: nothing here manages devices, and every request but the pairing is signed. */
export function createLanSyncRoutes(options: SyncRoutesOptions) {
  return Router().use(createDeviceRoutes(options, { isLan: true }), answerFailure(options));
}

/** The API may be open to the local network, where no other device may pair phones or unpair them. */
const requireLocalCaller: RequestHandler = (req, res, next) => {
  if (LOCAL_ADDRESSES.has(req.socket.remoteAddress)) return next();
  res.status(403).json({ error: 'This surface is only available to the desktop app itself.' });
};
