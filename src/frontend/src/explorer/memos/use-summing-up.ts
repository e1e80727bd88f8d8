/*
 * Has the latest month of talks summed up and follows the jobs until the new memos can be listed
 * together. Starting looks up what is pending, asks the user and queues the jobs; after that, the
 * polled job list drives the effects. One effect reports a failure of jobs started here. The other
 * three lead the work state from a snapshot of memo ids, through a reload of the list, to a
 * message about what was added, and they also respond to jobs of this type that were started
 * elsewhere.
 */
import { useEffect, useMemo, useState } from 'react';
import { getJson } from '#lib/server/api.js';
import { NO_MODEL_YET } from '#lib/server/explain-failure.js';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { toastFailure, useAttempts } from '#lib/server/use-attempts.js';
import { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import { confirm } from '#lib/window/confirm.js';
import { showToast } from '#lib/window/toast.js';
import { raise } from '#lib/window/window-events.js';
import { countOf } from '#lib/words/count-of.js';
import { formatMonth } from '#lib/words/format-times.js';
import { nameModel } from '#lib/words/model-names.js';
import { queueDigest } from '#lib/work/memory-digest.js';
import { hasEnded, type JobDetail, type JobList } from '#shared/jobs/jobs.js';
import type { CloudConsent } from '#shared/jobs/nightly.js';
import type { PendingGroups } from '#shared/memory/consolidation.js';
import type { Memo } from '#shared/memory/memos.js';
import { pickLatestTalks, tellOfTalks } from './pick-groups.js';

const JOBS = '/api/jobs';
const MEMOS = '/api/list-memos';
const JOB_TYPE = 'consolidation-write';
const LOOK_AGAIN_MS = 2000;
/** What was said today may still go on. */
const AGE = { olderThanDays: 1 };
const FAILURE = 'Your conversations could not be summed up';

/**
 * Has a model write memos of the latest month that has none, once the user has agreed. New ones come one by one: `shown` are
 * those that were there before, until all of them can be listed at once.
 */
export function useSummingUp(memos: readonly Memo[] | undefined) {
  const { attempt, isRunning } = useAttempts();
  const { data } = useAnswer<JobList>(JOBS, { everyMs: LOOK_AGAIN_MS });
  // False until the first job list has arrived.
  const isUnderWay = data?.jobs.some((job) => job.type === JOB_TYPE && !hasEnded(job)) ?? false;

  const { anyAvailable, loaded } = useProviderAvailability();

  /** The jobs that the user has started here, until they have ended. */
  const [started, setStarted] = useState<ReadonlySet<string> | null>(null);
  useEffect(() => {
    const ours = data?.jobs.filter(({ id }) => started?.has(id)) ?? [];
    // An empty list must be ruled out first, because every() is true for it. It occurs when
    // nothing was started here, or when the polled answer does not hold the new jobs yet.
    if (ours.length === 0 || !ours.every(hasEnded)) return;
    // Forgetting the jobs keeps a later answer of the poll from reporting the same failure again.
    setStarted(null);
    // One failed job is enough: if several failed, only the first is explained.
    const failed = ours.find(({ status }) => status === 'failed');
    if (failed) void tellWhy(failed.id);
  }, [data, started]);

  // Goes from null to a snapshot with isListed false, then to isListed true once the list was
  // loaded again after the jobs, and back to null. The ids in before are those of the memos that
  // were there when the work was noticed.
  const [work, setWork] = useState<{ before: ReadonlySet<string>; isListed: boolean } | null>(null);
  useEffect(() => {
    // The snapshot is taken once. Taken again after a reload midway, it would count new memos as
    // old ones.
    if (isUnderWay && memos && !work)
      setWork({ before: new Set(memos.map(({ id }) => id)), isListed: false });
  }, [isUnderWay, memos, work]);
  useEffect(() => {
    if (isUnderWay || !work || work.isListed) return;
    // If another job begins during the reload, the cleanup sets this and the result is passed
    // over. The snapshot stays, and the list is loaded again when that job has ended.
    let isOver = false;
    void reloadAnswers(MEMOS).then(() => !isOver && setWork({ ...work, isListed: true }));
    return () => {
      isOver = true;
    };
  }, [isUnderWay, work]);
  useEffect(() => {
    if (!work?.isListed || !memos) return;
    setWork(null);
    // With a and b in the snapshot and a, b and c in the list, only c is told of.
    const added = memos.filter(({ id }) => !work.before.has(id));
    if (added.length > 0) tellOf(added);
  }, [work, memos]);

  // During the work, c from such a list is left out here; once work is null again, all three are
  // shown.
  const shown = useMemo(
    () => (work && memos ? memos.filter(({ id }) => work.before.has(id)) : memos),
    [work, memos],
  );

  async function start(): Promise<void> {
    // Before the availability is loaded, a missing model is not yet known to be missing, so the
    // check is passed over.
    if (loaded && !anyAvailable) throw new Error(NO_MODEL_YET);
    // The same age is given to queueDigest below, so that the lookup and the jobs keep to one
    // limit.
    const query = new URLSearchParams({ olderThanDays: String(AGE.olderThanDays) });
    const { pending } = await getJson<PendingGroups>(`${JOBS}/consolidation/pending?${query}`);
    // Memos that are not loaded yet count as none, so no group is then taken for summed up on
    // their account.
    const latest = pickLatestTalks(pending, memos ?? []);
    if (!latest)
      return showToast(
        tellOfTalks(memos ?? [])
          ? 'All your conversations are summed up.'
          : 'There is nothing to sum up yet. What you say today can be summed up tomorrow.',
        6000,
      );
    const author = await getJson<CloudConsent>('/api/settings/background-cloud-consent');
    // Two groups of sizes 3 and 4 make 7 passages in the question.
    const count = latest.groups.reduce((sum, { size }) => sum + size, 0);
    await confirm({
      title: `Sum up ${formatMonth(latest.month)}?`,
      message: `${describeWork(author, count)} The conversations themselves stay as they are.`,
      confirmLabel: 'Sum up',
      work: async () => {
        const { jobs } = await queueDigest(
          latest.groups.map(({ key }) => key),
          AGE,
        );
        // The ids are kept before the job list is loaded again, so that the effect above can find
        // them in the new answer.
        setStarted(new Set(jobs.map(({ id }) => id)));
        await reloadAnswers(JOBS);
      },
    });
  }

  return {
    shown,
    isUnderWay,
    isStarting: isRunning(),
    start: () => void attempt(FAILURE, start),
  };
}

async function tellWhy(jobId: string): Promise<void> {
  // A failed lookup becomes a value instead of a rejection, so the user is told something either
  // way: the job's own error, or why it could not be fetched.
  const reason = await getJson<JobDetail>(`${JOBS}/${encodeURIComponent(jobId)}`).then(
    ({ job }) => new Error(job.error ?? ''),
    (lost: unknown) => lost,
  );
  toastFailure(reason, FAILURE);
}

/** Whoever reads something else by now goes on with it. */
function tellOf(added: readonly Memo[]): void {
  const message = added.length === 1 ? 'There is a new memo' : `There are ${added.length} new memos`;
  // With several new memos, the button leads to the first of them.
  const show = () => raise('kestrelbay:open-memos', { memo: added[0] });
  showToast(message, 10_000, 'success', { label: 'Show', onClick: show });
}

/**
 * Only localProcessing decides the wording. The model is named, and the cost mentioned, just where
 * the work is not done on this computer.
 */
function describeWork({ localProcessing, processingModel }: CloudConsent, count: number): string {
  const what = `${countOf(count, 'passage')} of your conversations`;
  return localProcessing
    ? `The model on this computer reads ${what} and writes memos of them. Nothing leaves it.`
    : `${nameModel(processingModel)} reads ${what} and writes memos of them, which costs a little.`;
}
