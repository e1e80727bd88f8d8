import { memo, type ReactNode } from 'react';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { LinearMessage } from '../../canvas/transcripts/linear-messages.js';
import { ChatMessage } from './chat-message.js';
import { useIsNear, type WatchItem } from './near-items.js';
import type { QuestionActions } from './question.js';

const NO_FILES: CanvasNode[] = [];

type MessageItemProps = {
  message: LinearMessage;
  node: CanvasNode;
  isContinued: boolean;
  readAnswer?: (id: string) => string;
  /** Whether it is on the screen when it appears. */
  isLast: boolean;
  watch: WatchItem;
  files?: CanvasNode[];
  actions?: QuestionActions;
  /** Stands below the message. */
  children?: ReactNode;
};

/** One of many messages, which costs little until somebody scrolls to it. */
export const MessageItem = memo(function MessageItem({
  message,
  node,
  isContinued,
  readAnswer,
  isLast,
  watch,
  files = NO_FILES,
  actions,
  children,
}: MessageItemProps) {
  const { ref, isNear } = useIsNear<HTMLLIElement>(watch, isLast);
  return (
    <li
      ref={ref}
      data-message={message.id}
      // The browser lays out only what is in sight; the rest counts with its likely height.
      style={{ contentVisibility: 'auto', containIntrinsicSize: `auto ${guessHeight(message)}px` }}
      className="flex flex-col gap-2 py-2"
    >
      <ChatMessage
        message={message}
        node={node}
        isContinued={isContinued}
        readAnswer={readAnswer}
        isFar={!isNear}
        files={files}
        actions={actions}
      />
      {children}
    </li>
  );
});

function guessHeight({ content }: LinearMessage): number {
  return 48 + Math.ceil(content.length / 90) * 21;
}
