/*
 * Lists the memos that the last digest made, as links. The summary of the run knows only their
 * ids, so these are matched against the full list of memos to get titles and dates. A click raises
 * a window event that carries the whole memo, and leaves the opening to whoever listens.
 */
import { useAnswer } from '#lib/server/use-answer.js';
import { raise } from '#lib/window/window-events.js';
import { formatPeriod } from '#lib/words/format-times.js';
import type { LastConsolidation } from '#shared/memory/consolidation.js';
import type { Memo, MemoList } from '#shared/memory/memos.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { describeMemo } from '../../explorer/memos/describe-memo.js';

export const LAST_DIGEST_PATH = '/api/jobs/consolidation/last-run';

/** The memos of the last digest, each of which opens. Nothing where they are in another profile or deleted. */
export function NewMemos() {
  const summary = useAnswer<LastConsolidation>(LAST_DIGEST_PATH).data?.summary;
  const memos = useAnswer<MemoList>('/api/list-memos?max=1000').data?.memos ?? [];
  const ids = new Set(listOf(summary?.groups).map((group) => textOf(recordOf(group).memoId)));
  // Filtering the memos, not the ids, keeps the order of the list and drops ids without a memo.
  // With ids a, b, c and a list of c, a, the result is c, a. While either answer is still loading,
  // nothing matches.
  const made = memos.filter(({ id }) => ids.has(id));
  if (made.length === 0) return null;
  return (
    <ul aria-label="New memos" className="text-sm">
      {made.map((memo) => (
        <li key={memo.id}>
          <MemoLink memo={memo} />
        </li>
      ))}
    </ul>
  );
}

function MemoLink({ memo }: { memo: Memo }) {
  return (
    <button
      type="button"
      className="flex max-w-full items-baseline gap-3 py-0.5 text-left text-info hover:underline"
      onClick={() => raise('kestrelbay:open-memos', { memo })}
    >
      <span className="min-w-0 truncate">{describeMemo(memo).title}</span>
      {memo.timestamp && (
        <span className="shrink-0 text-ink-faint text-xs">{formatPeriod(memo.timestamp)}</span>
      )}
    </button>
  );
}
