import type { RouteContext } from '../../server/route-context.js';
import type { Clock } from '../../utils/clock/clock.js';

export type SettingsRoutesContext = Pick<
  RouteContext,
  | 'settingsManager'
  | 'getPort'
  | 'KESTRELBAY_ROOT'
  | 'diagnosticsLogsDir'
  | 'activeProfileId'
  | 'reportDiagnosticsError'
  | 'refreshDevLogsFlag'
> & { clock?: Clock };
