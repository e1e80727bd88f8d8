/*
 * Starts, stops and describes imports from X, for the archive and the account alike. Each start
 * puts a single item on the shared `xImports` list, whose request lasts until the server has
 * finished. Then the answers under the X path are reloaded and the outcome is announced.
 */
import { sendJson } from '#lib/server/api.js';
import { explainReason } from '#lib/server/explain-failure.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { countOf } from '#lib/words/count-of.js';
import { createWorkList, type WorkState } from '#lib/work/work-list.js';
import type { TwitterArchiveImport, TwitterSync } from '#shared/imports/twitter-import.js';
import { announceOutcome } from '../chosen-tab.js';
import { cancelJob, findRunningJob } from '../import-jobs.js';
import { describeNothing, type Outcome } from '../outcome.js';

type XImport = TwitterSync | TwitterArchiveImport;

export const X_JOBS = ['import-twitter-archive', 'import-twitter-sync'];
export const X_PATH = '/api/imports/twitter';
export const xImports = createWorkList<XImport>();

export const importXArchive = (archiveDir: string) => run('Your X archive', 'archive', { archiveDir });
export const syncXAccount = () => run('Your X account', 'sync', { maxBatches: 50 });

async function run(name: string, route: string, body: object): Promise<void> {
  const work = await xImports.start([
    {
      name,
      run: async (signal) => {
        // Aborting the item cancels the job on the server. The request does not get the signal, so
        // it still waits for the answer, which can tell what was read until then.
        signal.addEventListener('abort', stopXImport);
        return sendJson<XImport>('POST', `${X_PATH}/${route}`, body);
      },
    },
  ]);
  await reloadAnswers(X_PATH);
  // `start` may give back no work, and then there is no outcome to announce.
  if (work) announceOutcome('x', 'X', describeXImport(work));
}

/** Stops the import, also one that another window has begun. */
export async function stopXImport(): Promise<void> {
  await attempt('The import was not stopped', async () => {
    // The job is looked up at the moment of stopping, as its ID is not kept here. If none runs any
    // more, nothing happens.
    const job = await findRunningJob(X_JOBS);
    if (job) await cancelJob(job.id);
  });
}

export function describeXImport({ results, failures, isStopping }: WorkState<XImport>): Outcome {
  // One result at most, since `run` starts the list with a single item.
  const [result] = results;
  const reasons = failures.map(({ reason }) => reason);
  if (!result) return describeNothing(reasons, isStopping);
  const { imported, skippedDuplicates, errors } = result;
  // Only one of the two kinds of result may have such a field, so a missing one counts as 0 and
  // its line is left out.
  const pictures = 'mediaStaged' in result ? result.mediaStaged : 0;
  const retweets = 'skippedRetweets' in result ? result.skippedRetweets : 0;
  // Errors alone are no failure: 0 new, 3 known and 1 error give “Nothing new” with the error
  // among the problems. Only 0 of everything with an error counts as failed.
  const hasFailed = imported + skippedDuplicates + retweets === 0 && errors.length > 0;
  return {
    headline: hasFailed
      ? 'Nothing was imported'
      : imported > 0
        ? countOf(imported, 'new tweet')
        : 'Nothing new',
    details: [
      isStopping && 'Stopped. What was read until then stays, and the next import goes on from there.',
      // Some of them may have been deleted since.
      skippedDuplicates > 0 &&
        `${countOf(skippedDuplicates, 'tweet is', 'tweets are')} known from an earlier import.`,
      retweets > 0 && `${countOf(retweets, 'retweet')} left out: they are other people’s words.`,
      pictures > 0 && `${countOf(pictures, 'picture or video', 'pictures and videos')} copied.`,
    ].filter((line) => line !== false),
    problems: errors.map(explainReason),
    hasFailed,
  };
}
