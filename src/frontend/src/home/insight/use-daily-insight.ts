import { useEffect, useState } from 'react';
import type { DailyInsight, RevealedInsight, TodaysInsight } from '../../../../shared/daily-insight.js';
import { sendJson } from '../../lib/api.js';
import { failWith } from '../../lib/explain-failure.js';
import { setAnswer, useAnswer } from '../../lib/use-answer.js';
import { useAttempts } from '../../lib/use-attempts.js';

export type InsightPhase =
  | { name: 'loading' }
  | { name: 'locked'; needed: number; current: number }
  | { name: 'available' }
  | { name: 'scanning' }
  | { name: 'burst'; insight: DailyInsight }
  | { name: 'revealed'; insight: DailyInsight }
  | { name: 'error'; message: string };

/** How long the logo bursts into light. */
const BURST_MS = 750;

const TODAY = '/api/daily-insight/today';

/** Today's insight, from the locked logo to the text. */
export function useDailyInsight() {
  const today = useAnswer<TodaysInsight>(TODAY);
  /** What the user has set going; before that, the server tells. */
  const [step, setStep] = useState<InsightPhase | null>(null);
  const revealing = useAttempts((message) => message && setStep({ name: 'error', message }));
  const [regenerateError, setRegenerateError] = useState<string | null>(null);
  const regenerating = useAttempts(setRegenerateError);
  const phase = step ?? readPhase(today);

  const insight = phase.name === 'burst' ? phase.insight : null;
  useEffect(() => {
    if (!insight) return;
    const timer = setTimeout(() => setStep({ name: 'revealed', insight }), BURST_MS);
    return () => clearTimeout(timer);
  }, [insight]);

  const reveal = () =>
    revealing.attempt({ otherwise: 'Could not generate an insight' }, async () => {
      setStep({ name: 'scanning' });
      setStep({ name: 'burst', insight: await generate('generate') });
    });

  /** The insight that is shown stays until there is another one. */
  const regenerate = () =>
    regenerating.attempt({ otherwise: 'Could not generate another insight' }, async () => {
      setStep({ name: 'revealed', insight: await generate('regenerate') });
    });

  return {
    phase,
    isLumoraActive: today.data?.state === 'available' && today.data.lumoraActive,
    reveal,
    tryAgain: () => (step ? setStep({ name: 'available' }) : void today.reload()),
    regenerate,
    isRegenerating: regenerating.isRunning(),
    regenerateError,
  };
}

async function generate(request: 'generate' | 'regenerate'): Promise<DailyInsight> {
  const { insight } = await sendJson<RevealedInsight>(
    'POST',
    '/api/daily-insight/generate',
    request === 'regenerate' ? { regenerate: true } : undefined,
  ).catch(failWith({ otherwise: `${request}: {status}` }));
  // The card may be left, and shown again, before it asks anew.
  setAnswer<TodaysInsight>(TODAY, () => ({ state: 'revealed', insight }));
  return insight;
}

function readPhase({ data, error }: { data: TodaysInsight | null; error: string | null }): InsightPhase {
  if (data?.state === 'revealed') return { name: 'revealed', insight: data.insight };
  if (data?.state === 'locked') return { name: 'locked', needed: data.memoriesNeeded, current: data.current };
  if (data) return { name: 'available' };
  return error ? { name: 'error', message: 'Could not load daily insight state.' } : { name: 'loading' };
}
