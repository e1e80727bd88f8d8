import { ApiError, sendJson } from '#lib/server/api.js';
import { confirm } from '#lib/window/confirm.js';
import { raise } from '#lib/window/window-events.js';
import { CLOUD_PROVIDERS, MAKERS, PROVIDERS } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';

const PATH = '/api/health/save-key';

/** By how their keys begin. The longest that fits decides, and some begin alike. */
const KEY_OWNERS = CLOUD_PROVIDERS.toSorted(
  (a, b) => PROVIDERS[b].keyPrefix.length - PROVIDERS[a].keyPrefix.length,
);

/** Whoever gets another provider's key could use it. */
export function findOtherOwner(provider: string, key: string): string | null {
  const owner = KEY_OWNERS.find((id) => key.startsWith(PROVIDERS[id].keyPrefix));
  const isOwn = owner && PROVIDERS[owner].keyPrefix === ownValue(PROVIDERS, provider)?.keyPrefix;
  return owner && !isOwn ? MAKERS[owner] : null;
}

/** Stores the key of a provider or service; an empty one removes it. Rejects with the reason when nothing changed. */
export async function saveKey(provider: string, key: string): Promise<void> {
  const owner = findOtherOwner(provider, key);
  if (owner) throw new Error(`This is a key of ${owner}. Enter it there: it was not sent or saved here.`);
  try {
    await sendJson('POST', PATH, { provider, key });
  } catch (error) {
    const isProtectionLost = error instanceof ApiError && error.status === 409;
    if (!isProtectionLost || !(await askToBeginAnew())) throw error;
    await sendJson('POST', PATH, { provider, key, replacesLocalKey: true });
  }
  raise('kestrelbay:refresh-model-info');
}

/** What was just removed comes back, without the key ever leaving the server. */
export async function restoreKey(provider: string): Promise<void> {
  await sendJson('POST', '/api/health/restore-key', { provider });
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
