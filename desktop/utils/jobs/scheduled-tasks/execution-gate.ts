import { isV1CapabilityEnabled } from '../../../config/v1-execution-policy.js';
import type { Settings } from '../../../settings/settings.js';

/** The one rule by which the user's own programs may run: nothing but a plain yes counts. */
export function isScheduledExecutionAllowed(explicitlyEnabled: unknown): boolean {
  return isV1CapabilityEnabled('scheduledCode') && explicitlyEnabled === true;
}

/** What the user has said to it. */
export function isExecutionEnabled(settingsManager: Pick<Settings, 'getSettings'>): boolean {
  return settingsManager.getSettings().scheduledTasksExecutionEnabled === true;
}
