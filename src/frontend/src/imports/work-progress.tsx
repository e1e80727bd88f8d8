import { JobProgress } from '#lib/ui/job-progress.js';
import type { WorkList, WorkState } from '#lib/work/work-list.js';

type WorkProgressProps = { title: string; list: Pick<WorkList<unknown>, 'useWork' | 'stop'> };

/** Tells which one of several files is worked on by its number: the names of exports tell nobody anything. */
export function describePlace({ results, failures, total }: WorkState<unknown>): string | undefined {
  const place = results.length + failures.length + 1;
  return total > 1 ? `${place.toLocaleString()} of ${total.toLocaleString()}` : undefined;
}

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
      meta={describePlace(work)}
      onStop={list.stop}
      isStopping={isStopping}
    />
  );
}
