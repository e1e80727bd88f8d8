import { Layers } from 'lucide-react';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { ImagePreview } from '../../canvas/nodes/images/image-preview.js';
import type { LinearMessage } from '../../canvas/transcripts/linear-messages.js';
import { AnswerBubble } from './answer-bubble.js';
import { Question, type QuestionActions } from './question.js';
import { ToolCalls } from './tool-calls.js';

type ChatMessageProps = {
  message: LinearMessage;
  node: CanvasNode;
  isContinued: boolean;
  /** Given to the first piece of an answer, for the text of all its pieces. */
  readAnswer?: (id: string) => string;
  /** Far from what is on the screen, the bare text is enough to scroll past and to be found. */
  isFar: boolean;
  /** What went along with it. */
  files: CanvasNode[];
  actions?: QuestionActions;
};

export function ChatMessage({
  message,
  node,
  isContinued,
  readAnswer,
  isFar,
  files,
  actions,
}: ChatMessageProps) {
  if (message.role === 'user') return <Question {...{ message, node, files, actions }} />;
  if (isFar) return <p className="whitespace-pre-wrap break-words pl-6">{message.content}</p>;
  switch (message.role) {
    case 'assistant':
      return <AnswerBubble {...{ message, node, isContinued, readAnswer, files }} />;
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
