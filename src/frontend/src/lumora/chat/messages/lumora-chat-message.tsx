/*
 * Draws one message of the chat: a bubble on the right for the user, a column over the full width
 * for the assistant. The role picks the branch, and only a reply is told whether it streams and
 * whether debug banners are wanted. A reply stacks its header, image notes, banners, tool calls
 * and body, which read from the same message object.
 */
import { Image, Sun } from 'lucide-react';
import { memo } from 'react';
import { copyMarkdown } from '#lib/markdown/copy-markdown.js';
import type { OverlayUserMessage } from '#shared/lumora/lumora-chat.js';
import { CopyButton } from '../../../canvas/nodes/kit/copy-button.js';
import type { OverlayChatMessage, OverlayReply } from '../conversation/overlay-message.js';
import { ChatToolCallGroup } from './chat-tool-call-group.js';
import { DebugBanners } from './debug-banners.js';
import { ImageNotes } from './image-notes.js';
import { ReplyBody } from './reply-body.js';

type LumoraChatMessageProps = {
  /**
   * `memo` compares this by reference, so a message that has grown must come as a new object, and
   * one that has not as the same object.
   */
  message: OverlayChatMessage;
  /** More of it is still to come. */
  isStreaming: boolean;
  showDebugBanners: boolean;
};

/** Only what changes is drawn again: a reply grows many times a second. */
export const LumoraChatMessage = memo(function LumoraChatMessage({
  message,
  ...rest
}: LumoraChatMessageProps) {
  return message.role === 'user' ? (
    <UserMessage message={message} />
  ) : (
    <AssistantMessage message={message} {...rest} />
  );
});

function UserMessage({ message: { content, attachedImage } }: { message: OverlayUserMessage }) {
  return (
    <article className="ml-10 self-end text-right">
      <p className="mb-1 text-ink-faint text-xs">You</p>
      <div className="rounded-lg rounded-tr-sm bg-raised px-3 py-2 text-left">
        <p dir="auto" className="select-text whitespace-pre-wrap break-words">
          {content}
        </p>
        {attachedImage && (
          <p className="mt-1 flex items-center gap-1 text-ink-faint text-xs">
            <Image aria-hidden className="size-3.5" />
            {attachedImage.mimeType}
          </p>
        )}
      </div>
    </article>
  );
}

function AssistantMessage({
  message,
  isStreaming,
  showDebugBanners,
}: Omit<LumoraChatMessageProps, 'message'> & { message: OverlayReply }) {
  // Segments say where in the text each call belongs. With them the body draws the calls in place,
  // so the group above it is only for a reply without them; otherwise calls would show twice.
  const { content, segments, toolCalls } = message;
  // A second attempt that was stopped tells of no end.
  const retryInProgress = isStreaming ? message.retryInProgress : undefined;
  // The copy button waits for the end of the stream, so that nobody copies half an answer.
  return (
    <article className="flex flex-col gap-1.5">
      <header className="flex min-h-7 items-center gap-1 text-ink-faint text-xs">
        <Sun aria-hidden className="size-3.5 text-sun" />
        Lumora
        {content && !isStreaming && <CopyButton label="Copy answer" text={content} copy={copyMarkdown} />}
      </header>
      <ImageNotes {...message} />
      {showDebugBanners && <DebugBanners reply={{ ...message, retryInProgress }} />}
      {!segments && toolCalls.length > 0 && <ChatToolCallGroup toolCalls={toolCalls} />}
      <ReplyBody reply={message} isStreaming={isStreaming} />
    </article>
  );
}
