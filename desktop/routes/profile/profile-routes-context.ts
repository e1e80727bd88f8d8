import type { RouteContext } from '../../server/route-context.js';

export type ProfileRoutesContext = Pick<
  RouteContext,
  'debugLog' | 'getProfileDir' | 'memoryManager' | 'keystoneIndexUtils' | 'getKeystoneBaseDir'
> & {
  desktopApp: Pick<RouteContext['desktopApp'], 'userDataDir'>;
};
