/*
 * Decides whether work that runs unwatched may use the model chosen for it. One function works out
 * from the settings which model would do the work and whether that needs the user's agreement. The
 * gate asks it anew at each call, so a changed setting counts from the next call on, without a
 * restart.
 */
import type { DebugLog } from '#base/debug-log.js';
import type { CloudConsent } from '#shared/jobs/nightly.js';
import type { Settings, SettingsValues } from '../../../settings/settings.js';
import { resolveModelProvider } from '../../models/model-id/model-id.js';
import { effectiveFor, withUsableKey } from '../../models/model-policy/resolve-model.js';
import type { NotificationStore } from '../notifications/notification-store.js';

type GateServices = {
  settingsManager: Pick<Settings, 'getSettings'>;
  notificationStore: Pick<NotificationStore, 'addNotification'>;
  debugLog: DebugLog;
};

export function readCloudConsent(settings: SettingsValues): CloudConsent {
  const processingModel = withUsableKey(effectiveFor('memoGeneration', settings), settings);
  const localProcessing = resolveModelProvider(processingModel) === 'local';
  // Only a stored `true` is an agreement; a missing value counts as none.
  const enabled = settings.backgroundCloudConsent === true;
  // A local model needs no agreement: without consent, it gives `required: false`, and any other
  // provider gives `required: true`.
  return { enabled, processingModel, localProcessing, required: !localProcessing && !enabled };
}

/** Nothing that nobody watches may cost money before the user has agreed. Says so once, then only holds it back. */
export function createCloudGate({ settingsManager, notificationStore, debugLog }: GateServices) {
  // Lives as long as the gate and is not reset by an agreement, so a later withdrawal is only
  // logged.
  let isTold = false;

  return function cloudBackgroundAllowed(): boolean {
    const { required, processingModel } = readCloudConsent(settingsManager.getSettings());
    if (!required) return true;
    debugLog('[nightly] consolidation held back: no consent to a paid model');
    if (!isTold) {
      isTold = true;
      notificationStore.addNotification({
        type: 'cloud-consent-needed',
        title: 'Background processing is waiting on you',
        message: `Memory consolidation would use ${processingModel}, a paid cloud model. Open Background Tasks to allow it — or pick a free local model instead.`,
        targetView: 'tasks',
      });
    }
    return false;
  };
}
