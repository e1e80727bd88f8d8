import { Check, LoaderCircle, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import type { ConnectionTestAnswer } from '../../../shared/models/provider-health.js';
import { errorMessage } from '../../../shared/unknown-values.js';
import { sendJson } from '../lib/api.js';
import { Button } from '../lib/ui/button.js';

type ConnectionTestProps = {
  provider: string;
  result: ConnectionTestAnswer | null;
  onResult: (result: ConnectionTestAnswer | null) => void;
};

export function ConnectionTest({ provider, result, onResult }: ConnectionTestProps) {
  const [isTesting, setIsTesting] = useState(false);
  const isGone = useRef(false);
  useEffect(() => {
    isGone.current = false;
    return () => {
      isGone.current = true;
    };
  }, []);

  const run = async () => {
    setIsTesting(true);
    onResult(null);
    const result = await sendJson<ConnectionTestAnswer>('POST', `/api/health/test/${provider}`).catch(
      (error) => ({ ok: false as const, error: errorMessage(error) }),
    );
    // The user has gone on to change the key meanwhile, of which this says nothing.
    if (isGone.current) return;
    onResult(result);
    setIsTesting(false);
  };

  return (
    <>
      <Button size="small" disabled={isTesting} onClick={run}>
        {isTesting && <LoaderCircle className="animate-spin" />}
        {isTesting ? 'Testing...' : 'Test Connection'}
      </Button>
      <span role="status" className="text-sm">
        {result?.ok && (
          <span className="flex items-center gap-1 text-good">
            <Check aria-hidden className="size-4" /> Connected ({result.latencyMs}ms)
          </span>
        )}
        {result && !result.ok && (
          <span className="flex items-start gap-1 text-bad">
            <X aria-hidden className="mt-0.5 size-4 shrink-0" /> {result.error}
          </span>
        )}
      </span>
    </>
  );
}
