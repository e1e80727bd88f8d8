/*
 * Shows a labelled value next to a button that copies it. The value stays on one line and scrolls
 * sideways when it is too long, and one click selects all of it.
 */
import { useId } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { CopyButton } from '#lib/ui/copy-button.js';
import { Subject } from '#lib/ui/subject.js';

/** A value that has to be typed into the phone letter by letter. */
export function CopyField({ label, value, mono }: { label: string; value: string; mono?: boolean }) {
  // Ties the parts together for screen readers: the label names the output, and the same id goes
  // to `Subject` around the copy button.
  const id = useId();
  return (
    <div className="flex items-end justify-between gap-3">
      <div className="min-w-0 flex-1">
        <p id={id} className="text-ink-faint text-xs">
          {label}
        </p>
        <output
          aria-labelledby={id}
          className={classNames(
            'block select-all overflow-x-auto whitespace-nowrap py-1',
            mono ? 'font-mono text-xs tracking-tighter [font-variant-ligatures:none]' : 'text-sm',
          )}
        >
          {value}
        </output>
      </div>
      <Subject value={id}>
        <CopyButton text={value} copiedForMs={1200} />
      </Subject>
    </div>
  );
}
