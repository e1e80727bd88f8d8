/*
 * Shows a failure as a tinted panel with the error beside an icon and the details, if any, below;
 * line breaks in both are kept.
 */
import { CircleAlert } from 'lucide-react';

export function ToolResultError({ error, details }: { error: string; details?: string }) {
  return (
    <div className="break-words rounded-md bg-bad/15 px-2.5 py-2">
      <p className="flex gap-2 font-semibold text-bad">
        <CircleAlert aria-hidden className="mt-0.5 size-4 shrink-0" />
        <span className="min-w-0 whitespace-pre-wrap">{error}</span>
      </p>
      {details && <p className="mt-1 whitespace-pre-wrap text-ink-soft text-xs">{details}</p>}
    </div>
  );
}
