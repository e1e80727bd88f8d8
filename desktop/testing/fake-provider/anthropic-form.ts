import { createHash } from 'node:crypto';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { findRefusal, MESSAGES_REFUSALS } from './model-refusals.js';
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
    content: answer.blocks.map((block) => toContentBlock(block, request)),
    ...stopFields(answer),
  }),
  toEvents(answer, request) {
    const { usage } = answer;
    const events = [
      { type: 'message_start', message: startMessage(answer, request) },
      ...answer.blocks.flatMap((block, index) => [
        { type: 'content_block_start', index, content_block: toEmptyBlock(block, request) },
        ...toDeltas(block, request).map((delta) => ({ type: 'content_block_delta', index, delta })),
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
  findFault(request) {
    const { body } = request;
    if (typeof body.max_tokens !== 'number') return 'max_tokens: Field required';
    const refusal = findRefusal(MESSAGES_REFUSALS, request);
    if (refusal) return refusal;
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
    return messages
      .map((_, index) => findMessageFault(messages, index) ?? findStaleThought(body, index))
      .find(Boolean);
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

/** It takes its thoughts back only where all before them is as it was. */
const WATCHFUL_MODEL = /^claude-((fable|mythos)-5-[12]|(opus|sonnet|haiku)-5-[56])$/;

function findStaleThought(body: JsonRecord, index: number): string | undefined {
  if (!WATCHFUL_MODEL.test(String(body.model))) return undefined;
  const messages = listRecords(body.messages);
  const thoughts = listRecords(messages[index]!.content).filter(({ type }) => type === 'thinking');
  if (thoughts.length === 0) return undefined;
  const signature = signThoughts({ ...body, messages: messages.slice(0, index) });
  return thoughts.every((thought) => thought.signature === signature)
    ? undefined
    : `messages.${index}: thinking blocks cannot follow a system prompt, tools or messages that have changed`;
}

function signThoughts({ model, system, tools, messages }: JsonRecord): string {
  if (!WATCHFUL_MODEL.test(String(model))) return 'signed';
  const read = JSON.stringify([system, tools, messages], (name, value) =>
    name === 'cache_control' ? undefined : value,
  );
  return createHash('sha256').update(read).digest('base64');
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

function toContentBlock(block: FakeBlock, { body }: FakeRequest) {
  if (typeof block === 'string') return { type: 'text', text: block, citations: null };
  if ('thinking' in block)
    return { type: 'thinking', thinking: block.thinking, signature: signThoughts(body) };
  const { id, name, arguments: input } = readToolBlock(block);
  return { type: 'tool_use', id, name, input, caller: { type: 'direct' } };
}

function toEmptyBlock(block: FakeBlock, request: FakeRequest) {
  if (typeof block === 'string') return toContentBlock('', request);
  if ('thinking' in block) return { type: 'thinking', thinking: '', signature: '' };
  return { ...toContentBlock(block, request), input: {} };
}

function toDeltas(block: FakeBlock, { body }: FakeRequest): object[] {
  if (typeof block === 'string') return toPieces(block).map((text) => ({ type: 'text_delta', text }));
  if ('thinking' in block) {
    const thoughts = toPieces(block.thinking).map((thinking) => ({ type: 'thinking_delta', thinking }));
    return [...thoughts, { type: 'signature_delta', signature: signThoughts(body) }];
  }
  const { argumentText } = readToolBlock(block);
  return toPieces(argumentText).map((partial_json) => ({ type: 'input_json_delta', partial_json }));
}
