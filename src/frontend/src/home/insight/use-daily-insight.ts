import { useEffect, useState } from 'react';
import type { DailyInsight, RevealedInsight, TodaysInsight } from '../../../../shared/daily-insight.js';
import { getJson, sendJson } from '../../lib/api.js';
import { explainFailure } from '../../lib/explain-failure.js';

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

/** Today's insight, from the locked logo to the text. */
export function useDailyInsight() {
  const [phase, setPhase] = useState<InsightPhase>({ name: 'loading' });
  const [isLumoraActive, setIsLumoraActive] = useState(false);
  const [isRegenerating, setIsRegenerating] = useState(false);
  const [regenerateError, setRegenerateError] = useState<string | null>(null);

  useEffect(() => {
    const start = new AbortController();
    getJson<TodaysInsight>('/api/daily-insight/today', { signal: start.signal })
      .then((today) => {
        if (today.state === 'available') setIsLumoraActive(today.lumoraActive);
        setPhase(readPhase(today));
      })
      .catch((error) => {
        if (start.signal.aborted) return;
        console.error('[DailyInsight] fetchToday failed', error);
        setPhase({ name: 'error', message: 'Could not load daily insight state.' });
      });
    return () => start.abort();
  }, []);

  const insight = phase.name === 'burst' ? phase.insight : null;
  useEffect(() => {
    if (!insight) return;
    const timer = setTimeout(() => setPhase({ name: 'revealed', insight }), BURST_MS);
    return () => clearTimeout(timer);
  }, [insight]);

  async function reveal() {
    setPhase({ name: 'scanning' });
    try {
      setPhase({ name: 'burst', insight: await generate() });
    } catch (error) {
      console.error('[DailyInsight] generate failed', error);
      setPhase({
        name: 'error',
        message: explainFailure(error, 'generate: {status}') || 'Generation failed',
      });
    }
  }

  /** The insight that is shown stays until there is another one. */
  async function regenerate() {
    setIsRegenerating(true);
    setRegenerateError(null);
    try {
      setPhase({ name: 'revealed', insight: await generate({ regenerate: true }) });
    } catch (error) {
      setRegenerateError(
        explainFailure(error, 'regenerate: {status}') || 'Could not generate another insight',
      );
    } finally {
      setIsRegenerating(false);
    }
  }

  return {
    phase,
    isLumoraActive,
    reveal,
    tryAgain: () => setPhase({ name: 'available' }),
    regenerate,
    isRegenerating,
    regenerateError,
  };
}

async function generate(options?: { regenerate: true }): Promise<DailyInsight> {
  const answer = await sendJson<RevealedInsight>('POST', '/api/daily-insight/generate', options);
  return answer.insight;
}

function readPhase(today: TodaysInsight): InsightPhase {
  if (today.state === 'revealed') return { name: 'revealed', insight: today.insight };
  if (today.state === 'locked') {
    return { name: 'locked', needed: today.memoriesNeeded, current: today.current };
  }
  return { name: 'available' };
}
