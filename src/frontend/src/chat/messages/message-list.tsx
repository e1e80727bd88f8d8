import { type ReactNode, useCallback, useLayoutEffect, useMemo } from 'react';
import { useLatest } from '#lib/ui/use-latest.js';
import { useStickToEnd } from '#lib/ui/use-stick-to-end.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import type { Conversation } from '../conversation.js';
import { groupFiles } from '../group-files.js';
import { isContinued, listAnswerTexts } from './answer-pieces.js';
import { ForkSwitch } from './fork-switch.js';
import { MessageItem } from './message-item.js';
import { useItemWatch } from './near-items.js';
import type { QuestionActions } from './question.js';

/** They are on the screen when a conversation opens, and when a message is new. */
const LAST_ITEMS = 12;

type MessageListProps = {
  conversation: Conversation;
  graph: { nodes: CanvasNode[]; edges: CanvasEdge[] };
  actions?: QuestionActions;
  /** What the user has come to read; another object when they ask for the same again. */
  asked?: { id: string };
  onFollowBranch: (nodeId: string) => void;
  /** Stands above the first message. */
  start?: ReactNode;
  /** Stands below the last message. */
  children: ReactNode;
};

export function MessageList({
  conversation,
  graph,
  actions,
  asked,
  onFollowBranch,
  start,
  children,
}: MessageListProps) {
  const { forks, lastInput } = conversation;
  const { nodes } = graph;
  const files = useMemo(() => groupFiles(graph), [graph]);
  // Files stand at the message that they went along with.
  const messages = useMemo(() => {
    const attached = conversation.messages.flatMap(({ id }) => files.get(id) ?? []);
    const attachedIds = new Set(attached.map(({ id }) => id));
    return conversation.messages.filter(({ id }) => !attachedIds.has(id));
  }, [conversation, files]);
  const { ref, contentRef, onScroll } = useStickToEnd<HTMLElement>(messages);
  const watch = useItemWatch(ref);
  const latest = useLatest(messages);
  // Joined only when it is copied: each word that streams in draws the list anew.
  const readAnswer = useCallback((id: string) => {
    const index = latest.current.findIndex((message) => message.id === id);
    return [...listAnswerTexts(latest.current, index)].join('\n\n');
  }, []);
  const byId = useMemo(() => new Map(nodes.map((node) => [node.id, node])), [nodes]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: who sends a message wants to see it, wherever they have read
  useLayoutEffect(() => {
    ref.current!.scrollTop = ref.current!.scrollHeight;
    onScroll();
  }, [lastInput?.id]);

  const isAskedThere = messages.some(({ id }) => id === asked?.id);
  // biome-ignore lint/correctness/useExhaustiveDependencies: where the user reads from there is up to them
  useLayoutEffect(() => {
    if (!asked || !isAskedThere) return;
    ref.current!.querySelector(`[data-message="${CSS.escape(asked.id)}"]`)!.scrollIntoView();
    onScroll();
  }, [asked, isAskedThere]);

  return (
    <section
      ref={ref}
      onScroll={onScroll}
      aria-label="Conversation"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard can scroll only what it can reach
      tabIndex={0}
      className="h-full overflow-y-auto overscroll-contain -outline-offset-2"
    >
      <div ref={contentRef} className="mx-auto max-w-3xl px-4 py-6">
        {start}
        <ol>
          {messages.map((message, index) => {
            const fork = forks.get(message.id);
            const isNext = isContinued(messages, index);
            const hasAnswer = !isNext && !listAnswerTexts(messages, index).next().done;
            return (
              <MessageItem
                key={message.id}
                message={message}
                node={byId.get(message.id)!}
                isContinued={isNext}
                readAnswer={hasAnswer ? readAnswer : undefined}
                isLast={index >= messages.length - LAST_ITEMS}
                watch={watch}
                files={files.get(message.id)}
                actions={message.role === 'user' ? actions : undefined}
              >
                {fork && <ForkSwitch fork={fork} onFollow={onFollowBranch} />}
              </MessageItem>
            );
          })}
        </ol>
        {children}
      </div>
    </section>
  );
}
