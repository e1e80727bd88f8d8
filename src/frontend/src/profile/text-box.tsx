import { classNames } from '../lib/class-names.js';

type TextBoxProps = { label: string; text: string; isSmall?: boolean; isMono?: boolean };

/** A long text as it was written, which scrolls in a box of its own. */
export function TextBox({ label, text, isSmall, isMono }: TextBoxProps) {
  return (
    <section
      aria-label={label}
      className={classNames(
        'overflow-y-auto whitespace-pre-wrap break-words rounded-md border border-line bg-ground px-4 py-3 text-ink-soft',
        isSmall ? 'max-h-50' : 'max-h-90',
        isMono && 'font-mono text-xs',
      )}
    >
      {text}
    </section>
  );
}
