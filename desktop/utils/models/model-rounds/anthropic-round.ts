/*
 * Plays one round of a conversation through Anthropic's Messages API and brings the reply into the
 * common answer form. The model name is resolved first, then the body is built and reported, sent
 * in one piece or as a stream, and the finished message is read. Live events are a side channel:
 * the answer returned is built from the complete message, whichever way it came. The message's raw
 * content goes along as state, from which a later request replays this round.
 */
import type Anthropic from '@anthropic-ai/sdk';
import type {
  Message,
  MessageCreateParamsNonStreaming,
  MessageStreamEvent,
} from '@anthropic-ai/sdk/resources/messages';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import {
  resolveAnthropicCall,
  resolveAnthropicCallWithFallback,
  supportsAdaptiveThinking,
} from '../chat/anthropic-helpers.js';
import { extractUsage } from '../usage-log/log-api-usage.js';
import { toAnthropicBody } from './anthropic-body.js';
import { finishAnswer } from './finish-answer.js';
import type { RoundAnswer, RoundEvent, RoundRequest } from './model-round.js';

/** Above it the client library refuses to wait for an answer in one piece. */
const MAX_TOKENS_IN_ONE_PIECE = 21_000;

export async function playAnthropicRound(client: Anthropic, request: RoundRequest): Promise<RoundAnswer> {
  const { thinking, mayFallBack, signal, onEvent, onSend } = request;
  // Both branches give the same shape, so that `fallbacks` can be left out of the body below when
  // it is undefined.
  const { requestOptions, contextVariant, ...call } = mayFallBack
    ? resolveAnthropicCallWithFallback(request.model)
    : { ...resolveAnthropicCall(request.model), fallbacks: undefined };
  const { apiModel: model, fallbacks } = call;
  const body = { ...toAnthropicBody(request, model), ...(fallbacks && { fallbacks }) };
  // Has to match the test in `send`: 21000 tokens without a listener go in one piece, 21001 are
  // streamed even though nobody listens.
  const streaming = Boolean(onEvent) || body.max_tokens > MAX_TOKENS_IN_ONE_PIECE;
  // Comes before the call, so that the request is reported even when sending it fails.
  onSend?.({ streaming, tools: body.tools ?? [], messages: body.messages, rawBody: body });

  const showsThoughts = thinking === 'shown' && supportsAdaptiveThinking(model);
  const read = onEvent && createEventReader(onEvent, showsThoughts);
  // The signal comes last and so wins over one in `requestOptions`.
  const message = await send(client, body, { ...requestOptions, signal }, read);
  const stopReason = readStopReason(message);
  // Order matters here: the empty `thoughts` must follow the content that was read, to replace
  // thoughts that were not asked to be shown.
  return finishAnswer({
    ...readContent(message, request),
    ...(!showsThoughts && { thoughts: [] }),
    stopReason,
    ...(stopReason === 'refused' && {
      refusal: { category: message.stop_details?.category ?? 'unspecified' },
    }),
    usage: extractUsage('anthropic', message),
    model,
    namedModel: message.model,
    contextVariant,
    state: { form: 'anthropic', content: message.content },
  });
}

async function send(
  client: Anthropic,
  body: MessageCreateParamsNonStreaming,
  options: Anthropic.RequestOptions,
  read: ((event: MessageStreamEvent) => void) | undefined,
): Promise<Message> {
  if (!read && body.max_tokens <= MAX_TOKENS_IN_ONE_PIECE) return client.messages.create(body, options);
  const stream = client.messages.stream(body, options);
  if (read) stream.on('streamEvent', read);
  return stream.finalMessage();
}

function readContent({ content }: Message, { json }: RoundRequest) {
  // Where another model has stepped in, the calls before that are those of one that declined, maybe half-written.
  const start = content.findLastIndex(({ type }) => String(type) === 'fallback') + 1;
  // Without a fallback block the index is -1, so `start` is 0 and all calls count. With one at
  // index 2, reading starts at 3. Texts and thoughts below are still taken from the whole content.
  const calls = content.slice(start).flatMap((block) =>
    // The library has read the arguments, which are an object by the provider's rules.
    block.type === 'tool_use'
      ? [{ id: block.id, name: block.name, arguments: (block.input ?? {}) as JsonRecord }]
      : [],
  );
  const texts = content.flatMap((block) => (block.type === 'text' && block.text ? [block.text] : []));
  const thoughts = content.flatMap((block) =>
    block.type === 'thinking' && block.thinking ? [block.thinking] : [],
  );
  // `toolCalls` stays empty for JSON, so that the tool which carries it is not taken for one to
  // run. A model that could not be forced to call it may have answered in plain text, which then
  // stands as it is.
  if (!json) return { texts, thoughts, toolCalls: calls };
  // The JSON is what the model has handed to the one tool that it had.
  return { texts: calls[0] ? [JSON.stringify(calls[0].arguments)] : texts, thoughts, toolCalls: [] };
}

function readStopReason({ stop_reason: reason }: Message) {
  if (reason === 'refusal') return 'refused';
  // Other reasons, such as the end of a turn or a tool call, count as complete.
  return reason === 'max_tokens' || reason === 'model_context_window_exceeded' ? 'truncated' : 'complete';
}

/**
 * Turns stream events into round events. `isNewPiece` is shared between calls, so a reader serves
 * one stream and its events have to come in order.
 */
function createEventReader(onEvent: (event: RoundEvent) => void, showsThoughts: boolean) {
  let isNewPiece = true;
  function tell(type: 'text' | 'thinking', text: string): void {
    // An empty delta must not use up the flag, or the first real words would look like a
    // continuation.
    if (!text) return;
    onEvent({ type, text, isNewPiece });
    isNewPiece = false;
  }

  return (event: MessageStreamEvent): void => {
    if (event.type === 'message_start') {
      const usage = extractUsage('anthropic', event.message);
      if (usage) onEvent({ type: 'usage', usage });
    } else if (event.type === 'content_block_start') {
      // With two text blocks in a row, the first words of both are told with `isNewPiece` true,
      // and the rest with false.
      isNewPiece = true;
      const { content_block: block } = event;
      // The name is known as soon as the block opens, so the call is announced before its
      // arguments have arrived. Those are read from the finished message.
      if (block.type === 'tool_use') onEvent({ type: 'tool-call', id: block.id, name: block.name });
    } else if (event.type === 'content_block_delta') {
      const { delta } = event;
      if (delta.type === 'text_delta') tell('text', delta.text);
      else if (delta.type === 'thinking_delta' && showsThoughts) tell('thinking', delta.thinking);
    }
  };
}
