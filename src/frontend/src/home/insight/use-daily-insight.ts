/*
 * Derives the phase of the daily insight from three sources: the server's answer for today, the
 * errand that writes an insight, and two local states for a failure and the burst. The phase is
 * computed anew at each render and never stored, so it cannot drift from them. A finished errand
 * puts its insight into the answer for today, from where it is read like a loaded one.
 */
import { useEffect, useState } from 'react';
import { setAnswer, useAnswer } from '#lib/server/use-answer.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { DailyInsight, RevealedInsight, TodaysInsight } from '#shared/profile/daily-insight.js';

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
  const known = today.data?.state === 'revealed' ? today.data.insight : null;
  const [failure, setFailure] = useState<string | null>(null);
  const [isBursting, setIsBursting] = useState(false);
  const writing = useErrand<RevealedInsight>('daily-insight', {
    path: '/api/daily-insight/generate',
    failure: {
      otherwise: `${known ? 'regenerate' : 'generate'}: {status}`,
      elsewhere: 'The daily insight was not written',
    },
    tell: setFailure,
    onDone({ insight }) {
      setAnswer<TodaysInsight>(TODAY, () => ({ state: 'revealed', insight }));
      // Only the first insight bursts; one that replaces a known insight is shown at once.
      setIsBursting(!known);
    },
  });

  useEffect(() => {
    if (!isBursting) return;
    const timer = setTimeout(() => setIsBursting(false), BURST_MS);
    // Clears the timer if the component unmounts during the burst.
    return () => clearTimeout(timer);
  }, [isBursting]);

  // The order decides: a known insight wins over a running or failed writing, and a running
  // writing hides an earlier failure.
  function readPhase(): InsightPhase {
    // The insight that is shown stays until there is another one.
    if (known) return { name: isBursting ? 'burst' : 'revealed', insight: known };
    if (writing.isRunning) return { name: 'scanning' };
    if (failure !== null) return { name: 'error', message: failure };
    const { data, error } = today;
    if (data?.state === 'locked')
      return { name: 'locked', needed: data.memoriesNeeded, current: data.current };
    if (data) return { name: 'available' };
    return error ? { name: 'error', message: 'Could not load daily insight state.' } : { name: 'loading' };
  }

  return {
    phase: readPhase(),
    isLumoraActive: today.data?.state === 'available' && today.data.lumoraActive,
    writing,
    failure,
    reveal: () => void writing.start(),
    regenerate: () => void writing.start({ regenerate: true }),
    // With no failed writing, the error came from loading, so today's state is fetched again.
    // Otherwise clearing the failure is enough to return to the phase before it; nothing is
    // written until the user reveals again.
    tryAgain: () => (failure === null ? void today.reload() : setFailure(null)),
  };
}
