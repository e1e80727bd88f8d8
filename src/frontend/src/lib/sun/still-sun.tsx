import { classNames } from '../ui/class-names.js';
import { type SunView, visibleHeight } from './sun-views.js';

// The measures of the model, which scripts/make-sun-model.js builds.
const LONG_RAY = 'M-0.26 -1.72 0 -2.65 0.26 -1.72Z';
const SHORT_RAY = 'M-0.15 -1.72 0 -2.2 0.15 -1.72Z';
const TURNS = Array.from({ length: 12 }, (_, index) => index * 30);

/** Stands where the moving sun will, with its outline: until that has loaded, and for good without 3-D. */
export function StillSun({ view, isGone }: { view: SunView; isGone: boolean }) {
  const height = visibleHeight(view);
  return (
    <svg
      aria-hidden
      viewBox={`${-height / 2} ${-height / 2} ${height} ${height}`}
      className={classNames(
        'absolute top-0 left-1/2 aspect-square h-full max-w-none -translate-x-1/2 transition-opacity duration-300',
        // A short wait shows no sun at all: it would only flash.
        'fill-mode-backwards animate-appear [animation-delay:150ms]',
        isGone && 'opacity-0',
      )}
    >
      <g className="fill-sun">
        {TURNS.map((turn) => (
          <path key={turn} d={LONG_RAY} transform={`rotate(${turn})`} />
        ))}
      </g>
      <g className="fill-grok">
        {TURNS.map((turn) => (
          <path key={turn} d={SHORT_RAY} transform={`rotate(${turn + 15})`} />
        ))}
      </g>
      <circle r="1.47" className="fill-sun" />
    </svg>
  );
}
