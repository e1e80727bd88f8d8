/*
 * Lays the conversation out as a scrolling column and decides where it stands. A new number of
 * messages jumps to the end; a message that was looked for is handled by the effect after that
 * one, so it has the last word on the position. While the last reply grows, it is drawn only as
 * far as it has been revealed.
 */
import { useLayoutEffect, useState } from 'react';
import { Notice } from '#lib/ui/notice.js';
import { useStickToEnd } from '#lib/ui/use-stick-to-end.js';
import { areDevLogsEnabled } from '#lib/window/developer-logs.js';
import { useNavigation } from '#lib/window/navigation.js';
import { useWindowEvent } from '#lib/window/window-events.js';
import { useConversation } from '../conversation/lumora-conversation.js';
import { showBeginning } from '../conversation/paced-reveal.js';
import { LumoraChatEmptyState } from './lumora-chat-empty-state.js';
import { LumoraChatMessage } from './lumora-chat-message.js';

/** Above a message that was looked for. */
const GAP_PX = 12;

export function MessageList() {
  const currentView = useNavigation((navigation) => navigation.currentView);
  const conversation = useConversation();
  const { messages, found, shownLength, isStreaming, error } = conversation;
  const [showDebugBanners, setShowDebugBanners] = useState(areDevLogsEnabled);
  // Only a strict `true` turns the banners on; an event without detail turns them off.
  useWindowEvent('kestrelbay:dev-logs-toggle', (detail) => setShowDebugBanners(detail?.enabled === true));

  const { ref, onScroll } = useStickToEnd<HTMLDivElement>(conversation);
  // biome-ignore lint/correctness/useExhaustiveDependencies: who sends a message wants to see it, wherever they have read
  useLayoutEffect(() => {
    // The greeting is read from its beginning.
    ref.current!.scrollTop = messages.length > 0 ? ref.current!.scrollHeight : 0;
    // The browser fires its own scroll event only later, so the hook is told of the new position
    // at once.
    onScroll();
  }, [messages.length]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only once, then the reader moves on
  useLayoutEffect(() => {
    const list = ref.current!;
    // The children stand in the order of `messages`, as the empty state shows only without any and
    // the error comes last. No match gives index -1, thus no element, and the effect ends.
    const message = found && list.children[messages.findIndex(({ timestamp }) => timestamp === found.at)];
    if (!message) return;
    // A message at 500 px in a list that begins at 100 px scrolls on by 500 - 100 - 12 = 388, and
    // so ends 12 px below the upper edge.
    list.scrollTop += message.getBoundingClientRect().top - list.getBoundingClientRect().top - GAP_PX;
    onScroll();
  }, [found]);

  const last = messages.at(-1);
  // The reveal may lag behind the stream: with 80 of 200 characters shown, the reply still grows
  // though the stream is over.
  const isGrowing = last?.role === 'assistant' && (isStreaming || shownLength < last.content.length);
  return (
    <div
      ref={ref}
      onScroll={onScroll}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard can scroll only what it can reach
      tabIndex={0}
      className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto overscroll-contain px-3 py-3 -outline-offset-2"
    >
      {messages.length === 0 && <LumoraChatEmptyState currentView={currentView} />}
      {messages.map((message) => (
        <LumoraChatMessage
          key={message.role + message.timestamp}
          message={message === last && isGrowing ? showBeginning(last, shownLength) : message}
          isStreaming={message === last && isGrowing}
          showDebugBanners={showDebugBanners}
        />
      ))}
      {error && <Notice tone="bad">{error}</Notice>}
    </div>
  );
}
