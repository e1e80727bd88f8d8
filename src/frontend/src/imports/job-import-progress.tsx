/*
 * Finds the job of the given type and, while it is under way, draws a bar from its percentage and
 * the count in its last log line.
 */
import { attempt } from '#lib/server/use-attempts.js';
import { JobProgress } from '#lib/ui/job-progress.js';
import { cancelJob, isUnderWay, useImportJob } from './import-jobs.js';

type JobImportProgressProps = {
  title: string;
  jobType: string;
  /** What it counts, in the plural. */
  noun: string;
};

/** Shows only while such an import runs, whoever has begun it. */
export function JobImportProgress({ title, jobType, noun }: JobImportProgressProps) {
  const job = useImportJob([jobType]);
  if (!job || !isUnderWay(job)) return null;
  // A last log ending in "3/8: Boat" yields "3", "8" and "Boat". Without logs or a match the empty
  // array leaves them undefined, and the detail falls back to "Reading the …".
  const [, current, total, name] = /\b(\d+)\/(\d+)(?:: (.*))?$/s.exec(job.logs.at(-1)?.message ?? '') ?? [];
  return (
    <JobProgress
      title={title}
      percent={job.progress}
      detail={current ? `${current} of ${total} ${noun}${name ? ` · ${name}` : ''}` : `Reading the ${noun}…`}
      isStopping={job.status === 'cancelling'}
      onStop={() => attempt('The import was not stopped', () => cancelJob(job.id))}
    />
  );
}
