import type { LastConsolidation } from '../../../../shared/consolidation.js';
import { textOf } from '../../../../shared/unknown-values.js';
import { nameModel } from '../../lib/model-names.js';
import { RelativeTime } from '../../lib/ui/relative-time.js';
import { useAnswer } from '../../lib/use-answer.js';
import { formatDuration } from '../jobs/job-times.js';
import { countOf, pluralOf } from './counts.js';

export function LastDigest() {
  const summary = useAnswer<LastConsolidation>('/api/jobs/consolidation/last-run').data?.summary;
  if (!summary) return null;
  const left = countOf(summary.groupsLeft);
  return (
    <p className="text-ink-soft text-sm">
      Last run <RelativeTime time={textOf(summary.timestamp)} />: {pluralOf(summary.memosCreated, 'memo')}{' '}
      from {pluralOf(summary.itemsCovered, 'memory', 'memories')}
      {textOf(summary.model) && `, written by ${nameModel(textOf(summary.model))}`} in{' '}
      {formatDuration(countOf(summary.durationMs))}.{left > 0 && ` ${pluralOf(left, 'group')} left.`}
    </p>
  );
}
