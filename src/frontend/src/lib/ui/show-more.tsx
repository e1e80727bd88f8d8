import { Button } from './button.js';

/** For lists that grow at their end. Nothing shows once all is there. */
export function ShowMore({
  shown,
  total,
  isLoading,
  onMore,
}: {
  shown: number;
  total: number;
  isLoading?: boolean;
  onMore: () => void;
}) {
  if (shown >= total) return null;
  return (
    <div className="flex items-center justify-center gap-3 py-2 text-ink-faint text-xs">
      <span className="tabular-nums">
        {shown.toLocaleString()} of {total.toLocaleString()}
      </span>
      <Button size="small" disabled={isLoading} onClick={onMore}>
        {isLoading ? 'Loading…' : 'Show more'}
      </Button>
    </div>
  );
}
