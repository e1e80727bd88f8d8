import { isV1CapabilityEnabled } from '../../../config/v1-execution-policy.js';

/** The one rule by which the user's own programs may run: nothing but a plain yes counts. */
export function isScheduledExecutionAllowed(explicitlyEnabled: unknown): boolean {
  return isV1CapabilityEnabled('scheduledCode') && explicitlyEnabled === true;
}
