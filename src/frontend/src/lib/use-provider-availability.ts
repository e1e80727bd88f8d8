import { useCallback, useEffect, useState } from 'react';
import { getJson } from './api.js';
import { useWindowEvent } from './window-events.js';

const PROVIDERS = ['openai', 'anthropic', 'google', 'xai'] as const;

const NOTHING_KNOWN = {
  openai: false,
  anthropic: false,
  google: false,
  xai: false,
  hasLocalModel: false,
  loaded: false,
};

/** Which providers have a key, and whether a local model is there. A failed answer leaves what was known. */
export function useProviderAvailability() {
  const [known, setKnown] = useState(NOTHING_KNOWN);

  const load = useCallback(async () => {
    try {
      const { providers } = await getJson<{ providers?: Record<string, { hasKey?: boolean }> }>(
        '/api/health/providers',
      );
      const hasKey = Object.fromEntries(PROVIDERS.map((id) => [id, providers?.[id]?.hasKey === true]));
      setKnown((known) => ({ ...known, ...hasKey, loaded: true }));
    } catch {
      // See above.
    }
    try {
      const { models } = await getJson<{ models?: unknown[] }>('/api/local-models/list');
      setKnown((known) => ({ ...known, hasLocalModel: (models?.length ?? 0) > 0 }));
    } catch {
      // See above.
    }
  }, []);

  useEffect(() => void load(), [load]);
  useWindowEvent('kestrelbay:refresh-model-info', load);

  const anyConfigured = PROVIDERS.some((id) => known[id]);
  return { ...known, anyConfigured, anyAvailable: anyConfigured || known.hasLocalModel };
}
