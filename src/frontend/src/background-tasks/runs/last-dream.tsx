import type { LastDreamRun } from '../../../../shared/dream-cycle.js';
import { textOf } from '../../../../shared/unknown-values.js';
import { RelativeTime } from '../../lib/ui/relative-time.js';
import { useAnswer } from '../../lib/use-answer.js';
import { formatDuration } from '../jobs/job-times.js';
import { countOf, pluralOf } from './counts.js';

export function LastDream() {
  const summary = useAnswer<LastDreamRun>('/api/jobs/dream/last-run').data?.summary;
  if (!summary) return null;
  const archived = pluralOf(summary.totalArchived, 'memory', 'memories');
  const reviewed = countOf(summary.llmReviewed);
  const problem = textOf(summary.llmProblem);
  return (
    <p className="text-ink-soft text-sm">
      Last {summary.dryRun ? 'dry run' : 'run'} <RelativeTime time={textOf(summary.timestamp)} />: {archived}{' '}
      {summary.dryRun ? 'would be archived' : 'archived'},{' '}
      {countOf(summary.heuristicArchived).toLocaleString()} by rules
      {reviewed > 0 &&
        ` and ${countOf(summary.llmArchived).toLocaleString()} of ${reviewed.toLocaleString()} scored by a model`}
      , in {formatDuration(countOf(summary.durationMs))}.
      {problem && <span className="text-bad"> {problem}</span>}
    </p>
  );
}
