import { Button } from './button.js';

/** How much of a list is shown, and a button for more of it. Nothing shows once all is there. */
export function ShowMore({ shown, total, onMore }: { shown: number; total: number; onMore: () => void }) {
  if (shown >= total) return null;
  return (
    <div className="flex items-center justify-center gap-3 py-2 text-ink-faint text-xs">
      <span className="tabular-nums">
        {shown.toLocaleString()} of {total.toLocaleString()}
      </span>
      <Button size="small" onClick={onMore}>
        Show more
      </Button>
    </div>
  );
}
