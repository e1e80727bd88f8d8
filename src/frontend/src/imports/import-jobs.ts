/*
 * Watches, finds and cancels the import jobs of the server. Watching takes two requests, each
 * repeated every second: the list gives the id of the job, and the id leads to its details and
 * result.
 */
import { getJson, sendJson } from '#lib/server/api.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { hasEnded, type JobDetail, type JobList, type ListedJob } from '#shared/jobs/jobs.js';
import type { ChatCounts } from './outcome.js';

export type ImportJob = JobDetail['job'] & {
  /** The number of errors stands for their texts. */
  result: (ChatCounts & { errors?: number; cancelled?: true }) | null;
};

const LOOK_AGAIN_MS = 1000;

export function isUnderWay(job: ListedJob): boolean {
  return !hasEnded(job);
}

/** The newest import of these types since Kestrelbay was started, whichever window has begun it. */
export function useImportJob(types: readonly string[]): ImportJob | null {
  const { data } = useAnswer<JobList>('/api/jobs', { everyMs: LOOK_AGAIN_MS });
  // Relies on newer jobs standing later in the list. Ended ones count too, so a finished import
  // still gives its result.
  const listed = data?.jobs.findLast(({ type }) => types.includes(type));
  const path = listed ? `/api/jobs/${listed.id}` : null;
  const { data: answer } = useAnswer<{ job: ImportJob }>(path, { everyMs: LOOK_AGAIN_MS });
  return answer?.job ?? null;
}

export async function findRunningJob(types: readonly string[]): Promise<ListedJob | undefined> {
  const { jobs } = await getJson<JobList>('/api/jobs');
  // Passes over ended jobs, unlike the hook above, since only one under way can be cancelled.
  return jobs.findLast((job) => types.includes(job.type) && isUnderWay(job));
}

export function cancelJob(id: string): Promise<unknown> {
  return sendJson('POST', `/api/jobs/${id}/cancel`);
}
