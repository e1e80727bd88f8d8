/*
 * Draws one export choice as a single large button: an icon, a title with an optional file name,
 * and a description.
 */
import { LoaderCircle } from 'lucide-react';
import type { ReactNode } from 'react';

type ExportCardProps = {
  /**
   * Must render as an svg directly in the button, as the size and colour rules reach only direct
   * svg children.
   */
  icon: ReactNode;
  title: string;
  description: string;
  fileName?: string;
  /**
   * Swaps the icon for a spinner and sets aria-busy, but does not stop clicks; that takes
   * disabled.
   */
  isBusy?: boolean;
  disabled?: boolean;
  onSelect: () => void;
};

export function ExportCard({
  icon,
  title,
  description,
  fileName,
  isBusy,
  disabled,
  onSelect,
}: ExportCardProps) {
  return (
    <button
      type="button"
      aria-busy={isBusy}
      disabled={disabled}
      onClick={onSelect}
      className="flex items-start gap-3 rounded-md border border-line-strong bg-ground px-4 py-3 text-left hover:border-ink-faint hover:bg-raised disabled:opacity-60 [&>svg]:mt-0.5 [&>svg]:size-4 [&>svg]:shrink-0 [&>svg]:text-ink-faint"
    >
      {isBusy ? <LoaderCircle aria-hidden className="animate-spin" /> : icon}
      <span className="min-w-0 flex-1">
        <span className="flex flex-wrap items-baseline gap-x-3">
          <span className="font-medium">{title}</span>
          {fileName && <span className="break-all font-mono text-ink-faint text-xs">{fileName}</span>}
        </span>
        <span className="mt-0.5 block text-ink-faint text-xs">{description}</span>
      </span>
    </button>
  );
}
