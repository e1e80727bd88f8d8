import type { Errand } from '../work/use-errand.js';
import { JobProgress, type JobProgressProps } from './job-progress.js';

type ErrandProgressProps = Pick<JobProgressProps, 'title' | 'detail' | 'percent'> & { errand: Errand };

/** Shows only while the errand runs, and can end it in all windows. */
export function ErrandProgress({ errand, ...progress }: ErrandProgressProps) {
  if (!errand.isRunning) return null;
  return <JobProgress {...progress} isStopping={errand.isStopping} onStop={() => void errand.stop()} />;
}
