/*
 * Draws the export formats as a pair of radio cards. It keeps no state: the parent passes the
 * current format in and gets the picked one back through onChange.
 */
import type { ExportOptions } from '../../transcripts/run-export.js';

/**
 * Taken from ExportOptions, so a value that the export does not know fails the type check.
 */
type Format = ExportOptions['format'];

/**
 * The order here is the order on screen. Values must be unique, since they also serve as React
 * keys.
 */
const FORMATS: { value: Format; label: string; note: string }[] = [
  { value: 'json', label: 'Graph (JSON)', note: 'Full nodes + edges. Re-importable.' },
  { value: 'markdown', label: 'Transcript (Markdown)', note: 'Threaded text only. Easy to share or paste.' },
];

export function FormatChoice({ format, onChange }: { format: Format; onChange: (format: Format) => void }) {
  // The shared input name makes the radios one group for the arrow keys. Each input sits inside
  // its label, so a click anywhere on the card selects it.
  return (
    <fieldset className="grid grid-cols-2 gap-x-3">
      <legend className="mb-1.5 font-medium text-ink-soft text-sm">Format</legend>
      {FORMATS.map(({ value, label, note }) => (
        <label
          key={value}
          className="flex cursor-pointer items-start gap-2.5 rounded-md border border-line-strong p-3 text-sm hover:border-ink-faint has-checked:border-sun has-checked:bg-raised"
        >
          <input
            type="radio"
            name="export-format"
            checked={format === value}
            onChange={() => onChange(value)}
            className="mt-0.5 size-4"
          />
          <span>
            {label}
            <span className="block text-ink-faint text-xs">{note}</span>
          </span>
        </label>
      ))}
    </fieldset>
  );
}
