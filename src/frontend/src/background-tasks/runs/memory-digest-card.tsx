/*
 * Shows the digest as a row of work and offers several ways to start it: the usual run, a preview,
 * a search for what is left, and a run over everything in the chosen range. A search fills found,
 * which brings up the button that queues exactly those groups; editing either limit or queueing
 * them empties it again. Runs that would ask a model first state their number of requests and go
 * on only if the user agrees. Progress and results are written to the shared jobs object.
 */
import { useState } from 'react';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { NumberField } from '#lib/ui/number-field.js';
import { digestJob, findPending, queueDigest } from '#lib/work/memory-digest.js';
import { JOB_NAMES } from '#shared/jobs/job-names.js';
import { DIGEST_AGE_DAYS, type PendingGroups } from '#shared/memory/consolidation.js';
import { agreeToRequests } from '../agree-to-requests.js';
import type { Jobs } from '../jobs/use-jobs.js';
import { pluralOf } from './counts.js';
import { LastDigest } from './last-digest.js';
import { WorkRow } from './work-row.js';

const START_PATH = '/api/jobs/start';
const PENDING_PATH = '/api/jobs/consolidation/pending';
/**
 * Goes along only with the groups queued by hand; the digests started directly name no such limit
 * here.
 */
const MAX_PER_GROUP = 200;

/**
 * One name for each button, so that isRunning marks just the one that was pressed as busy.
 */
type Action = 'preview' | 'run' | 'scan' | 'queue' | 'all';

/** Sums up old memories, month by month. */
export function MemoryDigestCard({ jobs }: { jobs: Jobs }) {
  const [olderThanDays, setOlderThanDays] = useState(DIGEST_AGE_DAYS.byHand);
  // Null stands for no limit, which the field shows as its placeholder.
  const [newerThanDays, setNewerThanDays] = useState<number | null>(null);
  const [found, setFound] = useState<PendingGroups | null>(null);
  // Nothing here sets it back to false, so the counted line stays for as long as the card is
  // mounted.
  const [isPreviewed, setIsPreviewed] = useState(false);
  // Asked for anew when a job has ended, so it stays true after a digest.
  const preview = useAnswer<PendingGroups>(
    isPreviewed ? `${PENDING_PATH}?olderThanDays=${DIGEST_AGE_DAYS.byHand}` : null,
  );
  const { attempt, isRunning } = useAttempts<Action>();
  // The field holds a missing limit as null, but the range passes it on as undefined, as if it had
  // been left out.
  const range = { olderThanDays, newerThanDays: newerThanDays ?? undefined };
  // Empty until a search has answered, which also keeps the button for summing them up hidden.
  const pending = found?.pending ?? [];

  const work = (name: Action, task: () => Promise<unknown>) =>
    attempt('The memories could not be gone through', task, name);
  const start = (name: Action, body: object, count?: () => Promise<number>) =>
    attempt(
      'The digest was not started',
      async () => {
        // Without a count, as for the preview, the job starts at once. With one, the count is
        // fetched first and the user is asked. A refusal just ends the task without throwing, so
        // nothing is started and it is not treated as a failure.
        if (!count || (await agreeToRequests(await count()))) await jobs.start(START_PATH, body);
      },
      name,
    );

  const scan = async () => {
    const answer = await findPending(range);
    setFound(answer);
    jobs.write({
      message: `[scan] ${answer.pending?.length ?? 0} groups pending (of ${answer.totalGroups ?? 0}), ${answer.totalCandidates ?? 0} total candidates`,
    });
  };

  const queue = async () => {
    // A refusal returns before anything is queued and leaves found in place, so the groups can
    // still be queued later.
    if (found && !(await agreeToRequests(found.requests.all))) return;
    const groupKeys = pending.map(({ key }) => key);
    // The keys come from the last search and go out with the current range, which is why change()
    // drops found as soon as a limit is edited.
    const answer = await queueDigest(groupKeys, { ...range, maxItemsPerGroup: MAX_PER_GROUP });
    jobs.write({ message: `[queue] created ${answer.jobs.length} jobs for ${groupKeys.length} groups` });
    // Reached only after the queueing has succeeded. If it throws, found and its button remain for
    // another try.
    setFound(null);
    await reloadAnswers('/api/jobs');
  };

  // Wraps a setter so that each commit also empties found. The comma after Value is needed in a
  // TSX file, where the parser would otherwise take the type parameter for a tag.
  const change = <Value,>(set: (value: Value) => void) => {
    // What was found lies in another range.
    return (value: Value) => {
      set(value);
      setFound(null);
    };
  };

  return (
    <WorkRow
      title={JOB_NAMES['consolidation-write']}
      purpose={`Sums up old memories in memos, month by month, and makes these findable: those older than ${DIGEST_AGE_DAYS.byHand} days when you run it, those older than ${DIGEST_AGE_DAYS.byItself} days when it runs by itself. The memories themselves stay.`}
      last={<LastDigest />}
      isStarting={isRunning('run')}
      isRunning={jobs.isBusyWith('consolidation-write')}
      onRun={() => {
        // The main button ignores the limits in the options and uses the usual age alone. It
        // therefore asks about requests.nextRun, the cost of one run, where summing up everything
        // asks about requests.all for the chosen range.
        const usual = { olderThanDays: DIGEST_AGE_DAYS.byHand };
        return start('run', digestJob(usual), async () => (await findPending(usual)).requests.nextRun);
      }}
      options={
        <>
          <div className="grid grid-cols-2 gap-3">
            <NumberField
              label="Older than (days)"
              range={{ min: 0, max: 36_500 }}
              value={olderThanDays}
              onCommit={change(setOlderThanDays)}
            />
            <NumberField
              label="Not older than (days)"
              placeholder="No limit"
              range={{ min: 1, isZeroNone: true }}
              value={newerThanDays}
              whenEmpty={null}
              onCommit={change(setNewerThanDays)}
            />
          </div>
          <div className="flex flex-wrap items-center gap-2">
            <Button
              size="small"
              isBusy={isRunning('preview')}
              title="Counts what there is to sum up, and changes nothing"
              onClick={() => {
                // Turns the path of the preview answer from null into a real one, so the line
                // below the row appears while the dry run is being started.
                setIsPreviewed(true);
                return start('preview', { type: 'consolidation-dryrun' });
              }}
            >
              Preview
            </Button>
            <Button size="small" isBusy={isRunning('scan')} onClick={() => work('scan', scan)}>
              Find what is left
            </Button>
            {pending.length > 0 && (
              <Button size="small" isBusy={isRunning('queue')} onClick={() => work('queue', queue)}>
                Sum them up
              </Button>
            )}
            <Button
              size="small"
              isBusy={isRunning('all')}
              onClick={() =>
                start(
                  'all',
                  digestJob({ ...range, processAllGroups: true }),
                  async () => (await findPending(range)).requests.all,
                )
              }
            >
              Sum up everything
            </Button>
          </div>
          {found && (
            <p role="status" className="text-ink-soft text-sm">
              {describePending(found)}
            </p>
          )}
        </>
      }
    >
      {isPreviewed && (
        <p role="status" className="text-ink-soft text-sm">
          {preview.data ? describePending(preview.data) : (preview.error ?? 'Counting…')}
        </p>
      )}
    </WorkRow>
  );
}

function describePending({ pending, requests }: PendingGroups): string {
  // Adds up the memories, not the groups: two groups of 12 and 30 give 42. The starting value of 0
  // lets an empty list through and leads to the sentence that all is done.
  const count = pending.reduce((sum, { size }) => sum + size, 0);
  return count === 0
    ? 'All of them are summed up.'
    : `Still to be summed up: ${pluralOf(count, 'memory', 'memories')}. That takes about ${pluralOf(requests.all, 'request')} to a model.`;
}
