import { useState } from 'react';
import type { ProjectCategory } from '../../../../shared/projects.js';
import { errorMessage } from '../../../../shared/unknown-values.js';
import { sendJson } from '../../lib/api.js';
import { showToast } from '../../lib/toast.js';
import { Button } from '../../lib/ui/button.js';
import { Notice } from '../../lib/ui/notice.js';
import { reloadProjects, useCategories } from './use-categories.js';

/** What a model has made of the notes, as the last save left them. */
export function CategorySummary({ category }: { category: ProjectCategory }) {
  const { data } = useCategories();
  const [isAsking, setIsAsking] = useState(false);
  const { id, contextSummary, contextSummaryStatus } = data?.find(({ id }) => id === category.id) ?? category;

  const retry = async () => {
    setIsAsking(true);
    try {
      await sendJson('POST', `/api/projects/categories/${encodeURIComponent(id)}/regenerate-summary`);
      await reloadProjects();
    } catch (error) {
      showToast(errorMessage(error), 5000, 'error');
    }
    setIsAsking(false);
  };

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
            <Button size="small" isBusy={isAsking} onClick={() => void retry()}>
              Try again
            </Button>
          }
        >
          The notes are saved, but no model could sum them up.
          {contextSummary && ' Chats still get the summary of before.'}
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
