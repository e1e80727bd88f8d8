import type { RouteContext } from '../../server/route-context.js';

export type ProfileRoutesContext = Pick<RouteContext, 'debugLog' | 'getProfileDir'> & {
  desktopApp: Pick<RouteContext['desktopApp'], 'userDataDir'>;
};
