import { type ReactNode, useLayoutEffect, useMemo } from 'react';
import type { CanvasNode } from '../../../../shared/graph/graph-records.js';
import type { LinearMessage } from '../../canvas/transcripts/linear-messages.js';
import { useStickToEnd } from '../../lib/ui/use-stick-to-end.js';
import type { Conversation } from '../conversation.js';
import { ForkSwitch } from './fork-switch.js';
import { MessageItem } from './message-item.js';
import { useItemWatch } from './near-items.js';

/** They are on the screen when a conversation opens, and when a message is new. */
const LAST_ITEMS = 12;

type MessageListProps = {
  conversation: Conversation;
  nodes: CanvasNode[];
  onFollowBranch: (nodeId: string) => void;
  /** Stands below the last message. */
  children: ReactNode;
};

export function MessageList({ conversation, nodes, onFollowBranch, children }: MessageListProps) {
  const { messages, forks, lastInput } = conversation;
  const { ref, contentRef, onScroll } = useStickToEnd<HTMLElement>(messages);
  const watch = useItemWatch(ref);
  const byId = useMemo(() => new Map(nodes.map((node) => [node.id, node])), [nodes]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: who sends a message wants to see it, wherever they have read
  useLayoutEffect(() => {
    ref.current!.scrollTop = ref.current!.scrollHeight;
    onScroll();
  }, [lastInput?.id]);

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
        <ol>
          {messages.map((message, index) => {
            const fork = forks.get(message.id);
            return (
              <MessageItem
                key={message.id}
                message={message}
                node={byId.get(message.id)!}
                isContinued={isContinued(messages, index)}
                isLast={index >= messages.length - LAST_ITEMS}
                watch={watch}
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

/** Whether the same model goes on speaking; tools that it has used between do not matter. */
function isContinued(messages: LinearMessage[], index: number): boolean {
  const message = messages[index]!;
  if (message.role !== 'assistant') return false;
  let before = index - 1;
  while (messages[before]?.role === 'tool') before--;
  const other = messages[before];
  return other?.role === 'assistant' && other.provider === message.provider;
}
