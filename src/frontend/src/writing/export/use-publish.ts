/*
 * Publishes the open piece after a confirmation, then shows a toast whose button opens the new
 * page. `runStep` runs `publish`, which saves, posts to the server and returns the piece.
 */
import { confirm } from '#lib/window/confirm.js';
import { openView, useNavigation } from '#lib/window/navigation.js';
import { showToast } from '#lib/window/toast.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { PublishAnswer } from '#shared/writing/writing-sources.js';
import { useWriting } from '../state/use-writing.js';
import { askWriting, PIECES } from '../state/writing-requests.js';

/** Copies the open piece into the notebook, after asking. Each time makes a new page. */
export function usePublish() {
  const writing = useWriting();

  // Carries the page's id from `publish` to the toast, as `publish` returns the piece alone. Both
  // functions come from the same call of the hook and so share this variable.
  let pageId = '';

  async function publish({ id }: WritingPiece): Promise<WritingPiece> {
    // The request carries an id and a domain but no text, so the draft has to be saved before it.
    if (!(await writing.saveAll())) throw new Error('Failed to save draft before publishing');
    const { piece, page } = await askWriting<PublishAnswer>(`${PIECES}/${id}/publish-to-notebook`, {
      failure: 'Publish failed',
      body: { domain: 'Writing' },
    });
    pageId = page.id;
    return piece;
  }

  return async function publishToNotebook(): Promise<void> {
    const title = writing.readPiece()?.title.trim() || 'Untitled';
    const isWanted = await confirm({
      title: 'Publish to the notebook?',
      message: `Publish "${title}" to your Notebook under the "Writing" domain? You can edit the page after.`,
      confirmLabel: 'Publish',
    });
    if (isWanted && (await writing.runStep('publish', publish, { failure: 'Publish failed' }))) {
      showToast('Published to the notebook', 8000, 'success', {
        label: 'Open it',
        onClick() {
          useNavigation.setState({ initialPageId: pageId });
          openView('notebook');
        },
      });
    }
  };
}
