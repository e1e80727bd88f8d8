/*
 * Sums up a group of tool calls in one line: how many there are, how many succeeded, failed or
 * still run, and the stored summary. Totals stored with the group win over those counted from its
 * calls, while the number of running calls is handed in. Apart from the number of tools, a count
 * of zero is left out.
 */
import { CircleAlert, CircleCheck } from 'lucide-react';
import { textOf } from '#shared/values/unknown-values.js';
import { countCalls } from '../../../history/group-tool-turns.js';
import { InlineSpinner } from '../../kit/inline-spinner.js';
import type { ToolCall, ToolCallGroupData } from '../tool-call-data.js';

type GroupCountsProps = { data: ToolCallGroupData; calls: ToolCall[]; runningCount: number };

/** How the calls of a group are going. */
export function GroupCounts({ data, calls, runningCount }: GroupCountsProps) {
  const counted = countCalls(calls);
  // The defaults step in only for undefined, so a stored 0 stays 0 even when the calls would give
  // 2.
  const { successCount = counted.successCount, errorCount = counted.errorCount, summary } = data;
  return (
    <div className="flex shrink-0 flex-wrap items-center gap-x-3 gap-y-1 px-3 py-2 text-ink-soft text-xs tabular-nums">
      <span>Tools: {calls.length}</span>
      {successCount > 0 && (
        <span className="flex items-center gap-1 text-good">
          <CircleCheck role="img" aria-label="Succeeded:" className="size-3.5" />
          {successCount}
        </span>
      )}
      {errorCount > 0 && (
        <span className="flex items-center gap-1 text-bad">
          <CircleAlert role="img" aria-label="Failed:" className="size-3.5" />
          {errorCount}
        </span>
      )}
      {runningCount > 0 && (
        <span className="flex items-center gap-1.5">
          <InlineSpinner />
          {[`${runningCount} running`, findProgress(calls)].filter(Boolean).join(' • ')}
        </span>
      )}
      {summary && <span className="text-ink-faint italic">{summary}</span>}
    </div>
  );
}

/** How far a running tool is stands where its result will be. */
function findProgress(calls: ToolCall[]): string {
  // Looks at the first call that says "pending". One without a status may be counted as running by
  // the parent but is passed over here.
  const running = calls.find(({ status }) => status === 'pending');
  const progress = textOf(running?.toolResult);
  // The bare placeholder adds nothing to the count, so it becomes empty and is filtered out: "2
  // running" then stands alone, without a dot behind it.
  return progress === 'Running…' ? '' : progress;
}
