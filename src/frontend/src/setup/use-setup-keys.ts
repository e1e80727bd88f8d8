import { useEffect, useRef, useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { explainFailure, REASON_ALONE } from '#lib/server/explain-failure.js';
import { loadAnswer } from '#lib/server/use-answer.js';
import { saveSettings } from '#lib/settings/settings.js';
import { API_KEY_MASK } from '#shared/application/api-key-mask.js';
import type { SettingsAnswer } from '#shared/application/settings.js';
import { CLOUD_PROVIDERS, type CloudProvider, mapProviders } from '#shared/models/catalog.js';
import type { ConnectionTestAnswer } from '#shared/models/provider-health.js';
import { findOtherOwner, saveKey } from '../providers/save-key.js';

export type SetupKey = {
  /** Null until the user types: a key that was stored before is never shown. */
  text: string | null;
  isSaved: boolean;
  /** What the provider says of the key as it is now. */
  trial: ConnectionTestAnswer | 'running' | null;
};

export type SetupKeys = Record<CloudProvider, SetupKey>;

/** After this long without a keystroke a key counts as entered. */
const TYPING_PAUSE_MS = 600;

const NO_KEY: SetupKey = { text: null, isSaved: false, trial: null };

/** The providers' keys. Each is stored and tried out as soon as it is entered. */
export function useSetupKeys() {
  const [keys, setKeys] = useState<SetupKeys>(() => mapProviders(() => NO_KEY));
  const timers = useRef<Partial<Record<CloudProvider, ReturnType<typeof setTimeout>>>>({});

  useEffect(() => {
    loadAnswer<SettingsAnswer>('/api/settings').then(
      ({ apiKeys }) => setKeys((keys) => markSaved(keys, (id) => apiKeys[id] === API_KEY_MASK)),
      // Without the answer no key counts as saved, and entering one works all the same.
      () => {},
    );
    return () => {
      for (const timer of Object.values(timers.current)) clearTimeout(timer);
    };
  }, []);

  function enterKey(id: CloudProvider, text: string) {
    setKeys((keys) => ({ ...keys, [id]: { ...keys[id], text, trial: null } }));
    clearTimeout(timers.current[id]);
    timers.current[id] = setTimeout(() => tryKey(id, text), text.trim() ? TYPING_PAUSE_MS : 0);
  }

  /** An emptied field takes the stored key away again. */
  async function tryKey(id: CloudProvider, text: string) {
    const key = text.trim();
    // What is found out about a key says nothing about the one that has replaced it meanwhile.
    const report = (news: Partial<SetupKey>) =>
      setKeys((keys) => (keys[id].text === text ? { ...keys, [id]: { ...keys[id], ...news } } : keys));
    if (key) report({ trial: 'running' });
    try {
      await saveKey(id, key);
      report({ isSaved: key !== '' });
      if (key) report({ trial: await sendJson<ConnectionTestAnswer>('POST', `/api/health/test/${id}`) });
    } catch (error) {
      report({ trial: { ok: false, error: explainFailure(error, REASON_ALONE) } });
    }
  }

  async function saveKeys() {
    const typed = CLOUD_PROVIDERS.map((id) => [id, keys[id].text?.trim() ?? ''] as const);
    const apiKeys = Object.fromEntries(typed.filter(([id, key]) => key && !findOtherOwner(id, key)));
    if (Object.keys(apiKeys).length === 0) return;
    await saveSettings({ apiKeys });
    setKeys((keys) => markSaved(keys, (id) => id in apiKeys));
  }

  return { keys, enterKey, saveKeys };
}

/** What speaks against the key; null while nothing does. */
export function findKeyFault({ trial }: SetupKey): string | null {
  return trial && trial !== 'running' && !trial.ok ? trial.error : null;
}

function markSaved(keys: SetupKeys, isSaved: (id: CloudProvider) => boolean): SetupKeys {
  const marked = { ...keys };
  for (const id of CLOUD_PROVIDERS) if (isSaved(id)) marked[id] = { ...keys[id], isSaved: true };
  return marked;
}
