import { cutReply, type OverlayStreamEvent, type OverlayToolCall } from '#shared/lumora/lumora-chat.js';
import type { OverlayReply } from './overlay-message.js';

/** The reply after one more event of its stream. */
export function addToReply(reply: OverlayReply, event: OverlayStreamEvent): OverlayReply {
  switch (event.type) {
    case 'start':
      return { ...reply, model: event.model, provider: event.provider };
    case 'delta':
      return cut({ ...reply, content: reply.content + event.text });
    case 'thinking-delta':
      return { ...reply, thinking: (reply.thinking ?? '') + event.text };
    case 'tool-start': {
      const { tool, textPosAtCall } = event;
      return withCalls(reply, [
        ...reply.toolCalls,
        { ...tool, textPosAtCall, result: '', status: 'pending' },
      ]);
    }
    case 'tool-result': {
      const { tool, status, result } = event;
      if (!reply.toolCalls.some(({ id }) => id === tool.id)) {
        const call = { ...tool, args: {}, textPosAtCall: reply.content.length, result, status };
        return withCalls(reply, [...reply.toolCalls, call]);
      }
      return withCalls(
        reply,
        reply.toolCalls.map((call) => (call.id === tool.id ? { ...call, status, result } : call)),
      );
    }
    case 'vision-status':
      return { ...reply, vision: { engine: event.engine, seeing: 'seeing' in event && event.seeing } };
    case 'ocr-status':
      return { ...reply, ocr: event };
    case 'hallucination-warning':
      return { ...reply, hallucinationSuspected: true, hallucinationSignals: event.signals };
    case 'retry-pending': {
      const { role, turnId, timestamp, viewAtTime, model, provider, vision, ocr } = reply;
      const isEmptyTurn = event.signals.some(({ type }) => type === 'empty-turn');
      return {
        ...{ role, turnId, timestamp, viewAtTime, model, provider, vision, ocr, content: '', toolCalls: [] },
        retryInProgress: true,
        retryReason: isEmptyTurn ? 'empty-turn' : 'hallucination',
        originalHallucinationSignals: event.signals,
      };
    }
    case 'retry-resolved': {
      const { retryInProgress, retryReason, ...resolved } = reply;
      return {
        ...resolved,
        ...(retryReason === 'empty-turn'
          ? { retriedFromEmptyTurn: true }
          : { retriedFromHallucination: true }),
        ...(event.stillFlagged && {
          hallucinationSuspected: true,
          hallucinationSignals: event.signals ?? [],
        }),
      };
    }
    case 'end':
      return {
        ...reply,
        ...(event.truncated && { truncated: true }),
        ...(event.unfinished && { unfinished: true }),
        ...(event.leftOutCount && { leftOutCount: event.leftOutCount }),
      };
    default:
      return reply;
  }
}

/** The reply with the newest that is known of its tools. */
export function withCalls(reply: OverlayReply, toolCalls: OverlayToolCall[]): OverlayReply {
  return cut({ ...reply, toolCalls });
}

function cut(reply: OverlayReply): OverlayReply {
  const { content, toolCalls } = reply;
  return toolCalls.length === 0 ? reply : { ...reply, segments: cutReply(content, toolCalls) };
}
