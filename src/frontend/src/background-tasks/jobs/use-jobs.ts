import { useEffect, useRef, useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { loadAnswer, reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import { nameJobType } from '#shared/jobs/job-names.js';
import { hasEnded, type JobList, type JobStreamEvent, type StartedJob } from '#shared/jobs/jobs.js';
import { isAtWork } from './find-phase.js';
import { addLine, describeEvent, type JobLine } from './job-lines.js';
import { useJobEvents } from './use-job-events.js';

const JOBS_PATH = '/api/jobs';
const LOOK_AGAIN_MS = 2000;
const CHAINED_AFTER_MS = 300;
const FORGOTTEN_AFTER_MS = 5000;
const FAILURE_SHOWN_MS = 10_000;

export type Jobs = ReturnType<typeof useJobs>;

/** The background jobs with what they write, and the console, which follows the job that was started here last. */
export function useJobs() {
  const { data, error } = useAnswer<JobList>(JOBS_PATH, { everyMs: LOOK_AGAIN_MS });
  const [activeId, setActiveId] = useState<string | null>(null);
  const [isFirstAnswer, setIsFirstAnswer] = useState(true);
  const [consoleLines, setConsoleLines] = useState<JobLine[]>([]);
  const [logs, setLogs] = useState<Record<string, JobLine[]>>({});

  const running = data?.jobs.filter((job) => !hasEnded(job)) ?? [];
  const current = running.find(isAtWork) ?? null;
  if (data && isFirstAnswer) {
    setIsFirstAnswer(false);
    setActiveId((id) => id ?? data.jobs.find(({ status }) => status === 'running')?.id ?? null);
  }

  const write = (line: Omit<JobLine, 'ts'>) => setConsoleLines((lines) => addLine(lines, line));

  useJobEvents(activeId, {
    onEvent(event, isFirst) {
      addEvent(activeId!, event, isFirst);
      if (isFirst) setConsoleLines((lines) => lines.filter(({ jobId }) => jobId !== activeId));
      write({ ...describeEvent(event), jobId: activeId! });
      // Its row may lie further down.
      if (event.type === 'done' && event.error && active) {
        showToast(`${nameJobType(active.type)} failed: ${event.error}`, FAILURE_SHOWN_MS, 'error');
      }
      if (event.type === 'done')
        setTimeout(() => void tellOfChained(activeId!).catch(() => {}), CHAINED_AFTER_MS);
    },
    onBreak: () => write({ message: '[stream closed]', jobId: activeId! }),
  });

  const otherId = current && current.id !== activeId ? current.id : null;
  useJobEvents(otherId, { onEvent: (event, isFirst) => addEvent(otherId!, event, isFirst) });

  function addEvent(id: string, event: JobStreamEvent, isFirst: boolean): void {
    const line = describeEvent(event);
    setLogs((all) => ({ ...all, [id]: addLine((!isFirst && all[id]) || [], line) }));
    if (event.type === 'done') void reloadList();
  }

  /** Some jobs start another one when they end. */
  async function tellOfChained(id: string) {
    const { jobs: known } = await loadAnswer<JobList>(JOBS_PATH);
    const chained = known.find((job) => job.type === 'embed-index' && job.status === 'running');
    if (chained && chained.id !== id) write({ message: `chained job started → embed-index (${chained.id})` });
  }

  // Short jobs end before anybody listens, so the list tells. What they have changed is shown under addresses that begin
  // so: their summaries, the history, the statistics.
  const endedCount = data?.jobs.filter(hasEnded).length;
  const knownEndedCount = useRef(endedCount);
  useEffect(() => {
    const isFirst = knownEndedCount.current === undefined;
    if (endedCount !== knownEndedCount.current && !isFirst) void reloadAnswers(`${JOBS_PATH}/`);
    knownEndedCount.current = endedCount;
  }, [endedCount]);

  const active = data?.jobs.find(({ id }) => id === activeId);
  const isActiveOver = active !== undefined && hasEnded(active);
  useEffect(() => {
    if (!isActiveOver) return;
    const timer = setTimeout(() => setActiveId(null), FORGOTTEN_AFTER_MS);
    return () => clearTimeout(timer);
  }, [isActiveOver]);

  return {
    /** Those that are at work, and those that wait for them. */
    running,
    /** The one that works, or would if it were not paused. */
    current,
    isBusyWith: (type: string) => running.some((job) => job.type === type),
    /** The ids of the jobs of which the server still has all that they have written. */
    knownIds: new Set(data?.jobs.map(({ id }) => id)),
    error,
    logs,
    consoleLines,
    write,
    /** Resolves once the job has begun, or was under way already. */
    async start(path: string, body: object): Promise<void> {
      const { job } = await sendJson<StartedJob>('POST', path, body);
      setActiveId(job.id);
      showToast(`${nameJobType(job.type)} is running`);
      await reloadList();
    },
    async act(id: string, action: 'pause' | 'resume' | 'cancel'): Promise<void> {
      await attempt(`The job did not ${action}`, () =>
        sendJson('POST', `${JOBS_PATH}/${encodeURIComponent(id)}/${action}`),
      );
      await reloadList();
    },
  };
}

/** Loads the list of jobs. Should that fail, the list is asked for again soon. */
function reloadList(): Promise<unknown> {
  return loadAnswer(JOBS_PATH).catch(() => {});
}
