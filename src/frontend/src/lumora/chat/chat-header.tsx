/*
 * The title bar of the chat panel, which is also its drag handle. The pointer handlers in
 * `moveProps` sit on the whole header, and the group of buttons stops its own pointer presses so
 * that they do not start a drag. The buttons work on the shared conversation state and on the
 * panel's open state; only the reset of place and size is handed in, because the frame belongs to
 * the parent.
 */
import { History, PictureInPicture2, SquarePen, Sun, X } from 'lucide-react';
import { IconButton } from '#lib/ui/button.js';
import { useNavigation } from '#lib/window/navigation.js';
import { viewLabel } from '../../app/views.js';
import { startAnew } from './conversation/draft.js';
import { showChatFinder, useConversation } from './conversation/lumora-conversation.js';
import type { DragProps } from './frame/use-panel-frame.js';
import { closeLumoraChat } from './panel-open.js';

/** The user drags the panel by it. */
export function ChatHeader({ moveProps, onReset }: { moveProps: DragProps; onReset: () => void }) {
  // The header names the view the user is on, and the label is cut short before the buttons lose
  // room.
  const currentView = useNavigation((navigation) => navigation.currentView);
  // Kept in the conversation store because the panel reads it too, to swap the messages for the
  // finder. The button sets the opposite of what is shown.
  const isFinderShown = useConversation((conversation) => conversation.isFinderShown);
  // Off while an answer streams in and off for an empty conversation: two messages and no stream
  // allow it, two messages during a stream do not.
  const canStartAnew = useConversation(({ isStreaming, messages }) => !isStreaming && messages.length > 0);
  return (
    <header
      {...moveProps}
      className="flex shrink-0 cursor-move touch-none select-none items-center gap-1 border-line border-b py-1.5 pr-1.5 pl-3"
    >
      <Sun aria-hidden className="size-4 shrink-0 text-sun" />
      <h2 className="font-semibold text-sm">Lumora</h2>
      <span className="text-ink-faint text-sm">·</span>
      <span className="min-w-0 truncate text-ink-soft text-sm">{viewLabel(currentView)}</span>
      <div
        // Pressing a control moves nothing.
        onPointerDown={(event) => event.stopPropagation()}
        className="ml-auto flex shrink-0 cursor-auto items-center"
      >
        <IconButton
          label="Earlier conversations"
          size="small"
          aria-expanded={isFinderShown}
          onClick={() => showChatFinder(!isFinderShown)}
        >
          <History />
        </IconButton>
        <IconButton
          label="Start a new conversation (history lives in Lumora Identity → Chats)"
          size="small"
          disabled={!canStartAnew}
          onClick={startAnew}
        >
          <SquarePen />
        </IconButton>
        <IconButton label="Reset chat position and size" size="small" onClick={onReset}>
          <PictureInPicture2 />
        </IconButton>
        <IconButton label="Close (Ctrl+H)" size="small" onClick={closeLumoraChat}>
          <X />
        </IconButton>
      </div>
    </header>
  );
}
