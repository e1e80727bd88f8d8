import { ApiError, sendJson } from '#lib/server/api.js';
import { confirm } from '#lib/window/confirm.js';
import { raise } from '#lib/window/window-events.js';
import { type CloudProvider, MAKERS } from '#shared/models/catalog.js';

const PATH = '/api/health/save-key';

/** How the keys of each provider begin; the first that fits decides. */
const KEY_OWNERS: readonly { prefix: string; id: CloudProvider }[] = [
  { prefix: 'sk-ant-', id: 'anthropic' },
  { prefix: 'sk-', id: 'openai' },
  { prefix: 'AIza', id: 'google' },
  { prefix: 'xai-', id: 'xai' },
];

/** Whoever gets another provider's key could use it. */
export function findOtherOwner(provider: string, key: string): string | null {
  const owner = KEY_OWNERS.find(({ prefix }) => key.startsWith(prefix));
  return owner && owner.id !== provider ? MAKERS[owner.id] : null;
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
