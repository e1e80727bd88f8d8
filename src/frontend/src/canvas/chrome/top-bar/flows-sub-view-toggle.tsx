/*
 * Draws one button for each view and holds no state: the pressed one follows from `view`, and a
 * click only reports a value to the caller.
 */
import { classNames } from '#lib/ui/class-names.js';

/**
 * Callers deal in the values, users read the labels: 'flows' shows as Canvas. A `view` that
 * matches neither value leaves both buttons unpressed.
 */
const VIEWS = [
  { value: 'flows', label: 'Canvas' },
  { value: 'chat', label: 'Classic' },
];

type FlowsSubViewToggleProps = { view: string; onChange: (view: string) => void; className?: string };

/** The two ways to see a project: as a canvas, or as one conversation from top to bottom. */
export function FlowsSubViewToggle({ view, onChange, className }: FlowsSubViewToggleProps) {
  return (
    <fieldset
      aria-label="View"
      className={classNames('flex shrink-0 rounded-md border border-line-strong p-0.5', className)}
    >
      {VIEWS.map(({ value, label }) => (
        <button
          key={value}
          type="button"
          aria-pressed={view === value}
          onClick={() => onChange(value)}
          className={classNames(
            'h-6 rounded-sm px-2 text-xs',
            view === value ? 'bg-raised text-ink' : 'text-ink-faint hover:text-ink',
          )}
        >
          {label}
        </button>
      ))}
    </fieldset>
  );
}
