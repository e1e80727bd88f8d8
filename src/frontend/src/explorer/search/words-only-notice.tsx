import { sendJson } from '#lib/server/api.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { hasEnded, type JobDetail, type JobList } from '#shared/jobs/jobs.js';

const LOOK_AGAIN_MS = 2000;

/** Tells why a search has found only what holds its very words, and how far the work is that will change this. */
export function WordsOnlyNotice() {
  const { data, reload } = useAnswer<JobList>('/api/jobs', { everyMs: LOOK_AGAIN_MS });
  const { attempt, isRunning } = useAttempts();

  const job = data?.jobs.findLast(({ type }) => type === 'embed-index');
  const failedPath = job?.status === 'failed' ? `/api/jobs/${encodeURIComponent(job.id)}` : null;
  const failure = useAnswer<JobDetail>(failedPath).data?.job.error;
  // The next search is one by meaning, or there is nothing that it could find.
  if (!data || job?.status === 'completed') return null;

  const prepare = () =>
    attempt('Search by meaning could not be prepared', async () => {
      await sendJson('POST', '/api/jobs/embed-index', {});
      await reload();
    });

  const isUnderWay = job && !hasEnded(job);
  return (
    <div className="flex items-center gap-3 px-3 py-2 text-ink-faint text-xs">
      <p className="min-w-0 flex-1 truncate" title={failure ?? undefined}>
        {isUnderWay
          ? `Search by meaning is being prepared: ${job.progress} %`
          : failure
            ? `Search by meaning could not be prepared: ${failure}`
            : 'Found by their words, not yet by meaning'}
      </p>
      {!isUnderWay && (
        <Button size="small" look="quiet" isBusy={isRunning()} onClick={prepare}>
          {failure ? 'Try again' : 'Prepare it'}
        </Button>
      )}
    </div>
  );
}
