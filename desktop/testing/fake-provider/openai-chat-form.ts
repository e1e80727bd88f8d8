import type { JsonRecord } from '#shared/values/unknown-values.js';
import { CHAT_REFUSALS, findRefusal } from './model-refusals.js';
import {
  type FakeAnswer,
  type FakeRequest,
  type Fault,
  textsOf,
  toolsOf,
  toPieces,
  type WireForm,
} from './reply.js';
import { hasChoiceOnTop, isStrictSchema, listRecords, OPENAI_TOOL_NAME } from './request-reading.js';

const ERROR_TYPES: Record<number, string> = {
  400: 'invalid_request_error',
  401: 'invalid_request_error',
  429: 'rate_limit_exceeded',
};

const MAX_TOOLS = 128;

const PART_TYPES = ['text', 'image_url', 'input_audio', 'file', 'refusal'];

export function toOpenAIError(status: number, message: string, param: string | null = null) {
  return { error: { message, type: ERROR_TYPES[status] ?? 'server_error', param, code: null } };
}

/** What both interfaces refuse of a list of functions, each with the way to its fields. */
export function findFunctionFault(functions: JsonRecord[], way: string): Fault | undefined {
  if (functions.length > MAX_TOOLS) {
    const message = `Invalid 'tools': array too long. Expected an array with maximum length ${MAX_TOOLS}, but got an array with length ${functions.length} instead.`;
    return { message, param: 'tools' };
  }
  for (const [index, { name, parameters }] of functions.entries()) {
    const place = `tools[${index}]${way}`;
    if (!OPENAI_TOOL_NAME.test(String(name))) {
      const message = `Invalid '${place}.name': string does not match pattern '${OPENAI_TOOL_NAME.source}'.`;
      return { message, param: `${place}.name` };
    }
    if (hasChoiceOnTop(parameters)) {
      const message = `Invalid schema for function '${name}': schema must have type 'object' and not have 'oneOf'/'anyOf'/'allOf'/'enum'/'not' at the top level.`;
      return { message, param: `${place}.parameters` };
    }
  }
  return undefined;
}

/** OpenAI Chat Completions, also xAI's. */
export const openaiChatForm: WireForm = {
  isStreamed: ({ body }) => body.stream === true,
  toBody: (answer, request) => ({
    ...envelope(request, 'chat.completion'),
    choices: [
      {
        index: 0,
        message: toMessage(answer),
        logprobs: null,
        finish_reason: finishReason(answer),
      },
    ],
    usage: toUsage(answer),
  }),
  toEvents(answer, request) {
    const chunk = (delta: object, finish_reason: string | null = null) => ({
      ...envelope(request, 'chat.completion.chunk'),
      choices: [{ index: 0, delta, logprobs: null, finish_reason }],
    });
    const events = [
      chunk({ role: 'assistant', content: '', refusal: null }),
      ...(answer.refusal ? [chunk({ refusal: 'I cannot help with that.' })] : []),
      ...textsOf(answer)
        .flatMap(toPieces)
        .map((content) => chunk({ content })),
      ...toolsOf(answer).flatMap(({ id, name, argumentText }, index) => [
        chunk({ tool_calls: [{ index, id, type: 'function', function: { name, arguments: '' } }] }),
        ...toPieces(argumentText).map((text) =>
          chunk({ tool_calls: [{ index, function: { arguments: text } }] }),
        ),
      ]),
      chunk({}, finishReason(answer)),
    ];
    const wantsUsage = listRecords([request.body.stream_options]).some(({ include_usage }) => include_usage);
    const usage = { ...envelope(request, 'chat.completion.chunk'), choices: [], usage: toUsage(answer) };
    return [...events, ...(wantsUsage ? [usage] : []), '[DONE]'].map((data) => ({ data }));
  },
  toError: toOpenAIError,
  findFault(request) {
    const { body } = request;
    if (Array.isArray(body.tools) && body.tools.length === 0) {
      return "Invalid 'tools': empty array. Expected an array with minimum length 1.";
    }
    const tools = listRecords(body.tools).flatMap((tool) => listRecords([tool.function]));
    const toolFault = findFunctionFault(tools, '.function');
    if (toolFault) return toolFault;
    const refusal = findRefusal(CHAT_REFUSALS, request);
    if (refusal) return refusal;
    const schema = listRecords([body.response_format]).flatMap((format) => listRecords([format.json_schema]));
    if (!schema.every((format) => isStrictSchema(format.schema))) {
      return "Invalid schema for response_format 'response': 'additionalProperties' is required to be supplied and to be false, and 'required' to include every key in properties.";
    }
    return findMessageFault(listRecords(body.messages));
  },
};

function findMessageFault(messages: Record<string, unknown>[]): string | undefined {
  if (messages.length === 0) return "Invalid 'messages': empty array.";
  let open: string[] = [];
  for (const [index, { role, content, tool_calls, tool_call_id }] of messages.entries()) {
    const badPart = listRecords(content).find(({ type }) => !PART_TYPES.includes(String(type)));
    if (badPart) return `Invalid value: '${badPart.type}' in messages[${index}].content.`;
    if (Array.isArray(content) ? content.length === 0 : !tool_calls && typeof content !== 'string') {
      return `Invalid value for 'content': expected a string or a list of parts in messages[${index}].`;
    }
    const badCall = listRecords(tool_calls)
      .flatMap((call) => listRecords([call.function]))
      .find(({ name }) => !OPENAI_TOOL_NAME.test(String(name)));
    if (badCall) return `Invalid 'messages[${index}].tool_calls': '${badCall.name}' does not match pattern.`;
    if (role === 'tool') {
      if (!open.includes(String(tool_call_id))) {
        return `messages[${index}]: messages with role 'tool' must be a response to a preceding message with 'tool_calls'.`;
      }
      open = open.filter((id) => id !== tool_call_id);
    } else if (open.length > 0) {
      break;
    } else {
      open = listRecords(tool_calls).map(({ id }) => String(id));
    }
  }
  return open.length === 0
    ? undefined
    : `An assistant message with 'tool_calls' must be followed by tool messages responding to each 'tool_call_id'. Missing: ${open.join(', ')}`;
}

function envelope({ model }: FakeRequest, object: string) {
  return { id: 'chatcmpl-fake', object, created: 1_767_225_600, model };
}

function toMessage(answer: FakeAnswer) {
  const calls = toolsOf(answer).map(({ id, name, argumentText }) => ({
    id,
    type: 'function',
    function: { name, arguments: argumentText },
  }));
  return {
    role: 'assistant',
    content: textsOf(answer).join('') || null,
    refusal: answer.refusal ? 'I cannot help with that.' : null,
    ...(calls.length > 0 && { tool_calls: calls }),
  };
}

function finishReason(answer: FakeAnswer): string {
  if (answer.outOfTokens) return 'length';
  return toolsOf(answer).length > 0 ? 'tool_calls' : 'stop';
}

function toUsage({ usage }: FakeAnswer) {
  return {
    prompt_tokens: usage.input,
    completion_tokens: usage.output,
    total_tokens: usage.input + usage.output,
    prompt_tokens_details: { cached_tokens: usage.cacheRead },
  };
}
