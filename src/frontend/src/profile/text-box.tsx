import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { classNames } from '#lib/ui/class-names.js';

type TextBoxProps = {
  label: string;
  text: string;
  isSmall?: boolean;
  /** Shown sign by sign, as a machine gets it. */
  isRaw?: boolean;
};

/** A long text, which scrolls in a box of its own. */
export function TextBox({ label, text, isSmall, isRaw }: TextBoxProps) {
  return (
    <section
      aria-label={label}
      className={classNames(
        'overflow-y-auto break-words rounded-md border border-line bg-ground px-4 py-3 text-ink-soft',
        isSmall ? 'max-h-50' : 'max-h-90',
        isRaw && 'whitespace-pre-wrap font-mono text-xs',
      )}
    >
      {isRaw ? text : <MarkdownLite text={text} />}
    </section>
  );
}
