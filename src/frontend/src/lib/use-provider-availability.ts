import { useEffect } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { CLOUD_PROVIDERS } from '../../../shared/models/catalog.js';
import { getJson } from './api.js';
import { listLocalModels } from './list-local-models.js';
import { useWindowEvent } from './window-events.js';

/** One copy for the whole interface: a large canvas shows hundreds of nodes that want to know. */
const availability = createStore(() => ({
  openai: false,
  anthropic: false,
  google: false,
  xai: false,
  hasLocalModel: false,
  loaded: false,
}));

/** Which providers have a key, and whether a local model is there. A failed answer leaves what was known. */
export function useProviderAvailability() {
  const known = useStore(availability);
  useEffect(() => void load(), []);
  useWindowEvent('kestrelbay:refresh-model-info', load);

  const anyConfigured = CLOUD_PROVIDERS.some((id) => known[id]);
  return { ...known, anyConfigured, anyAvailable: anyConfigured || known.hasLocalModel };
}

let isLoading = false;
let isAskedAgain = false;

/** However many components ask while an answer is on its way, one more request tells them all. */
async function load(): Promise<void> {
  isAskedAgain = isLoading;
  if (isLoading) return;
  isLoading = true;
  do {
    isAskedAgain = false;
    await request();
  } while (isAskedAgain);
  isLoading = false;
}

async function request(): Promise<void> {
  const [health, local] = await Promise.all([
    getJson<{ providers?: Record<string, { hasKey?: boolean }> }>('/api/health/providers').catch(() => null),
    listLocalModels().catch(() => []),
  ]);
  if (!health) return;
  const hasKey = Object.fromEntries(
    CLOUD_PROVIDERS.map((id) => [id, health.providers?.[id]?.hasKey === true]),
  );
  availability.setState({ ...hasKey, hasLocalModel: local.length > 0, loaded: true });
}
