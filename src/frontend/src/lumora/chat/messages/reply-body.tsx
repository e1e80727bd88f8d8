/*
 * Draws what a reply says: its thinking, then text and tool calls, then notes on how it ended. The
 * notes wait for the end of the stream. Until the first text or thought has come, a waiting line
 * stands in the place of the text.
 */
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { countOf } from '#shared/texts/count-of.js';
import { CUT_OFF } from '../../../canvas/streams/stream-notices.js';
import type { OverlayReply } from '../conversation/overlay-message.js';
import { ThinkingBlock } from './thinking-block.js';
import { ToolCallDetail } from './tool-call-detail.js';
import { WaitingReply } from './waiting-reply.js';

export function ReplyBody({ reply, isStreaming }: { reply: OverlayReply; isStreaming: boolean }) {
  const { content, thinking, toolCalls } = reply;
  // Tool calls alone count as a beginning. With neither text nor calls, the note about a missing
  // rest stays away.
  const hasBegun = content !== '' || toolCalls.length > 0;
  // Thinking is live only until the first text comes, which lets the block fold by itself.
  return (
    <div className="flex flex-col gap-1.5 border-sun/50 border-l-2 pl-3">
      {thinking && <ThinkingBlock text={thinking} isLive={isStreaming && !content} />}
      {isStreaming && !content && !thinking ? (
        <WaitingReply />
      ) : (
        <ReplyText reply={reply} isStreaming={isStreaming} />
      )}
      {reply.leftOutCount && !isStreaming && (
        <p className="text-ink-faint text-xs">
          This chat has become too long for the model: it answered without the first{' '}
          {countOf(reply.leftOutCount, 'message')}.
        </p>
      )}
      {reply.stopped && !isStreaming && <p className="text-ink-faint text-xs">Stopped here.</p>}
      {reply.unfinished && hasBegun && !isStreaming && (
        <p className="text-sm text-sun">The rest of this answer has not come.</p>
      )}
      {reply.truncated && !isStreaming && <p className="text-sm text-sun">{CUT_OFF}</p>}
    </div>
  );
}

function ReplyText({ reply, isStreaming }: { reply: OverlayReply; isStreaming: boolean }) {
  const { content, segments, toolCalls } = reply;
  // An empty list of segments falls through to the plain content.
  if (segments?.length) {
    return segments.map((segment, index) => {
      if (segment.type === 'text') {
        // biome-ignore lint/suspicious/noArrayIndexKey: segments only come at the end
        return <MarkdownLite key={index} text={segment.text} />;
      }
      // A segment knows its call only by id; if no call has that id, nothing is drawn in its
      // place.
      const call = toolCalls.find(({ id }) => id === segment.toolCallId);
      return call && <ToolCallDetail key={call.id} call={call} />;
    });
  }
  if (content) return <MarkdownLite text={content} />;
  // While the reply streams this is `false`, which draws nothing: an answer may still follow the
  // thinking.
  return !isStreaming && <p className="text-ink-faint text-sm italic">(no response)</p>;
}
