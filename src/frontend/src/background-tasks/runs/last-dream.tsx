/*
 * Puts the last dream run into a short paragraph, built from the one summary the server keeps at
 * its last-run path. A dry run is worded as what would be set aside, and a real run gets a button
 * that opens the archive. The sentences on repeats, on the model's reading and on a problem are
 * added only when there is something to tell.
 */
import { useAnswer } from '#lib/server/use-answer.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { openView } from '#lib/window/navigation.js';
import type { LastDreamRun } from '#shared/memory/dream-cycle.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { countSetAside, numberOf, pluralOf } from './counts.js';

export function LastDream() {
  const summary = useAnswer<LastDreamRun>('/api/jobs/dream/last-run').data?.summary;
  if (!summary) return null;
  const archived = countSetAside(summary);
  // Only the duplicate entry of the reasons is read, as one part of what the heuristics found; at
  // 0 its sentence is left out.
  const repeated = numberOf(recordOf(summary.heuristicByReason).duplicate);
  const reviewed = numberOf(summary.llmReviewed);
  const problem = textOf(summary.llmProblem);
  const time = <RelativeTime time={textOf(summary.timestamp)} />;
  return (
    <p className="text-ink-soft text-sm">
      {summary.dryRun ? (
        <>
          {archived} would be set aside, as a dry run found {time}.
        </>
      ) : (
        <>
          <button
            type="button"
            className="text-ink underline decoration-line-strong underline-offset-4 hover:decoration-ink"
            onClick={() => openView('archivedMemories')}
          >
            {archived} set aside
          </button>
          , {time}.
        </>
      )}
      {repeated > 0 && ` ${repeated.toLocaleString()} only repeated what a newer one says.`}
      {reviewed > 0 && ` A model has read ${pluralOf(reviewed, 'memory', 'memories')}.`}
      {problem && <span className="text-bad"> {problem}</span>}
    </p>
  );
}
