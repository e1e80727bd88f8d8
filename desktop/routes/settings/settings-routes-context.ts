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
  | 'clock'
>;
