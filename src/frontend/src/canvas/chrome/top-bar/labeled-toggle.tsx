/*
 * Draws a button with a small switch under its text. The caller owns the state: a click reports
 * the opposite of `on`, and the knob moves once that comes back as a prop.
 */
import { classNames } from '../../../lib/class-names.js';

type LabeledToggleProps = { label: string; on: boolean; onChange: (on: boolean) => void; title: string };

/** A small switch under its label, for rows of them. */
export function LabeledToggle({ label, on, onChange, title }: LabeledToggleProps) {
  // With Tailwind's default spacing the knob ends flush: a 20px track less 2px padding on each
  // side leaves 16px, which is the 6px knob plus its 10px shift.
  return (
    <button
      type="button"
      aria-pressed={on}
      title={title}
      onClick={() => onChange(!on)}
      className={classNames(
        'flex h-10 flex-col items-center justify-center gap-1 whitespace-nowrap rounded-md px-1.5 text-xs hover:text-ink',
        on ? 'text-ink-soft' : 'text-ink-faint',
      )}
    >
      {label}
      <span
        className={classNames(
          'h-2.5 w-5 rounded-full p-0.5 transition-colors',
          on ? 'bg-sun' : 'bg-line-strong',
        )}
      >
        <span
          className={classNames(
            'block size-1.5 rounded-full transition-transform',
            on ? 'translate-x-2.5 bg-on-sun' : 'bg-ink-soft',
          )}
        />
      </span>
    </button>
  );
}
