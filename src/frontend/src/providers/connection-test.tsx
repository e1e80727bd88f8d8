import { Check, LoaderCircle, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import type { ConnectionTestAnswer } from '#shared/models/provider-health.js';

type ConnectionTestProps = {
  provider: string;
  result: ConnectionTestAnswer | null;
  onResult: (result: ConnectionTestAnswer | null) => void;
  /** For a key that was entered just now: whether it works is the next question. */
  startsAtOnce: boolean;
};

export function ConnectionTest({ provider, result, onResult, startsAtOnce }: ConnectionTestProps) {
  const { attempt, isRunning } = useAttempts((error) => onResult(error ? { ok: false, error } : null));
  const isTesting = isRunning();

  const run = async () => {
    let result: ConnectionTestAnswer | null = null;
    const isAnswered = await attempt({ otherwise: 'Test failed' }, async () => {
      result = await sendJson<ConnectionTestAnswer>('POST', `/api/health/test/${provider}`);
    });
    // When the user has gone on to change the key, this says nothing of the new one.
    if (isAnswered) onResult(result);
  };

  const [isWanted] = useState(startsAtOnce);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the key comes
  useEffect(() => {
    if (isWanted) void run();
  }, [isWanted]);

  return (
    <>
      <Button size="small" disabled={isTesting} onClick={run}>
        {isTesting && <LoaderCircle className="animate-spin" />}
        {isTesting ? 'Testing...' : 'Test Connection'}
      </Button>
      <span role="status" className="text-sm">
        {result?.ok && (
          <span className="flex items-center gap-1 text-good">
            <Check aria-hidden className="size-4" /> Connected
            {result.latencyMs !== undefined && ` (${result.latencyMs}ms)`}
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
