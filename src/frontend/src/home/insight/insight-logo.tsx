import type { CSSProperties } from 'react';
import type { InsightPhase } from './use-daily-insight.js';
import './insight-logo.css';

/** Where the dots fly in from while the archive is read, in degrees. */
const SIGNAL_ANGLES = [15, 75, 145, 210, 275, 335];
const SIGNAL_DELAY_S = 0.25;

/** The rays leave the line at the left, long and short by turns. */
const RAYS = [
  'M34 56H10',
  'M34 46 20 41',
  'M34 66 20 71',
  'M35 36 15 23',
  'M35 76 15 89',
  'M38 27 30 16',
  'M38 85 30 96',
];

/** The product's mark, which gives the insight away at a click. */
export function InsightLogo({ phase, onReveal }: { phase: InsightPhase['name']; onReveal: () => void }) {
  const isReady = phase === 'available';
  const mark = (
    // What moves is not the button itself, which stays where it is for whoever aims at it.
    <span data-phase={phase} className="insight-tile">
      <svg aria-hidden viewBox="0 0 112 112">
        <rect width="112" height="112" rx="14" className="fill-ground" />
        <g className="insight-rays stroke-amber-500" strokeWidth="4.5" strokeLinecap="round">
          {RAYS.map((ray) => (
            <path key={ray} d={ray} />
          ))}
        </g>
        <path d="M45 24V88" className="stroke-sun" strokeWidth="4.5" strokeLinecap="round" />
        <path
          d="M60 28V84M92 28 62 57M70 50 93 84"
          className="insight-letter fill-none stroke-teal-400"
          strokeWidth="10"
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      </svg>
      {phase === 'scanning' && (
        <>
          <span aria-hidden className="insight-sweep" />
          {SIGNAL_ANGLES.map((angle, index) => (
            <span
              key={angle}
              aria-hidden
              className="insight-signal"
              style={
                { '--angle': `${angle}deg`, animationDelay: `${index * SIGNAL_DELAY_S}s` } as CSSProperties
              }
            />
          ))}
        </>
      )}
    </span>
  );
  return isReady ? (
    <button
      type="button"
      aria-label="Reveal today's insight"
      onClick={onReveal}
      className="shrink-0 rounded-[8px]"
    >
      {mark}
    </button>
  ) : (
    <div role="img" aria-label="Kestrelbay logo" className="shrink-0">
      {mark}
    </div>
  );
}
