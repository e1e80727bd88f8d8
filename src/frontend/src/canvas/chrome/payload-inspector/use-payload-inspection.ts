import { useCallback, useEffect, useState } from 'react';
import { errorMessage } from '../../../../../shared/records.js';
import { getJson } from '../../../lib/api.js';
import type { PayloadInspection } from './payload-inspection.js';

const ASK_AGAIN_MS = 3000;

const read = () => getJson<PayloadInspection>('/api/payload-inspector');

/** What was last sent to a model, followed for as long as somebody looks. */
export function usePayloadInspection(isOpen: boolean) {
  const [inspection, setInspection] = useState<PayloadInspection | null>(null);
  const [isLoading, setIsLoading] = useState(false);
  const [error, setError] = useState<string | null>(null);

  const refresh = useCallback(async () => {
    setIsLoading(true);
    try {
      setInspection(await read());
      setError(null);
    } catch (error) {
      console.error('[PayloadInspector] The last payload could not be read:', error);
      setError(errorMessage(error));
    }
    setIsLoading(false);
  }, []);

  useEffect(() => {
    if (!isOpen) return;
    void refresh();
    const follow = (next: PayloadInspection) =>
      setInspection((shown) => (next.timestamp && next.timestamp !== shown?.timestamp ? next : shown));
    const timer = setInterval(() => read().then(follow, () => {}), ASK_AGAIN_MS);
    return () => clearInterval(timer);
  }, [isOpen, refresh]);

  return { inspection, error, isLoading, refresh };
}
