/*
 * Shows one earlier chat, either as a row that opens it or as the question whether to delete it.
 * The parent decides which through `isConfirming` and learns of each click through the callbacks.
 * `describe` puts together the line of facts below the title.
 */
import { Trash2 } from 'lucide-react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { joinFacts } from '#lib/words/join-facts.js';
import type { OverlayConversationSummary } from '#shared/lumora/lumora-chat.js';
import { toTypedPreview } from '#shared/markdown/plain-text.js';
import { viewLabel } from '../../../app/views.js';
import { formatChatTime } from '../formats.js';

/**
 * Further views are only counted, which keeps the facts short.
 */
const SHOWN_VIEWS = 3;

type LumoraChatHistoryRowProps = {
  conversation: OverlayConversationSummary;
  /** The user is asked whether it may go. */
  isConfirming: boolean;
  onOpen: () => void;
  onAskDelete: () => void;
  onConfirmDelete: () => Promise<void>;
  onCancelDelete: () => void;
};

export function LumoraChatHistoryRow({ conversation, isConfirming, ...actions }: LumoraChatHistoryRowProps) {
  // The fallback also covers a title of which the preview leaves nothing. The question and the
  // label of the delete button use the same text.
  const title = toTypedPreview(conversation.title) || 'Untitled chat';
  // The question replaces the whole row, so the chat cannot be opened by a click while it is being
  // asked.
  if (isConfirming) return <DeleteQuestion title={title} {...actions} />;
  // The browser may skip drawing rows out of sight, and the 4rem hold their place until their real
  // height is known. The `after` layer of the title button is stretched over this `relative` item;
  // the delete button is `relative` too, so that it lies above that layer and gets its own clicks.
  return (
    <li className="relative px-4 py-3 [contain-intrinsic-size:auto_4rem] [content-visibility:auto] hover:bg-raised/50">
      <div className="flex items-center gap-3">
        <button
          type="button"
          onClick={actions.onOpen}
          // All of the row is the button, but for the one to delete.
          className="min-w-0 flex-1 truncate text-left outline-none after:absolute after:inset-0 focus-visible:after:outline-2 focus-visible:after:outline-sun focus-visible:after:-outline-offset-2"
        >
          {title}
        </button>
        <Button
          size="small"
          look="quiet"
          aria-label={`Delete ${title}`}
          className="relative"
          onClick={actions.onAskDelete}
        >
          <Trash2 aria-hidden />
          Delete
        </Button>
      </div>
      {conversation.excerpt && <p className="truncate text-ink-soft text-sm">{conversation.excerpt}</p>}
      <p className="text-ink-faint text-xs">{describe(conversation)}</p>
    </li>
  );
}

type DeleteQuestionProps = { title: string } & Pick<
  LumoraChatHistoryRowProps,
  'onConfirmDelete' | 'onCancelDelete'
>;

function DeleteQuestion({ title, onConfirmDelete, onCancelDelete }: DeleteQuestionProps) {
  // While the deletion runs, Delete shows as busy and Cancel is disabled.
  const { attempt, isRunning } = useAttempts();
  // Cancel has the focus from the start, so a hasty Enter deletes nothing. It also brings the
  // keyboard into this item, where Escape bubbles up to the handler.
  return (
    <li
      className="flex flex-wrap items-center gap-3 bg-bad/10 px-4 py-3"
      onKeyDown={(event) => event.key === 'Escape' && onCancelDelete()}
    >
      <div className="min-w-0 flex-1">
        <p className="truncate">{title}</p>
        <p className="text-ink-soft text-xs">
          Delete this conversation? This cannot be undone. Your memory forgets what was said in it, too.
        </p>
      </div>
      <Button
        size="small"
        look="danger"
        isBusy={isRunning()}
        onClick={() => attempt('The conversation was not deleted', onConfirmDelete)}
      >
        Delete
      </Button>
      <Button size="small" look="quiet" autoFocus disabled={isRunning()} onClick={onCancelDelete}>
        Cancel
      </Button>
    </li>
  );
}

/** When it was, how long it is and from where it was held. */
function describe({ updatedAt, createdAt, messageCount, viewsVisited }: OverlayConversationSummary): string {
  // Zero or negative for up to three views, and then no suffix is added.
  const rest = viewsVisited.length - SHOWN_VIEWS;
  // Five views give the first three labels and `, +2`; none at all gives an empty text.
  const views = viewsVisited.slice(0, SHOWN_VIEWS).map(viewLabel).join(', ') + (rest > 0 ? `, +${rest}` : '');
  // Only exactly one is singular: 0 gives `0 msgs`, 1 gives `1 msg`.
  const length = `${messageCount} msg${messageCount === 1 ? '' : 's'}`;
  // The last change goes before the creation, which is used only when there is no `updatedAt`.
  return joinFacts(formatChatTime(updatedAt || createdAt), length, views);
}
