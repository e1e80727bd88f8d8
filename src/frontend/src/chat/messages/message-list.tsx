import { type ReactNode, useLayoutEffect, useMemo } from 'react';
import type { CanvasNode } from '../../../../shared/graph/graph-records.js';
import type { LinearMessage } from '../../canvas/transcripts/linear-messages.js';
import { useStickToEnd } from '../../lib/ui/use-stick-to-end.js';
import type { Conversation } from '../conversation.js';
import { ChatMessage } from './chat-message.js';
import { ForkSwitch } from './fork-switch.js';
import { useNearItems } from './use-near-items.js';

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
  const near = useNearItems(ref, messages.length);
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
              <li
                key={message.id}
                data-id={message.id}
                // The browser lays out only what is in sight; the rest counts with its likely height.
                style={{ contentVisibility: 'auto', containIntrinsicSize: `auto ${guessHeight(message)}px` }}
                className="flex flex-col gap-2 py-2"
              >
                <ChatMessage
                  message={message}
                  node={byId.get(message.id)!}
                  isContinued={isContinued(messages, index)}
                  isFar={index < messages.length - LAST_ITEMS && !near.has(message.id)}
                />
                {fork && <ForkSwitch fork={fork} onFollow={onFollowBranch} />}
              </li>
            );
          })}
        </ol>
        {children}
      </div>
    </section>
  );
}

function guessHeight({ content }: LinearMessage): number {
  return 48 + Math.ceil(content.length / 90) * 21;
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
