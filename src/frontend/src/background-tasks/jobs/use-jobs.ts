import { useEffect, useRef, useState } from 'react';
import { hasEnded, type JobList, type StartedJob } from '../../../../shared/jobs.js';
import { sendJson } from '../../lib/api.js';
import { nameFailure } from '../../lib/explain-failure.js';
import { showToast } from '../../lib/toast.js';
import { loadAnswer, reloadAnswers, useAnswer } from '../../lib/use-answer.js';
import { arrangeJobs, isAtWork } from './arrange-jobs.js';
import { addLine, describeEvent, type JobLine } from './job-lines.js';
import { nameJobType } from './job-names.js';
import { useJobStreams } from './use-job-streams.js';

const JOBS_PATH = '/api/jobs';
const LOOK_AGAIN_MS = 2000;
const CHAINED_AFTER_MS = 300;
const FORGOTTEN_AFTER_MS = 5000;

export type Jobs = ReturnType<typeof useJobs>;

/** The background jobs with what they write, and the console, which follows the job that was started here last. */
export function useJobs() {
  const { data, error } = useAnswer<JobList>(JOBS_PATH, { everyMs: LOOK_AGAIN_MS });
  const [activeId, setActiveId] = useState<string | null>(null);
  const [isFirstAnswer, setIsFirstAnswer] = useState(true);
  const [consoleLines, setConsoleLines] = useState<JobLine[]>([]);
  const [logs, setLogs] = useState<Record<string, JobLine[]>>({});

  const jobs = data && arrangeJobs(data.jobs);
  const current = jobs?.find(isAtWork) ?? null;
  if (data && isFirstAnswer) {
    setIsFirstAnswer(false);
    setActiveId((id) => id ?? data.jobs.find(({ status }) => status === 'running')?.id ?? null);
  }

  const write = (line: Omit<JobLine, 'ts'>) => setConsoleLines((lines) => addLine(lines, line));

  const watched = [...new Set([activeId, current?.id])].filter((id) => id != null);
  useJobStreams(watched, {
    onOpen: (id) => setLogs((all) => ({ ...all, [id]: [] })),
    onEvent(id, event) {
      const line = describeEvent(event);
      setLogs((all) => ({ ...all, [id]: addLine(all[id] ?? [], line) }));
      if (id === activeId) write(line);
      if (event.type !== 'done') return;
      void reloadList();
      if (id === activeId) setTimeout(() => void tellOfChained(id).catch(() => {}), CHAINED_AFTER_MS);
    },
    onBreak: (id) => id === activeId && write({ message: '[stream closed]' }),
  });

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
    /** Null until they are known. */
    jobs,
    total: data?.jobs.length ?? 0,
    error,
    current,
    logs,
    consoleLines,
    write,
    /** Gives whether the job has begun, or was under way already. */
    async start(path: string, body: object): Promise<boolean> {
      try {
        const { job } = await sendJson<StartedJob>('POST', path, body);
        setActiveId(job.id);
        showToast(`${nameJobType(job.type)} is running`);
      } catch (failure) {
        showToast(nameFailure(failure, 'The job was not started ({status})'), 6000, 'error');
        return false;
      }
      await reloadList();
      return true;
    },
    async act(id: string, action: 'pause' | 'resume' | 'cancel'): Promise<void> {
      await sendJson('POST', `${JOBS_PATH}/${encodeURIComponent(id)}/${action}`).catch((failure) =>
        showToast(nameFailure(failure, `The job did not ${action} ({status})`), 6000, 'error'),
      );
      await reloadList();
    },
  };
}

/** It is asked for again soon, whatever comes of this. */
function reloadList(): Promise<unknown> {
  return loadAnswer(JOBS_PATH).catch(() => {});
}
