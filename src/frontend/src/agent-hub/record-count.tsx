/*
 * Shows a line of text, such as a count, beside a refresh button, and leaves the loading state and
 * the reload to the caller.
 */
import { RefreshButton } from '#lib/ui/refresh-button.js';

type RecordCountProps = { text: string; isLoading: boolean; onRefresh: () => Promise<unknown> };

/** Above records that agents change while the user reads. */
export function RecordCount({ text, isLoading, onRefresh }: RecordCountProps) {
  return (
    <div className="-mt-2 flex items-center justify-between gap-3">
      <p className="text-ink-faint text-sm tabular-nums">{text}</p>
      <RefreshButton isLoading={isLoading} onClick={onRefresh} />
    </div>
  );
}
