import { countOf } from '#lib/words/count-of.js';
import type { CostStep } from './cost-steps.js';
import { formatAmount } from './usage-formats.js';

/** One bar for each day or month. */
export function CostChart({ steps }: { steps: CostStep[] }) {
  const highest = steps.reduce((most, step) => (step.cost > most.cost ? step : most));
  return (
    // A few months would else be as wide as houses.
    <figure className="min-w-64 flex-1" style={{ maxWidth: `min(42rem, ${steps.length * 4}rem)` }}>
      <ul className="flex h-24 items-end gap-0.5 border-line border-b">
        {steps.map((step) => {
          const text = `${step.label}: ${formatAmount(step.cost)}, ${countOf(step.calls, 'call')}`;
          return (
            <li key={step.label} title={text} className="group flex h-full min-w-0 flex-1 items-end">
              <span className="sr-only">{text}</span>
              <span
                aria-hidden
                className="w-full rounded-t-sm bg-info/60 group-hover:bg-info"
                style={{ height: step.cost > 0 ? `max(2px, ${(step.cost / highest.cost) * 100}%)` : 0 }}
              />
            </li>
          );
        })}
      </ul>
      <figcaption className="mt-1 flex justify-between gap-4 text-ink-faint text-xs tabular-nums">
        <span>{steps[0]!.label}</span>
        {highest.cost > 0 && (
          <span className="truncate">
            Most: {formatAmount(highest.cost)}, {highest.label}
          </span>
        )}
        <span>{steps.at(-1)!.label}</span>
      </figcaption>
    </figure>
  );
}
