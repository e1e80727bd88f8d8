import { classNames } from './class-names.js';

const TONES = {
  good: 'text-good',
  bad: 'text-bad',
  info: 'text-info',
  sun: 'text-sun',
  violet: 'text-violet',
};

/** One figure with what it counts. With `onClick` it leads to what was counted. */
export function Stat({
  label,
  value,
  detail,
  isGood,
  tone,
  onClick,
}: {
  label: string;
  value: string;
  detail?: string | null;
  isGood?: boolean;
  tone?: keyof typeof TONES;
  onClick?: () => void;
}) {
  const Frame = onClick ? 'button' : 'div';
  return (
    <Frame
      {...(onClick && { type: 'button', onClick })}
      className={classNames(
        'rounded-lg border px-4 py-3 text-left',
        isGood ? 'border-good/40 bg-good/10' : 'border-line bg-panel',
        onClick && 'transition-colors hover:border-line-strong hover:bg-raised',
      )}
    >
      <p className="text-ink-faint text-xs">{label}</p>
      <p
        className={classNames(
          'mt-1 font-semibold text-xl tabular-nums',
          (isGood || tone) && TONES[tone ?? 'good'],
        )}
      >
        {value}
      </p>
      {detail && <p className="text-ink-faint text-xs">{detail}</p>}
    </Frame>
  );
}
