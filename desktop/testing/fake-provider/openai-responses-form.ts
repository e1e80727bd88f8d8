import type { JsonRecord } from '#shared/values/unknown-values.js';
import { findRefusal, RESPONSES_REFUSALS } from './model-refusals.js';
import { findFunctionFault, toOpenAIError } from './openai-chat-form.js';
import { type FakeAnswer, type FakeRequest, readToolBlock, toPieces, type WireForm } from './reply.js';
import { listRecords, OPENAI_TOOL_NAME } from './request-reading.js';

/** OpenAI Responses. */
export const openaiResponsesForm: WireForm = {
  isStreamed: ({ body }) => body.stream === true,
  toBody: toResponse,
  toEvents(answer, request) {
    const response = toResponse(answer, request);
    const events = [
      { type: 'response.created', response: { ...response, status: 'in_progress', output: [], usage: null } },
      ...response.output.flatMap((item, output_index) => [
        {
          type: 'response.output_item.added',
          output_index,
          item: { ...item, status: 'in_progress', content: [] },
        },
        ...toItemEvents(item, output_index),
        { type: 'response.output_item.done', output_index, item },
      ]),
      { type: answer.outOfTokens ? 'response.incomplete' : 'response.completed', response },
    ];
    return events.map((event, sequence_number) => ({
      event: event.type,
      data: { ...event, sequence_number },
    }));
  },
  toError: toOpenAIError,
  findFault(request) {
    const { body } = request;
    const fault = findFunctionFault(listRecords(body.tools), '') ?? findRefusal(RESPONSES_REFUSALS, request);
    if (fault) return fault;
    const items = listRecords(body.input);
    const unsealed = items.find(({ type, encrypted_content }) => type === 'reasoning' && !encrypted_content);
    if (unsealed && body.store === false) {
      return `Item with id '${unsealed.id}' not found. Items are not persisted when \`store\` is set to false.`;
    }
    const badCall = items.find(
      ({ type, name }) => type === 'function_call' && !OPENAI_TOOL_NAME.test(String(name)),
    );
    if (badCall) return `Invalid 'input.name': '${badCall.name}' does not match pattern.`;
    const isEnd = (item?: JsonRecord) =>
      !item || item.type === 'function_call_output' || item.role === 'user';
    const left = items.find(({ type }, index) => type === 'reasoning' && isEnd(items[index + 1]));
    if (left)
      return `Item '${left.id}' of type 'reasoning' was provided without its required following item.`;
    const called = items.filter(({ type }) => type === 'function_call').map(({ call_id }) => call_id);
    const answered = items
      .filter(({ type }) => type === 'function_call_output')
      .map(({ call_id }) => call_id);
    const unanswered = called.find((id) => !answered.includes(id));
    if (unanswered) return `No tool output found for function call ${unanswered}.`;
    const unasked = answered.find((id) => !called.includes(id));
    return unasked ? `No tool call found for function call output with call_id ${unasked}.` : undefined;
  },
};

function toResponse(answer: FakeAnswer, { model, body }: FakeRequest) {
  const { usage, outOfTokens } = answer;
  return {
    id: 'resp_fake',
    object: 'response',
    created_at: 1_767_225_600,
    status: outOfTokens ? 'incomplete' : 'completed',
    error: null,
    incomplete_details: outOfTokens ? { reason: 'max_output_tokens' } : null,
    model,
    output: toOutput(answer, body),
    usage: {
      input_tokens: usage.input,
      input_tokens_details: { cached_tokens: usage.cacheRead },
      output_tokens: usage.output,
      output_tokens_details: { reasoning_tokens: 0 },
      total_tokens: usage.input + usage.output,
    },
  };
}

function toOutput({ blocks, refusal }: FakeAnswer, { include }: JsonRecord): JsonRecord[] {
  const isSealed = Array.isArray(include) && include.includes('reasoning.encrypted_content');
  if (refusal) return [toMessage('item_1', { type: 'refusal', refusal: 'I cannot help with that.' })];
  return blocks.map((block, index) => {
    const id = `item_${index + 1}`;
    if (typeof block === 'string')
      return toMessage(id, { type: 'output_text', text: block, annotations: [] });
    if ('thinking' in block) {
      const summary = [{ type: 'summary_text', text: block.thinking }];
      return { type: 'reasoning', id, summary, ...(isSealed && { encrypted_content: 'sealed' }) };
    }
    const { id: call_id, name, argumentText } = readToolBlock(block);
    return { type: 'function_call', id, call_id, name, arguments: argumentText, status: 'completed' };
  });
}

function toMessage(id: string, part: JsonRecord) {
  return { type: 'message', id, role: 'assistant', status: 'completed', content: [part] };
}

/** A text or the arguments of a call piece by piece; other items come whole. */
function toItemEvents(item: JsonRecord, output_index: number): { type: string }[] {
  const place = { item_id: item.id, output_index };
  if (item.type === 'function_call') {
    const name = 'response.function_call_arguments';
    const deltas = toPieces(String(item.arguments)).map((delta) => ({
      type: `${name}.delta`,
      ...place,
      delta,
    }));
    return [...deltas, { type: `${name}.done`, ...place, arguments: item.arguments } as { type: string }];
  }
  return listRecords(item.content).flatMap((part, content_index) => {
    const at = { ...place, content_index };
    const text = String(part.text ?? part.refusal);
    const name = part.type === 'refusal' ? 'response.refusal' : 'response.output_text';
    return [
      { type: 'response.content_part.added', ...at, part: { ...part, text: '' } },
      ...toPieces(text).map((delta) => ({ type: `${name}.delta`, ...at, delta })),
      { type: `${name}.done`, ...at, text },
      { type: 'response.content_part.done', ...at, part },
    ];
  });
}
