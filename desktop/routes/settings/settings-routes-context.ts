import type { Clock } from '../../../src/backend/base/clock/clock.js';
import type { RouteContext } from '../../server/route-context.js';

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
