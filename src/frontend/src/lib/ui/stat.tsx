import { classNames } from './class-names.js';

type StatProps = { label: string; value: string; detail?: string | null; isGood?: boolean };

/** One figure with what it counts. */
export function Stat({ label, value, detail, isGood }: StatProps) {
  return (
    <div
      className={classNames(
        'rounded-lg border px-4 py-3',
        isGood ? 'border-good/40 bg-good/10' : 'border-line bg-panel',
      )}
    >
      <p className="text-ink-faint text-xs">{label}</p>
      <p className={classNames('mt-1 font-semibold text-xl tabular-nums', isGood && 'text-good')}>{value}</p>
      {detail && <p className="text-ink-faint text-xs">{detail}</p>}
    </div>
  );
}
