import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import type { ProjectCategory } from '#shared/projects/projects.js';
import { regenerateSummary, useCategories } from './use-categories.js';

/** What a model has made of the notes, as the last save left them. */
export function CategorySummary({ category }: { category: ProjectCategory }) {
  const { data } = useCategories();
  const { attempt, isRunning } = useAttempts();
  const { id, contextSummary, contextSummaryStatus, contextSummaryError } =
    data?.find(({ id }) => id === category.id) ?? category;

  const retry = () => attempt('The notes were not summed up', () => regenerateSummary(id));

  if (contextSummaryStatus === 'generating') {
    return (
      <p role="status" className="mt-3 text-ink-faint text-sm">
        A model is summing up the notes…
      </p>
    );
  }
  return (
    <div className="mt-3 flex flex-col gap-3">
      {contextSummaryStatus === 'failed' && (
        <Notice
          tone="warning"
          action={
            <Button size="small" isBusy={isRunning()} onClick={retry}>
              Try again
            </Button>
          }
        >
          The notes are saved, but no model could sum them up.
          {contextSummary && ' Chats still get the summary of before.'}
          {contextSummaryError && <p className="mt-1">{contextSummaryError}</p>}
        </Notice>
      )}
      {contextSummary && (
        <details>
          <summary className="cursor-pointer text-ink-soft text-sm">What models are told</summary>
          <p className="mt-2 whitespace-pre-wrap break-words text-ink-soft text-sm">{contextSummary}</p>
        </details>
      )}
    </div>
  );
}
