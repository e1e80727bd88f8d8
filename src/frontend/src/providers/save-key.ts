import { ApiError, sendJson } from '../lib/api.js';
import { confirm } from '../lib/confirm.js';
import { raise } from '../lib/window-events.js';

const PATH = '/api/health/save-key';

/** Stores the key of a provider or service; an empty one removes it. Rejects with the reason when nothing changed. */
export async function saveKey(provider: string, key: string): Promise<void> {
  try {
    await sendJson('POST', PATH, { provider, key });
  } catch (error) {
    const isProtectionLost = error instanceof ApiError && error.status === 409;
    if (!isProtectionLost || !(await askToBeginAnew())) throw error;
    await sendJson('POST', PATH, { provider, key, replacesLocalKey: true });
  }
  raise('kestrelbay:refresh-model-info');
}

function askToBeginAnew(): Promise<boolean> {
  return confirm({
    title: 'Your stored keys cannot be read',
    message: [
      "What protects them lies in this system's keyring, which does not open it at the moment. If the keyring is only locked, cancel, unlock it and start Kestrelbay again: your keys will be back.",
      'Or begin anew: this key is stored, and you enter the others again when you need them. The old protection is set aside, not deleted.',
    ].join('\n\n'),
    confirmLabel: 'Begin anew',
    isDestructive: true,
  });
}
