import { useEffect, useState } from 'react';
import type { LocalModelStatus } from '../../../../../shared/models/local-models.js';
import { getJson } from '../../../lib/api.js';

const ASK_AGAIN_MS = 5000;

/** The file of the local model that is in memory now. */
export function useLoadedModel(): string | null {
  const [loaded, setLoaded] = useState<string | null>(null);
  useEffect(() => {
    let isWanted = true;
    const ask = () =>
      getJson<LocalModelStatus>('/api/local-models/status').then(
        ({ loaded, modelName }) => isWanted && setLoaded(loaded ? (modelName ?? null) : null),
        () => {},
      );
    void ask();
    const timer = setInterval(ask, ASK_AGAIN_MS);
    return () => {
      isWanted = false;
      clearInterval(timer);
    };
  }, []);
  return loaded;
}
