import { JobProgress } from '#lib/ui/job-progress.js';
import { isUnderWay, useImportJob } from '../import-jobs.js';
import { stopXImport, X_JOBS } from './x-imports.js';

/** Shows only while tweets are imported, whoever has begun it. */
export function XImportProgress() {
  const job = useImportJob(X_JOBS);
  if (!job || !isUnderWay(job)) return null;
  return (
    <JobProgress
      title="Import from X"
      detail={job.logs.at(-1)?.message ?? 'Looking for your tweets…'}
      // X does not tell how many there are.
      percent={job.type === 'import-twitter-archive' ? job.progress : undefined}
      onStop={stopXImport}
      isStopping={job.status === 'cancelling'}
    />
  );
}
