import { classNames } from './class-names.js';

const TONES = { sun: 'bg-sun', good: 'bg-good', info: 'bg-info', faint: 'bg-line-strong' };

type ProgressBarProps = { label: string; percent?: number; tone?: keyof typeof TONES };

/** How far some work is. Without a percentage the bar moves, for work whose end is not in sight. */
export function ProgressBar({ label, percent, tone = 'sun' }: ProgressBarProps) {
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuenow={percent}
      aria-valuemin={0}
      aria-valuemax={100}
      className="h-1.5 w-full overflow-hidden rounded-full bg-line"
    >
      {percent === undefined ? (
        <div className="h-full w-1/3 animate-wander rounded-full bg-sun" />
      ) : (
        <div
          className={classNames('h-full rounded-full transition-all', TONES[tone])}
          style={{ width: `${percent}%` }}
        />
      )}
    </div>
  );
}
