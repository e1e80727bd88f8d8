import type { JsonRecord } from '#shared/values/unknown-values.js';
import { findRefusal, GEMINI_REFUSALS } from './model-refusals.js';
import {
  type FakeAnswer,
  type FakeBlock,
  type FakeRequest,
  readToolBlock,
  toPieces,
  type WireForm,
} from './reply.js';
import { hasOpenReference, listRecords } from './request-reading.js';

const ERROR_NAMES: Record<number, string> = {
  400: 'INVALID_ARGUMENT',
  401: 'UNAUTHENTICATED',
  403: 'PERMISSION_DENIED',
  404: 'NOT_FOUND',
  429: 'RESOURCE_EXHAUSTED',
  503: 'UNAVAILABLE',
};

const FUNCTION_NAME = /^[A-Za-z_][A-Za-z0-9_.:-]{0,127}$/;

/** Gemini generateContent and streamGenerateContent. */
export const geminiForm: WireForm = {
  isStreamed: ({ path }) => path.includes(':streamGenerateContent'),
  toBody: (answer, request) => toResponse(answer.blocks.map(toPart), answer, request),
  toEvents(answer, request) {
    const parts = answer.blocks.flatMap((block) =>
      typeof block === 'string' ? toPieces(block).map((text) => ({ text })) : [toPart(block)],
    );
    const last = toResponse(parts.slice(-1), answer, request);
    const earlier = parts
      .slice(0, -1)
      .map((part) => ({ candidates: [toCandidate([part])], modelVersion: request.model }));
    return [...earlier, last].map((data) => ({ data }));
  },
  toError: (status, message) => ({
    error: { code: status, message, status: ERROR_NAMES[status] ?? 'INTERNAL' },
  }),
  findFault(request) {
    const { model, body } = request;
    const fault = findToolFault(listRecords(body.tools)) ?? findRefusal(GEMINI_REFUSALS, request);
    if (fault) return fault;
    const contents = listRecords(body.contents);
    if (contents.length === 0) return 'GenerateContentRequest.contents: contents is not specified';
    if (contents.some(({ role = 'user' }) => role !== 'user' && role !== 'model')) {
      return 'Please use a valid role: user, model.';
    }
    if (contents.some(({ parts }) => listRecords(parts).length === 0)) {
      return 'GenerateContentRequest.contents.parts: must include at least one parts field';
    }
    const isCall = (content?: JsonRecord) => content !== undefined && countParts(content, 'functionCall') > 0;
    if (contents.some((content, index) => isCall(content) && contents[index - 1]?.role !== 'user')) {
      return 'Please ensure that function call turn comes immediately after a user turn or after a function response turn.';
    }
    // Of several calls, only the first needs its signature.
    const calls = contents.map(({ parts }) => listRecords(parts).find((part) => 'functionCall' in part));
    if (model.startsWith('gemini-3') && calls.some((call) => call && !call.thoughtSignature)) {
      return 'Function call is missing a thought_signature in functionCall parts.';
    }
    const isUnanswered = contents.some((content, index) => {
      const called = countParts(content, 'functionCall');
      const next = contents[index + 1];
      return called > 0 && next !== undefined && countParts(next, 'functionResponse') !== called;
    });
    return isUnanswered
      ? 'Please ensure that the number of function response parts is equal to the number of function call parts of the function call turn.'
      : undefined;
  },
};

function findToolFault(tools: JsonRecord[]): string | undefined {
  for (const [place, tool] of tools.entries()) {
    const at = `tools[${place}]`;
    const declarations = listRecords(tool.functionDeclarations);
    if (declarations.length === 0) {
      return `* GenerateContentRequest.${at}.tool_type: required one_of 'tool_type' must have one initialized field`;
    }
    for (const [index, { name, parameters, parametersJsonSchema }] of declarations.entries()) {
      const declaration = `${at}.function_declarations[${index}]`;
      if (!FUNCTION_NAME.test(String(name))) {
        return `* GenerateContentRequest.${declaration}.name: Invalid function name. Must start with a letter or an underscore.`;
      }
      // The provider's own form of schemas lacks them.
      const unknownName = /"(\$ref|\$defs|anyOf)":/.exec(JSON.stringify(parameters) ?? '')?.[1];
      if (unknownName) {
        return `Invalid JSON payload received. Unknown name "${unknownName}" at '${declaration}.parameters': Cannot find field.`;
      }
      if (hasOpenReference(parametersJsonSchema)) {
        return `* GenerateContentRequest.${declaration}.parameters_json_schema: reference to undefined schema`;
      }
    }
  }
  return undefined;
}

function countParts(content: JsonRecord, field: string): number {
  return listRecords(content.parts).filter((part) => field in part).length;
}

function toResponse(parts: object[], answer: FakeAnswer, { model }: FakeRequest) {
  const { usage, outOfTokens, refusal } = answer;
  return {
    ...(refusal
      ? { promptFeedback: { blockReason: 'SAFETY' } }
      : { candidates: [{ ...toCandidate(parts), finishReason: outOfTokens ? 'MAX_TOKENS' : 'STOP' }] }),
    usageMetadata: {
      promptTokenCount: usage.input,
      candidatesTokenCount: usage.output,
      cachedContentTokenCount: usage.cacheRead,
      totalTokenCount: usage.input + usage.output,
    },
    modelVersion: model,
    responseId: 'fake',
  };
}

function toCandidate(parts: object[]) {
  return { content: { role: 'model', parts }, index: 0 };
}

function toPart(block: FakeBlock): object {
  if (typeof block === 'string') return { text: block };
  if ('thinking' in block) return { text: block.thinking, thought: true };
  const { name, arguments: args } = readToolBlock(block);
  return { functionCall: { name, args }, thoughtSignature: 'signed' };
}
