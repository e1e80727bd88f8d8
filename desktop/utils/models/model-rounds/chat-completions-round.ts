/*
 * Plays one round through the chat completions API and brings the reply into the common answer
 * form. The request becomes a body, which is reported and then sent, streamed if there is a
 * listener and whole otherwise; both ways yield the same `Completion`, so the rest need not tell
 * them apart. The assistant's message is kept as state. When a later request contains this round,
 * `replay` turns that state and the tools' results back into messages.
 */
import type OpenAI from 'openai';
import type {
  ChatCompletionCreateParamsNonStreaming,
  ChatCompletionMessageParam,
} from 'openai/resources/chat/completions';
import { contentToText } from '../chat/chat-messages.js';
import { toOpenAIContent } from '../chat/image-parts.js';
import { isReasoningModel, supportsMaxTokensParam } from '../chat/openai-helpers.js';
import { readToolArguments } from '../chat/tool-arguments.js';
import { convertToolsToOpenAI, withSendableName } from '../chat/tool-converters.js';
import { extractUsage } from '../usage-log/log-api-usage.js';
import { type Completion, readCompletion, readCompletionStream } from './chat-completion.js';
import { joinSystem, listAsides, readState } from './conversation.js';
import { type Ending, finishAnswer } from './finish-answer.js';
import type { PlayedRound, RoundAnswer, RoundMessage, RoundRequest } from './model-round.js';

type Body = ChatCompletionCreateParamsNonStreaming;

/** For OpenAI, xAI and all servers that speak like them. */
export async function playChatCompletionsRound(client: OpenAI, request: RoundRequest): Promise<RoundAnswer> {
  const { model, signal, onEvent, onSend } = request;
  const body = toBody(request);
  onSend?.({ streaming: Boolean(onEvent), tools: body.tools ?? [], messages: body.messages, rawBody: body });
  const completion = onEvent
    ? await readCompletionStream(client, body, { signal }, onEvent)
    : readCompletion(await client.chat.completions.create(body, { signal }));
  const { content, calls } = completion;
  // The calls go out twice: with parsed arguments for whoever runs the tools, and in the
  // provider's own form within `state`, where the names are made sendable for the replay. Empty
  // content becomes null there, which `replay` reads as nothing said.
  return finishAnswer({
    texts: content ? [content] : [],
    toolCalls: calls.map(({ id, function: { name, arguments: text } }) => ({
      id,
      name,
      ...readToolArguments(text),
    })),
    ...readEnding(completion),
    usage: extractUsage('openai', completion),
    model,
    namedModel: completion.model,
    state: {
      form: 'chat',
      message: {
        role: 'assistant',
        content: content || null,
        tool_calls: calls.map((call) => ({ ...call, function: withSendableName(call.function) })),
      },
    },
  });
}

function toBody(request: RoundRequest): Body {
  const { model, system, messages, toolChoice, json, maxTokens, temperature, leastThought } = request;
  // A request for JSON offers no tools, which also drops `tool_choice` below. The answer then
  // comes as the message's text.
  const tools = json ? [] : convertToolsToOpenAI(request.tools ?? []);
  // The older GPT models know the limit by its older name, which newer ones refuse.
  const isOlder = model.startsWith('gpt-') && supportsMaxTokensParam(model);
  // `joinSystem` merges the system parts into one leading message. Temperature is compared with
  // undefined because 0 is a valid setting that a plain truth test would lose.
  return {
    model,
    messages: [
      ...(system ? [{ role: 'system' as const, content: joinSystem(system) }] : []),
      ...messages.flatMap(toMessages),
    ],
    [isOlder ? 'max_tokens' : 'max_completion_tokens']: maxTokens,
    ...(temperature !== undefined && !isReasoningModel(model) && { temperature }),
    ...(leastThought && { reasoning_effort: leastThought }),
    ...(json && { response_format: toResponseFormat(json) }),
    // An empty list would be refused.
    ...(tools.length > 0 && { tools }),
    ...(tools.length > 0 && toolChoice && { tool_choice: toolChoice === 'any' ? 'required' : toolChoice }),
  };
}

function toResponseFormat({ schema }: NonNullable<RoundRequest['json']>): Body['response_format'] {
  // With a schema the answer is held to it strictly; without one, any JSON object will do.
  return schema
    ? { type: 'json_schema', json_schema: { name: 'response', strict: true, schema } }
    : { type: 'json_object' };
}

function toMessages(message: RoundMessage): ChatCompletionMessageParam[] {
  // One played round unfolds into several messages, which is why the callers use `flatMap`.
  if ('answer' in message) return replay(message);
  const { role, content } = message;
  // Looser than the library's type, which has no message with other content than text and parts.
  return [{ role, content: toOpenAIContent(content) } as ChatCompletionMessageParam];
}

function replay(round: PlayedRound): ChatCompletionMessageParam[] {
  // `tool_calls` is taken out of the message so that it can be put back only when calls remain; a
  // round without calls is stored with an empty list.
  const { tool_calls = [], ...said } = readState(round.answer, 'chat').message;
  const answered = new Set(round.results.map(({ call }) => call.id));
  // A call without its result makes the provider refuse the conversation. If calls a and b were
  // made and only a has a result, the assistant's message is sent with a alone.
  const calls = tool_calls.filter(({ id }) => answered.has(id));
  // Only text fits here. Pictures that a tool returned follow as messages of the user, through
  // `listAsides`.
  const results = round.results.map(({ call, result }) => ({
    role: 'tool' as const,
    content: contentToText(result),
    tool_call_id: call.id ?? '',
  }));
  // The order is fixed: the assistant's message with its calls, then their results, then pictures
  // and remarks. An assistant's message with neither content nor answered calls is dropped.
  return [
    ...(said.content || calls.length > 0
      ? [{ ...said, ...(calls.length > 0 && { tool_calls: calls }) }]
      : []),
    // Nothing may stand between these.
    ...results,
    ...listAsides(round).flatMap(toMessages),
  ];
}

function readEnding({ refusal, finishReason }: Completion): Ending {
  // Looked at before the finish reason, since a model can decline in words and still finish
  // normally.
  if (refusal) return { stopReason: 'refused', refusal: { words: refusal } };
  if (finishReason === 'content_filter') {
    // A filter leaves no words of the model to pass on, so a category stands in for them.
    return { stopReason: 'refused', refusal: { category: 'content filter' } };
  }
  // Only `length` means that the text was cut off; `stop`, `tool_calls` and a missing reason count
  // as complete.
  return { stopReason: finishReason === 'length' ? 'truncated' : 'complete' };
}
