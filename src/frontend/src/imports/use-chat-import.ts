/*
 * Merges two sources into one view of an import: the work list of this window and the job that the
 * server reports. While either runs, there is progress and no outcome; afterwards the window's own
 * work is described if there is any, and otherwise the job. Stopping follows the same preference.
 */
import { attempt } from '#lib/server/use-attempts.js';
import { countOf } from '#lib/words/count-of.js';
import type { ChatService } from './chat-services.js';
import { cancelJob, type ImportJob, isUnderWay, useImportJob } from './import-jobs.js';
import { describeChats, describeChatWork, describeNothing, type Outcome } from './outcome.js';
import { describePlace } from './work-progress.js';

/** How the last import from a service goes or went, also one that was begun in another window. */
export function useChatImport({ name, imports, jobTypes }: ChatService) {
  const work = imports.useWork();
  const job = useImportJob(jobTypes);
  const runningJob = job && isUnderWay(job) ? job : null;
  // Both are asked because they need not overlap: the list may run while a file is still being
  // handed over, and a job may run with no work in this window.
  const isRunning = Boolean(work?.isRunning || runningJob);
  return {
    isRunning,
    isStopping: work?.isRunning ? work.isStopping : runningJob?.status === 'cancelling',
    place: work?.isRunning ? describePlace(work) : undefined,
    percent: runningJob?.progress,
    detail: runningJob ? tellProgress(runningJob) : 'Handing over the file…',
    stop: () => {
      // Own work is stopped through its list, which also knows of the steps; a job from elsewhere
      // can just be cancelled by its id.
      if (work?.isRunning) imports.stop();
      else if (runningJob) void attempt('The import was not stopped', () => cancelJob(runningJob.id));
    },
    outcome: isRunning ? null : work ? describeChatWork(work, name) : job && describeJob(job, name),
  };
}

/** From "Processing conversation 12/340: Boat knot" or "12/340". */
function tellProgress({ logs }: ImportJob): string {
  // Takes the counter from the end of the last log line; without a match the title and numbers are
  // undefined, and a general sentence stands in.
  const [, current, total, title] = /\b(\d+)\/(\d+)(?:: (.*))?$/s.exec(logs.at(-1)?.message ?? '') ?? [];
  if (!current) return 'Looking through the export…';
  return `${current} of ${countOf(Number(total), 'conversation')}${title ? ` · ${title}` : ''}`;
}

function describeJob({ result, error }: ImportJob, service: string): Outcome {
  if (!result) return describeNothing([error ?? 'The import was broken off.'], false);
  // Their texts went to the window that had begun the import.
  const unread = result.errors ?? 0;
  // Just the number of errors is known here, so 3 of them become one line, "3 parts of the export
  // that could not be read".
  const problems = unread > 0 ? [`${countOf(unread, 'part')} of the export that could not be read`] : [];
  return describeChats(result, problems, { service, isStopped: result.cancelled === true });
}
