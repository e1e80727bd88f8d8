import type { Settings } from '../../../settings/settings.js';
import type { TellSuccession } from '../../models/providers/succession.js';
import type { NotificationStore } from './notification-store.js';

type Services = {
  settingsManager: Pick<Settings, 'getSettings' | 'changeSettings'>;
  notificationStore: Pick<NotificationStore, 'addNotification'>;
};

/** Tells the user of each ended model that is still asked for, once and never again. The program itself chooses none that ends. */
export function createSuccessionNotices({ settingsManager, notificationStore }: Services): TellSuccession {
  const told = new Set<string>();

  return (ended, successor) => {
    if (told.has(ended)) return;
    told.add(ended);
    if (settingsManager.getSettings().toldModelEnds?.includes(ended)) return;
    notificationStore.addNotification({
      type: 'model_ended',
      title: 'Another Model Answers',
      // The interface puts names in the place of the ids.
      message: `${ended} is no longer offered. ${successor} answers in its place.`,
      targetView: 'apiProviders',
    });
    settingsManager
      .changeSettings(({ toldModelEnds = [] }) => ({ toldModelEnds: [...toldModelEnds, ended] }))
      // Then the next start tells it again.
      .catch(() => {});
  };
}
