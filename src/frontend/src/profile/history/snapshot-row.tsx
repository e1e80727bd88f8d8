/*
 * Shows one archived version as a row with its time, provider, hash and size, and buttons to view
 * and restore it. The row keeps no state: the panel decides which one is the newest or busy, and
 * does the work behind the buttons.
 */
import { Badge } from '#lib/ui/badge.js';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import { formatMoment } from '#lib/words/format-times.js';
import type { ProfileSnapshot } from '#shared/profile/profile.js';

type SnapshotRowProps = {
  snapshot: ProfileSnapshot;
  /** What the profile after it says otherwise, once that is known. */
  difference: string | undefined;
  /**
   * Changes only the look, by the border and the words "most recent"; the buttons work the same in
   * each row.
   */
  isNewest: boolean;
  /**
   * True while this very version is being restored. Both of its buttons are disabled then, so the
   * restore cannot be started twice from the row.
   */
  isBusy: boolean;
  onView: () => void;
  onRestore: () => void;
};

export function SnapshotRow(props: SnapshotRowProps) {
  const { snapshot, difference, isNewest, isBusy, onView, onRestore } = props;
  const { timestamp, provider, hash, sizeBytes } = snapshot;
  // The size is rounded to whole units of 1024 bytes: 1536 bytes read as 2 KB, and fewer than 512
  // as 0 KB.
  return (
    <SubjectItem
      className={classNames(
        'flex items-center gap-2 rounded-md border px-4 py-3',
        isNewest ? 'border-sun/50' : 'border-line',
      )}
    >
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-2">
          <SubjectName className="font-medium">{formatMoment(timestamp)}</SubjectName>
          <Badge>{provider}</Badge>
          {isNewest && <span className="text-sun text-xs">most recent</span>}
        </p>
        {difference && <p className="mt-0.5 text-ink-soft text-sm">{difference}</p>}
        <p className="mt-0.5 text-ink-faint text-xs">
          hash {hash} · {Math.round(sizeBytes / 1024)} KB
        </p>
      </div>
      <Button size="small" title="View snapshot contents" disabled={isBusy} onClick={onView}>
        View
      </Button>
      <Button
        size="small"
        title="Restore this snapshot as the active canonical profile"
        disabled={isBusy}
        onClick={onRestore}
      >
        Restore
      </Button>
    </SubjectItem>
  );
}
