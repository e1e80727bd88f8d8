import { classNames } from '../lib/class-names.js';

/** A long text as it was written, which scrolls in a box of its own. */
export function TextBox({ label, text, isMono }: { label: string; text: string; isMono?: boolean }) {
  return (
    <section
      aria-label={label}
      className={classNames(
        'overflow-y-auto whitespace-pre-wrap break-words rounded-md border border-line bg-ground px-4 py-3',
        isMono ? 'max-h-50 font-mono text-xs' : 'max-h-90 text-ink-soft',
      )}
    >
      {text}
    </section>
  );
}
