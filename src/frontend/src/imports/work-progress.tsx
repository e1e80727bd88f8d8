import { JobProgress } from '#lib/ui/job-progress.js';
import type { WorkList } from '#lib/work/work-list.js';

type WorkProgressProps = { title: string; list: Pick<WorkList<unknown>, 'useWork' | 'stop'> };

/** Shows only while the list is worked on. */
export function WorkProgress({ title, list }: WorkProgressProps) {
  const work = list.useWork();
  if (!work?.isRunning) return null;
  const { results, failures, total, current, isStopping } = work;
  const done = results.length + failures.length;
  return (
    <JobProgress
      title={title}
      detail={current}
      percent={total > 1 ? Math.round((done / total) * 100) : undefined}
      meta={total > 1 && `${(done + 1).toLocaleString()} of ${total.toLocaleString()}`}
      onStop={list.stop}
      isStopping={isStopping}
    />
  );
}
