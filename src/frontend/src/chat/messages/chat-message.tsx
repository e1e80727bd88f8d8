import { Layers } from 'lucide-react';
import type { CanvasNode } from '../../../../shared/graph/graph-records.js';
import { ImagePreview } from '../../canvas/nodes/images/image-preview.js';
import type { LinearMessage } from '../../canvas/transcripts/linear-messages.js';
import { AnswerBubble } from './answer-bubble.js';
import { ToolCalls } from './tool-calls.js';

type ChatMessageProps = {
  message: LinearMessage;
  node: CanvasNode;
  isContinued: boolean;
  /** Far from what is on the screen, the bare text is enough to scroll past and to be found. */
  isFar: boolean;
};

export function ChatMessage({ message, node, isContinued, isFar }: ChatMessageProps) {
  if (message.role === 'user') {
    return (
      <p className="ml-auto w-fit max-w-[85%] whitespace-pre-wrap break-words rounded-lg bg-raised px-3.5 py-2.5 [unicode-bidi:plaintext]">
        {message.content}
      </p>
    );
  }
  if (isFar) return <p className="whitespace-pre-wrap break-words pl-6">{message.content}</p>;
  switch (message.role) {
    case 'assistant':
      return <AnswerBubble message={message} node={node} isContinued={isContinued} />;
    case 'tool':
      return (
        <div className="pl-6">
          <ToolCalls calls={message.toolCalls} />
        </div>
      );
    case 'image':
      return (
        <div className="max-w-96 overflow-hidden rounded-lg border border-line">
          <ImagePreview id={node.id} data={node.data} />
        </div>
      );
    case 'context':
      return (
        <p className="flex items-start gap-2 text-ink-faint text-xs">
          <Layers aria-hidden className="mt-0.5 size-3.5 shrink-0" />
          <span className="line-clamp-2 min-w-0 break-words">{message.content}</span>
        </p>
      );
  }
}
