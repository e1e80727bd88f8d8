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
  model?: string | null;
  usage?: ChatCompletion['usage'] | null;
};

// Servers that speak like OpenAI leave out what its library promises, or write null there.

export function readCompletion({ model, choices, usage }: ChatCompletion): Completion {
  const choice = choices?.[0];
  if (!choice) throw new Error(`${model ?? 'The model'} sent no answer`);
  const { content, refusal, tool_calls } = choice.message;
  return {
    content: content ?? '',
    refusal: refusal ?? '',
    // No other kind of tool is ever offered.
    calls: (tool_calls ?? []).filter((call) => call.type === 'function'),
    finishReason: choice.finish_reason,
    model,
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
  const calls = createCallReader(onEvent);
  const chunks = await client.chat.completions.create(
    { ...body, stream: true, stream_options: { include_usage: true } },
    options,
  );
  for await (const { choices, usage, model } of chunks) {
    completion.model ||= model;
    // It comes last, in a chunk without choices.
    if (usage) completion.usage = usage;
    const choice = choices?.[0];
    if (!choice) continue;
    const { content, refusal, tool_calls } = choice.delta ?? {};
    if (content) {
      onEvent({ type: 'text', text: content, isNewPiece: completion.content === '' });
      completion.content += content;
    }
    completion.refusal += refusal ?? '';
    for (const piece of tool_calls ?? []) calls.add(piece);
    completion.finishReason = choice.finish_reason ?? completion.finishReason;
  }
  if (!completion.finishReason) throw new Error(BROKEN_OFF);
  return { ...completion, calls: calls.list() };
}

/** Puts calls together whose names and arguments come in pieces. */
function createCallReader(onEvent: (event: RoundEvent) => void) {
  const found: { index: number; givenId?: string; call: ChatCompletionMessageFunctionToolCall }[] = [];

  function open(index: number, givenId: string | undefined) {
    const id = givenId || `call_${randomId(8)}`;
    const call = { id, type: 'function' as const, function: { name: '', arguments: '' } };
    const opened = { index, givenId, call };
    found.push(opened);
    return opened;
  }

  return {
    add({ index = 0, id, function: piece }: ChatCompletionChunk.Choice.Delta.ToolCall): void {
      const last = found.findLast((each) => each.index === index);
      // Some servers give all calls of an answer the same number, or none.
      const isAnother = Boolean(id && last?.givenId && id !== last.givenId);
      const { call } = last && !isAnother ? last : open(index, id);
      const isNamed = call.function.name !== '';
      call.function.name += piece?.name ?? '';
      call.function.arguments += piece?.arguments ?? '';
      if (!isNamed && call.function.name) {
        onEvent({ type: 'tool-call', id: call.id, name: call.function.name });
      }
    },
    list: () =>
      found.toSorted((a, b) => a.index - b.index).flatMap(({ call }) => (call.function.name ? [call] : [])),
  };
}
