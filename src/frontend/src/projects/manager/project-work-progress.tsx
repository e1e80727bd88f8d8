import { JobProgress } from '#lib/ui/job-progress.js';
import { useLasting } from '#lib/work/use-lasting.js';
import { projectWork } from '../project-work.js';

/** How far the work on many projects is. A few are done before anybody could read it. */
export function ProjectWorkProgress() {
  const work = projectWork.useWork();
  const isLasting = useLasting(work?.isRunning === true);
  if (!work || !isLasting) return null;
  const { current, total, results, failures, isStopping } = work;
  const done = results.length + failures.length;
  return (
    <div className="px-4 pt-4">
      <JobProgress
        title={`Changing ${total.toLocaleString()} projects`}
        detail={current}
        percent={Math.round((done / total) * 100)}
        meta={`${done.toLocaleString()} done`}
        onStop={projectWork.stop}
        isStopping={isStopping}
      />
    </div>
  );
}
