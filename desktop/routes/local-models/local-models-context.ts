import type { RouteContext } from '../../server/route-context.js';

export type LocalModelRoutesContext = Pick<
  RouteContext,
  'debugLog' | 'settingsManager' | 'getBuiltInTools' | 'getUsageLog' | 'localInference' | 'visionSidecar'
>;
