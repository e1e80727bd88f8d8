import { loadAnswer } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import type { ProjectCategory } from '#shared/projects/projects.js';
import { CATEGORIES_PATH, regenerateSummary, SUMMARY_CHECK_MS } from './use-categories.js';

/** The dialog closes once the notes are saved, and what models are told of them is decided only afterwards. */
export async function followSummingUp(id: string): Promise<void> {
  const category = await waitForSummary(id);
  if (category?.contextSummaryStatus !== 'failed') return;
  const { name, contextSummary } = category;
  const consequence = contextSummary
    ? 'Chats still get the summary of before.'
    : 'Chats are told nothing of them until one does.';
  const tryAgain = async () => {
    await regenerateSummary(id);
    void followSummingUp(id);
  };
  showToast(
    `The notes of “${name}” are saved, but no model could sum them up. ${consequence}`,
    15_000,
    'warning',
    { label: 'Try again', onClick: () => void attempt('The notes were not summed up', tryAgain) },
  );
}

async function waitForSummary(id: string): Promise<ProjectCategory | undefined> {
  for (;;) {
    await new Promise((resolve) => setTimeout(resolve, SUMMARY_CHECK_MS));
    // Without an answer nobody knows yet how it ended.
    const categories = await loadAnswer<ProjectCategory[]>(CATEGORIES_PATH).catch(() => null);
    const category = categories?.find((each) => each.id === id);
    if (categories && category?.contextSummaryStatus !== 'generating') return category;
  }
}
