/*
 * Draws a row of buttons, one for each view, with the current one pressed. The choice is not kept
 * here: a click reports the view through onChange, and the caller passes it back as current.
 */
import { classNames } from '#lib/ui/class-names.js';

type ViewSwitchProps<View extends string> = {
  label: string;
  views: readonly View[];
  current: View;
  onChange: (view: View) => void;
  /** Why a view cannot be chosen. */
  missing?: Partial<Record<View, string | false>>;
};

/** Chooses between two ways to see the same call. */
export function ViewSwitch<View extends string>({
  label,
  views,
  current,
  onChange,
  missing = {},
}: ViewSwitchProps<View>) {
  // A reason in missing both disables its button and becomes its tooltip, while false or an empty
  // text leaves it usable. React Flow does not start a drag on an element with the nodrag class.
  return (
    <fieldset aria-label={label} className="nodrag flex shrink-0 rounded-md border border-line-strong p-px">
      {views.map((view) => (
        <button
          key={view}
          type="button"
          aria-pressed={view === current}
          disabled={Boolean(missing[view])}
          title={missing[view] || undefined}
          onPointerDown={(event) => event.stopPropagation()}
          onClick={(event) => {
            // Keeps the click from also reaching handlers on the elements around the switch.
            event.stopPropagation();
            onChange(view);
          }}
          className={classNames(
            'h-5 rounded-sm px-1.5 text-xs capitalize disabled:opacity-50',
            view === current ? 'bg-line-strong text-ink' : 'text-ink-faint enabled:hover:text-ink',
          )}
        >
          {view}
        </button>
      ))}
    </fieldset>
  );
}
