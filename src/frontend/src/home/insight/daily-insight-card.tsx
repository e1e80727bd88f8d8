/*
 * Renders the daily insight panel on the home page: the logo, a small heading and, beside the
 * logo, either the insight or a prompt. What is shown follows from the phase that useDailyInsight
 * returns, and the card keeps no state of its own. Until a phase carries an insight, Prompt
 * explains what to do or wait for; from then on InsightBody takes its place. Clicks go back to the
 * hook through reveal and tryAgain, which lead to the next phase.
 */
import { Button } from '#lib/ui/button.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { InsightBody } from './insight-body.js';
import { InsightLogo } from './insight-logo.js';
import { type InsightPhase, useDailyInsight } from './use-daily-insight.js';

/**
 * A flavor that has no entry here is shown by its raw key. The labels are written out because a
 * key such as 'onthisday' does not reveal where its words begin.
 */
const FLAVOR_LABELS = new Map([
  ['pattern', 'Pattern'],
  ['throwback', 'Throwback'],
  ['connection', 'Connection'],
  ['values', 'Values'],
  ['question', 'Question'],
  ['onthisday', 'On This Day'],
]);

/** One thought a day from the user's own archive, which they reveal themselves. */
export function DailyInsightCard() {
  // What remains in another (writing, failure and regenerate) is spread into InsightBody, so these
  // names must match its props.
  const { phase, isLumoraActive, reveal, tryAgain, ...another } = useDailyInsight();
  const { writing } = another;
  // Only 'burst' and 'revealed' carry an insight, and the in check narrows the union to these two.
  const insight = 'insight' in phase ? phase.insight : null;
  const flavor = insight?.flavor;
  return (
    <section
      aria-label="Daily Insight"
      className="flex items-center gap-5 rounded-lg border border-line bg-panel px-5 py-3"
    >
      <InsightLogo phase={phase.name} onReveal={reveal} />
      <div className="flex min-h-16 min-w-0 flex-1 flex-col justify-center" aria-live="polite">
        <h2 className="text-ink-faint text-xs">
          Daily Insight
          {flavor && <span className="text-sun"> · {FLAVOR_LABELS.get(flavor) ?? flavor}</span>}
        </h2>
        {insight ? (
          <div className={phase.name === 'burst' ? 'insight-fade-up' : undefined}>
            <InsightBody key={insight.id} insight={insight} {...another} />
          </div>
        ) : (
          <>
            <Prompt phase={phase} isLumoraActive={isLumoraActive} onReveal={reveal} onTryAgain={tryAgain} />
            <StopButton errand={writing} className="mt-3 self-start" />
          </>
        )}
      </div>
    </section>
  );
}

/** What there is to know or do before there is an insight. */
function Prompt({
  phase,
  isLumoraActive,
  onReveal,
  onTryAgain,
}: {
  phase: InsightPhase;
  isLumoraActive: boolean;
  onReveal: () => void;
  onTryAgain: () => void;
}) {
  // 'burst' and 'revealed' need no case, since the card renders InsightBody for them.
  switch (phase.name) {
    case 'loading':
      return <p className="text-ink-faint">Loading…</p>;
    // The count still needed is what is missing, not the goal. With current 3 and needed 7 the
    // text asks for 7 more memories and shows "3 of 10".
    case 'locked':
      return (
        <>
          <p>
            Create <strong className="text-sun">{phase.needed}</strong> more{' '}
            {phase.needed === 1 ? 'memory' : 'memories'} to unlock your daily insight.
          </p>
          <p className="mt-1 text-ink-faint text-sm italic">
            Counts your own notes and messages — AI responses aren't included. ({phase.current} of{' '}
            {phase.current + phase.needed})
          </p>
        </>
      );
    case 'available':
      return (
        <p>
          Today's insight is ready.{' '}
          <button type="button" onClick={onReveal} className="font-semibold text-sun hover:underline">
            Click the K
          </button>{' '}
          to reveal it.
        </p>
      );
    case 'scanning':
      return (
        <p className="text-ink-soft italic">
          {isLumoraActive
            ? 'Lumora is reading the signals in your archive…'
            : 'Reading the signals in your archive…'}
        </p>
      );
    // The message comes either from a failed writing or from a failed load of today's state; the
    // hook's tryAgain tells the two apart.
    case 'error':
      return (
        <>
          <p>Couldn't read the signals — try again in a moment.</p>
          <p className="mt-0.5 break-words text-ink-faint text-sm">{phase.message}</p>
          <Button size="small" className="mt-3 self-start" onClick={onTryAgain}>
            Try again
          </Button>
        </>
      );
  }
}
