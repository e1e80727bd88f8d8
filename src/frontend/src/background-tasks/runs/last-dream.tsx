import type { LastDreamRun } from '../../../../shared/dream-cycle.js';
import { recordOf, textOf } from '../../../../shared/unknown-values.js';
import { RelativeTime } from '../../lib/ui/relative-time.js';
import { useAnswer } from '../../lib/use-answer.js';
import { formatDuration } from '../jobs/job-times.js';
import { countOf, pluralOf } from './counts.js';

export function LastDream() {
  const summary = useAnswer<LastDreamRun>('/api/jobs/dream/last-run').data?.summary;
  if (!summary) return null;
  const byRules = countOf(summary.heuristicArchived);
  const byModel = countOf(summary.llmArchived);
  // `totalArchived` counts the links between memories too, which nobody takes for memories.
  const archived = pluralOf(byRules + byModel, 'memory', 'memories');
  const repeated = countOf(recordOf(summary.heuristicByReason).duplicate);
  const reviewed = countOf(summary.llmReviewed);
  const problem = textOf(summary.llmProblem);
  return (
    <p className="text-ink-soft text-sm">
      Last {summary.dryRun ? 'dry run' : 'run'} <RelativeTime time={textOf(summary.timestamp)} />: {archived}{' '}
      {summary.dryRun ? 'would be archived' : 'archived'}, {byRules.toLocaleString()} by rules
      {repeated > 0 && ` (${repeated.toLocaleString()} said what a newer one says)`}
      {reviewed > 0 && ` and ${byModel.toLocaleString()} of ${reviewed.toLocaleString()} scored by a model`},
      in {formatDuration(countOf(summary.durationMs))}.
      {problem && <span className="text-bad"> {problem}</span>}
    </p>
  );
}
