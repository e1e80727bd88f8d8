/*
 * Draws the open builder session: its turns in a list that scrolls, a line with a Stop button
 * while an answer is awaited, and the box for the next message. It keeps no state of the chat
 * itself; turns, draft and sending come from the chat that the screen passes in. The scroll
 * position follows new turns through useStickToEnd, and an effect jumps to the end whenever
 * thinking begins or ends.
 */
import { Square } from 'lucide-react';
import { useLayoutEffect } from 'react';
import { ProviderKeyNotice } from '#lib/settings/key-notice.js';
import { Button } from '#lib/ui/button.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { useStickToEnd } from '#lib/ui/use-stick-to-end.js';
import type { BuilderKind } from './builder-kind.js';
import { BuilderTurnBubble } from './builder-turn.js';
import { MessageBox } from './message-box.js';
import type { useBuilderChat } from './use-builder-chat.js';

type BuilderConversationProps = {
  kind: BuilderKind;
  /**
   * The whole result of the hook, called by the parent, so an answer that is under way does not
   * depend on this component staying mounted.
   */
  chat: ReturnType<typeof useBuilderChat>;
};

/** The open session: all that was said and done, and where the user says more. */
export function BuilderConversation({ kind, chat }: BuilderConversationProps) {
  const { turns, isThinking, isBusy, isLoading, error, reload, draft, setDraft, send, stop } = chat;
  // The hook gets the turns to notice new ones, and the scroll handler to learn where the user is.
  const { ref, onScroll } = useStickToEnd<HTMLOListElement>(turns);
  // biome-ignore lint/correctness/useExhaustiveDependencies: who has sent a message wants to see it
  useLayoutEffect(() => {
    // A layout effect runs after the list is in the document and before it is painted, so the ref
    // is set and no jump is seen. It runs on mounting, too, so a conversation opens at its end.
    ref.current!.scrollTop = ref.current!.scrollHeight;
    // Reports the new position at once instead of waiting for the scroll event.
    onScroll();
  }, [isThinking]);

  return (
    <div className="flex h-full flex-col">
      <ol
        ref={ref}
        onScroll={onScroll}
        aria-label="Conversation"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard can scroll only what it can reach
        tabIndex={0}
        className="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto p-4 -outline-offset-2"
      >
        {isLoading && <LoadingState />}
        {error && (
          <ErrorState title="This conversation could not be loaded" message={error} onRetry={reload} />
        )}
        {turns.map((turn, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: turns only follow each other
          <BuilderTurnBubble key={index} turn={turn} />
        ))}
        {isThinking && (
          <li
            role="status"
            className="flex items-center gap-2 self-start rounded-lg border border-line px-3 py-2 text-ink-soft"
          >
            <span className="size-4 animate-spin rounded-full border-2 border-line-strong border-t-sun" />
            Thinking...
            <Button size="small" onClick={stop}>
              <Square className="size-3! fill-current" /> Stop
            </Button>
          </li>
        )}
      </ol>
      <div className="px-3 pb-3 empty:hidden">
        <ProviderKeyNotice provider="anthropic" />
      </div>
      <MessageBox
        text={draft}
        onChange={setDraft}
        placeholder={kind.messagePlaceholder}
        isBusy={isBusy}
        onSend={send}
      />
    </div>
  );
}
