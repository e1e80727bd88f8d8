/*
 * Puts together the screen from which background work is started, followed and set up. The jobs
 * and processing objects are each created once at the top and handed down, so that the cards given
 * them tell of the same state. The schedule, the Dream Cycle settings and the consent decide what
 * the description promises for the night. Until the first load is over, a loading state takes the
 * place of the cards. The button at the top counts what is pending, asks for agreement and only
 * then starts a job.
 */
import { reloadAnswers, useAnswer, useFirstLoad } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { RetryNotice } from '#lib/ui/retry-notice.js';
import { Screen } from '#lib/ui/screen.js';
import { LoadingState } from '#lib/ui/states.js';
import { formatScheduleTime } from '#lib/words/format-times.js';
import { findPending } from '#lib/work/memory-digest.js';
import type { NightlySchedule } from '#shared/jobs/nightly.js';
import { DIGEST_AGE_DAYS } from '#shared/memory/consolidation.js';
import type { DreamSettings } from '#shared/memory/dream-cycle.js';
import { agreeToRequests } from './agree-to-requests.js';
import { JobConsole } from './jobs/job-console.js';
import { HISTORY_PATH, JobHistory } from './jobs/job-history.js';
import { RunningJobs } from './jobs/running-jobs.js';
import { type Jobs, useJobs } from './jobs/use-jobs.js';
import { DreamCycleCard } from './runs/dream-cycle-card.js';
import { MemoryDigestCard } from './runs/memory-digest-card.js';
import { LAST_DIGEST_PATH } from './runs/new-memos.js';
import { SmartConnectionsCard } from './runs/smart-connections-card.js';
import { TopicsCard } from './runs/topics-card.js';
import { ArchiveCard } from './settings/archive-card.js';
import { ConsentNotice } from './settings/consent-notice.js';
import { ProcessingCard } from './settings/processing-card.js';
import { SCHEDULE_PATH, ScheduleCard } from './settings/schedule-card.js';
import { useProcessing } from './settings/use-processing.js';

/** The next night is planned a while after the start. */
const SCHEDULE_POLL_MS = 10_000;

/** A part of what otherwise happens at night: a digest leads on to the connections and the Dream Cycle. */
function RunNow({ jobs }: { jobs: Jobs }) {
  // One attempt spans the count, the question and the start, so the button is busy from the press
  // until the user has answered.
  const { attempt, isRunning } = useAttempts();
  const start = () =>
    attempt('The work was not started', async () => {
      // The count and the job get the same options, so the number that the user agrees to belongs
      // to the same age limit as the work.
      const options = { olderThanDays: DIGEST_AGE_DAYS.byHand };
      const { requests } = await findPending(options);
      // Only the next run counts, not all that is pending. Up to 25 requests pass without a
      // question. A no simply ends the attempt: no job is started and no failure is told.
      if (await agreeToRequests(requests.nextRun)) {
        await jobs.start('/api/jobs/start', { type: 'consolidation-write', options });
      }
    });
  // A running job of whatever type blocks this button, not just another digest.
  return (
    <Button look="primary" isBusy={isRunning()} disabled={jobs.running.length > 0} onClick={start}>
      Begin tonight’s work
    </Button>
  );
}

/** The work that nobody watches: what it does, how to start it by hand, and who may do it when. */
export function BackgroundTasksView() {
  const jobs = useJobs();
  const processing = useProcessing();
  // This stays undefined until the first answer. The conditions below take that as neither on nor
  // off, so nothing is said of the night too early.
  const schedule = useAnswer<NightlySchedule>(SCHEDULE_PATH, { everyMs: SCHEDULE_POLL_MS }).data;
  const isDreaming = useAnswer<DreamSettings>('/api/jobs/dream/settings').data?.enabled === true;
  // What came of the last runs stands between the buttons, which would move under the pointer.
  const isDigestLoading = useAnswer(LAST_DIGEST_PATH).isLoading;
  // Only the loading flag matters here. JobHistory reads the entries under the same constant, so
  // the wait covers just what it is going to show.
  const isHistoryLoading = useAnswer(HISTORY_PATH).isLoading;
  // Whether it has to ask for something stands above all else.
  const isFirstLoad = useFirstLoad(processing.isLoading || isDigestLoading || isHistoryLoading);
  // Both answers must be there and favourable. While the consent is unknown, the comparison with
  // false fails, and no time is promised.
  const isNightly = schedule?.enabled === true && processing.consent?.required === false;
  // If the schedule is on but consent is still required, the description ends after its first
  // sentence: it names no next time, and does not say that the night is turned off either.
  return (
    <Screen
      title="Background Tasks"
      description={
        <>
          What Kestrelbay makes of your memories while you are not watching.
          {isNightly && schedule.scheduledAt && <> Next time: {formatScheduleTime(schedule.scheduledAt)}.</>}
          {isNightly &&
            (isDreaming
              ? ' A night sums up old memories, makes them findable and sets aside what is worth nothing.'
              : ' A night sums up old memories and makes them findable.')}
          {schedule?.enabled === false && ' At night, it does nothing: that is turned off.'}
        </>
      }
      actions={<RunNow jobs={jobs} />}
    >
      {isFirstLoad ? (
        <LoadingState />
      ) : (
        <>
          <ConsentNotice processing={processing} />
          {jobs.error && (
            <RetryNotice onRetry={() => void reloadAnswers('/api/')}>
              What runs now is not known. {jobs.error}
            </RetryNotice>
          )}
          <RunningJobs jobs={jobs} />
          <div className="grid grid-cols-1 items-start gap-6 @5xl:grid-cols-[minmax(0,1fr)_24rem]">
            <div className="flex min-w-0 flex-col gap-8">
              <div className="divide-y divide-line rounded-lg border border-line bg-panel">
                <MemoryDigestCard jobs={jobs} />
                <SmartConnectionsCard jobs={jobs} />
                <DreamCycleCard jobs={jobs} />
                <TopicsCard />
              </div>
              <JobHistory jobs={jobs} />
              <JobConsole lines={jobs.consoleLines} />
            </div>
            <div className="flex min-w-0 flex-col gap-6">
              <ScheduleCard />
              <ProcessingCard processing={processing} />
              <ArchiveCard />
            </div>
          </div>
        </>
      )}
    </Screen>
  );
}
