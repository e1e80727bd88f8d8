/*
 * Narrows the route context to what the routes for local models may use, and turns a missing
 * engine into a 503, so that callers go on with an engine that is surely there.
 */
import type { RouteContext } from '../../server/route-context.js';
import type { LocalInference } from '../../utils/models/local-models/local-inference-types.js';
import { Refusal } from '../../utils/system/http/refusal.js';

export type LocalModelRoutesContext = Pick<
  RouteContext,
  | 'debugLog'
  | 'errands'
  | 'settingsManager'
  | 'getBuiltInTools'
  | 'getUsageLog'
  | 'localInference'
  | 'visionSidecar'
>;

/** Missing only where its module could not be loaded. */
export function requireEngine({
  localInference,
}: Pick<LocalModelRoutesContext, 'localInference'>): LocalInference {
  if (!localInference) throw new Refusal(503, 'Local inference is not available');
  return localInference;
}
