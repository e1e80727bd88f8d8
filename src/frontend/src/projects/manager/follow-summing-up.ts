import { attempt } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import { regenerateSummary, waitForSummaries } from './use-categories.js';

/** The dialog closes once the notes are saved, and what models are told of them is decided only afterwards. */
export async function followSummingUp(id: string): Promise<void> {
  const category = (await waitForSummaries()).find((each) => each.id === id);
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
