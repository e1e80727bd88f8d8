import { toText } from '../../graph/to-text.js';

/** A value letter by letter, as it is stored. */
export function PlainValue({ value, className = 'max-h-50' }: { value: unknown; className?: string }) {
  return (
    <pre
      className={`nodrag nowheel overflow-y-auto whitespace-pre-wrap break-words rounded-md bg-ground p-2 font-mono text-ink-soft text-xs [font-variant-ligatures:none] ${className}`}
    >
      {toText(value)}
    </pre>
  );
}
