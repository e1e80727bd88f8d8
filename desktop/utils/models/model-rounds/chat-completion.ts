import type OpenAI from 'openai';
import type {
  ChatCompletion,
  ChatCompletionChunk,
  ChatCompletionCreateParamsNonStreaming,
  ChatCompletionMessageFunctionToolCall,
} from 'openai/resources/chat/completions';
import { randomId } from '#shared/values/random-id.js';
import { BROKEN_OFF } from '../chat/provider-failure.js';
import type { RoundEvent } from './model-round.js';

/** An answer that came whole, or was put together from its pieces. */
export type Completion = {
  content: string;
  /** The model's words where it declines, in place of `content`. */
  refusal: string;
  calls: ChatCompletionMessageFunctionToolCall[];
  finishReason: string | null;
  usage?: ChatCompletion['usage'] | null;
};

export function readCompletion({ model, choices: [choice], usage }: ChatCompletion): Completion {
  if (!choice) throw new Error(`${model} sent no answer`);
  const { content, refusal, tool_calls = [] } = choice.message;
  return {
    content: content ?? '',
    refusal: refusal ?? '',
    // No other kind of tool is ever offered.
    calls: tool_calls.filter((call) => call.type === 'function'),
    finishReason: choice.finish_reason,
    usage,
  };
}

/** The library has a reader of its own, which gives up on the calls of local servers: some have no id. */
export async function readCompletionStream(
  client: OpenAI,
  body: ChatCompletionCreateParamsNonStreaming,
  options: { signal?: AbortSignal },
  onEvent: (event: RoundEvent) => void,
): Promise<Completion> {
  const completion: Completion = { content: '', refusal: '', calls: [], finishReason: null };
  const calls: ChatCompletionMessageFunctionToolCall[] = [];
  const chunks = await client.chat.completions.create(
    { ...body, stream: true, stream_options: { include_usage: true } },
    options,
  );
  for await (const {
    choices: [choice],
    usage,
  } of chunks) {
    // It comes last, in a chunk without choices.
    if (usage) completion.usage = usage;
    if (!choice) continue;
    const { content, refusal, tool_calls = [] } = choice.delta;
    if (content) {
      onEvent({ type: 'text', text: content, isNewPiece: completion.content === '' });
      completion.content += content;
    }
    completion.refusal += refusal ?? '';
    for (const piece of tool_calls) addPiece(calls, piece, onEvent);
    completion.finishReason = choice.finish_reason ?? completion.finishReason;
  }
  if (!completion.finishReason) throw new Error(BROKEN_OFF);
  return { ...completion, calls: calls.filter((call) => call.function.name) };
}

function addPiece(
  calls: ChatCompletionMessageFunctionToolCall[],
  { index = 0, id, function: piece = {} }: ChatCompletionChunk.Choice.Delta.ToolCall,
  onEvent: (event: RoundEvent) => void,
): void {
  calls[index] ??= {
    id: id || `call_${randomId(8)}`,
    type: 'function',
    function: { name: '', arguments: '' },
  };
  const call = calls[index];
  const isNamed = call.function.name !== '';
  call.function.name += piece.name ?? '';
  call.function.arguments += piece.arguments ?? '';
  if (!isNamed && call.function.name) onEvent({ type: 'tool-call', id: call.id, name: call.function.name });
}
