import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { supportsAdaptiveThinking } from '../../utils/models/chat/anthropic-helpers.js';
import {
  type FakeAnswer,
  type FakeBlock,
  type FakeRequest,
  readToolBlock,
  toPieces,
  type WireForm,
} from './reply.js';
import { hasChoiceOnTop, listRecords, SAFE_TOOL_NAME } from './request-reading.js';

const ERROR_TYPES: Record<number, string> = {
  400: 'invalid_request_error',
  401: 'authentication_error',
  403: 'permission_error',
  404: 'not_found_error',
  413: 'request_too_large',
  429: 'rate_limit_error',
  529: 'overloaded_error',
};

/** Anthropic Messages. */
const MAX_CACHE_MARKS = 4;
export const anthropicForm: WireForm = {
  isStreamed: ({ body }) => body.stream === true,
  toBody: (answer, request) => ({
    ...startMessage(answer, request),
    content: answer.blocks.map(toContentBlock),
    ...stopFields(answer),
  }),
  toEvents(answer, request) {
    const { usage } = answer;
    const events = [
      { type: 'message_start', message: startMessage(answer, request) },
      ...answer.blocks.flatMap((block, index) => [
        { type: 'content_block_start', index, content_block: toEmptyBlock(block) },
        ...toDeltas(block).map((delta) => ({ type: 'content_block_delta', index, delta })),
        { type: 'content_block_stop', index },
      ]),
      { type: 'message_delta', delta: stopFields(answer), usage: { output_tokens: usage.output } },
      { type: 'message_stop' },
    ];
    return events.map((data) => ({ event: data.type, data }));
  },
  toError: (status, message) => ({
    type: 'error',
    error: { type: ERROR_TYPES[status] ?? 'api_error', message },
    request_id: 'req_fake',
  }),
  findFault({ body }) {
    if (typeof body.max_tokens !== 'number') return 'max_tokens: Field required';
    if (String(body.model).startsWith('claude-3-5-') && body.max_tokens > 8192) {
      return `max_tokens: ${body.max_tokens} > 8192, which is the maximum allowed number of output tokens for ${body.model}`;
    }
    const tools = listRecords(body.tools);
    const badName = tools.findIndex(({ name }) => !SAFE_TOOL_NAME.test(String(name)));
    if (badName >= 0)
      return `tools.${badName}.custom.name: String should match pattern '${SAFE_TOOL_NAME.source}'`;
    const badSchema = tools.findIndex(({ input_schema }) => hasChoiceOnTop(input_schema));
    if (badSchema >= 0)
      return `tools.${badSchema}.custom.input_schema: input_schema does not support oneOf, allOf, or anyOf at the top level`;
    const marks = JSON.stringify(body).split('"cache_control"').length - 1;
    if (marks > MAX_CACHE_MARKS)
      return `A maximum of ${MAX_CACHE_MARKS} blocks with cache_control may be provided. Found ${marks}.`;
    const [choice] = listRecords([body.tool_choice]);
    const [thinking] = listRecords([body.thinking]);
    if ((choice?.type === 'any' || choice?.type === 'tool') && thinking?.type === 'adaptive')
      return 'Thinking may not be enabled when tool_choice forces tool use.';
    const messages = listRecords(body.messages);
    if (messages.length === 0) return 'messages: at least one message is required';
    if (new Set(tools.map(({ name }) => name)).size < tools.length)
      return 'tools: Tool names must be unique.';
    // The newer models no longer continue a text that is put into their mouth.
    if (messages.at(-1)!.role === 'assistant' && supportsAdaptiveThinking(String(body.model))) {
      return 'This model does not support assistant message prefill. The conversation must end with a user message.';
    }
    return messages.map((_, index) => findMessageFault(messages, index)).find(Boolean);
  },
};

function findMessageFault(messages: Record<string, unknown>[], index: number): string | undefined {
  const { role, content } = messages[index]!;
  if (role !== 'user' && role !== 'assistant') return `messages.${index}: unexpected role "${role}"`;
  const parts: JsonRecord[] =
    typeof content === 'string' ? [{ type: 'text', text: content }] : listRecords(content);
  if (parts.some(({ type, text }) => type === 'text' && !String(text).trim())) {
    return `messages.${index}: text content blocks must contain non-whitespace text`;
  }
  const badCall = parts.find(({ type, name }) => type === 'tool_use' && !SAFE_TOOL_NAME.test(String(name)));
  if (badCall)
    return `messages.${index}: tool_use.name: String should match pattern '${SAFE_TOOL_NAME.source}'`;
  const isLastAnswer = role === 'assistant' && index === messages.length - 1;
  if (!isLastAnswer && (!content || (Array.isArray(content) && content.length === 0))) {
    return `messages.${index}: all messages must have non-empty content except for the optional final assistant message`;
  }
  const answered = idsOf(content, 'tool_result', 'tool_use_id');
  const called = idsOf(messages[index - 1]?.content, 'tool_use', 'id');
  const unanswered = called.find((id) => !answered.includes(id));
  if (unanswered) return `messages.${index}: tool_use id ${unanswered} has no tool_result immediately after`;
  const unasked = answered.find((id) => !called.includes(id));
  if (unasked) return `messages.${index}: unexpected tool_use_id ${unasked} in tool_result blocks`;
  return undefined;
}

function idsOf(content: unknown, type: string, field: string): string[] {
  return listRecords(content)
    .filter((block) => block.type === type)
    .map((block) => String(block[field]));
}

function startMessage({ usage }: FakeAnswer, { model }: FakeRequest) {
  return {
    id: 'msg_fake',
    type: 'message',
    role: 'assistant',
    model,
    content: [],
    container: null,
    diagnostics: null,
    stop_reason: null,
    stop_sequence: null,
    stop_details: null,
    usage: {
      input_tokens: usage.input,
      output_tokens: usage.output,
      cache_read_input_tokens: usage.cacheRead,
      cache_creation_input_tokens: usage.cacheCreation,
    },
  };
}

function stopFields({ blocks, outOfTokens, refusal }: FakeAnswer) {
  const callsTool = blocks.some((block) => isRecord(block) && 'tool' in block);
  const reason = outOfTokens ? 'max_tokens' : callsTool ? 'tool_use' : 'end_turn';
  return {
    stop_reason: refusal ? 'refusal' : reason,
    stop_sequence: null,
    stop_details: refusal?.category
      ? { type: 'refusal', category: refusal.category, explanation: null }
      : null,
  };
}

function toContentBlock(block: FakeBlock) {
  if (typeof block === 'string') return { type: 'text', text: block, citations: null };
  if ('thinking' in block) return { type: 'thinking', thinking: block.thinking, signature: 'signed' };
  const { id, name, arguments: input } = readToolBlock(block);
  return { type: 'tool_use', id, name, input, caller: { type: 'direct' } };
}

function toEmptyBlock(block: FakeBlock) {
  if (typeof block === 'string') return toContentBlock('');
  if ('thinking' in block) return { type: 'thinking', thinking: '', signature: '' };
  return { ...toContentBlock(block), input: {} };
}

function toDeltas(block: FakeBlock): object[] {
  if (typeof block === 'string') return toPieces(block).map((text) => ({ type: 'text_delta', text }));
  if ('thinking' in block) {
    const thoughts = toPieces(block.thinking).map((thinking) => ({ type: 'thinking_delta', thinking }));
    return [...thoughts, { type: 'signature_delta', signature: 'signed' }];
  }
  const { argumentText } = readToolBlock(block);
  return toPieces(argumentText).map((partial_json) => ({ type: 'input_json_delta', partial_json }));
}
