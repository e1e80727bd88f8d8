import type {
  Content,
  FunctionCallingConfigMode,
  FunctionDeclaration,
  GenerateContentConfig,
  Part,
  Schema,
  ThinkingLevel,
} from '@google/genai';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { toGeminiParts } from '../chat/image-parts.js';
import { convertToolsToGemini } from '../chat/tool-converters.js';
import { joinSystem, readState } from './conversation.js';
import type { PlayedRound, RoundMessage, RoundRequest, ToolResult } from './model-round.js';

const CALLING_MODES = { auto: 'AUTO', any: 'ANY', none: 'NONE' };

export function toGoogleBody(request: RoundRequest) {
  const { model, messages, json, tools } = request;
  const declarations = json ? [] : convertToolsToGemini(tools ?? []);
  return {
    model,
    contents: messages.flatMap(toContents),
    config: toConfig(request, declarations),
    tools: declarations,
  };
}

function toConfig(
  { system, toolChoice, json, maxTokens, temperature, leastThought }: RoundRequest,
  functionDeclarations: FunctionDeclaration[],
): GenerateContentConfig {
  const hasTools = functionDeclarations.length > 0;
  return {
    maxOutputTokens: maxTokens,
    ...(temperature !== undefined && { temperature }),
    // Here and below, the library's own names would load it with the application.
    ...(leastThought && { thinkingConfig: { thinkingLevel: leastThought.toUpperCase() as ThinkingLevel } }),
    ...(system && { systemInstruction: { parts: [{ text: joinSystem(system) }] } }),
    ...(json && {
      responseMimeType: 'application/json',
      // The library turns plain JSON schema into the provider's own, though its type asks for the latter.
      ...(json.schema && { responseSchema: json.schema as Schema }),
    }),
    // An empty list would be refused.
    ...(hasTools && { tools: [{ functionDeclarations }] }),
    ...(toolChoice &&
      (hasTools || toolChoice === 'none') && {
        toolConfig: {
          functionCallingConfig: { mode: CALLING_MODES[toolChoice] as FunctionCallingConfigMode },
        },
      }),
  };
}

function toContents(message: RoundMessage): Content[] {
  if ('answer' in message) return replay(message);
  // There is no third role: a system message stands in its place as the user's.
  const role = message.role === 'assistant' ? 'model' : 'user';
  return [{ role, parts: toGeminiParts(message.content) }];
}

function replay({ answer, results, remarks }: PlayedRound): Content[] {
  const { parts = [] } = readState(answer, 'google').content ?? {};
  // Calls have no ids here, but they keep their order.
  const calls = [...answer.toolCalls];
  const isAnswered = (part: Part) => {
    if (!part.functionCall?.name) return !part.functionCall;
    const call = calls.shift();
    return results.some((result) => result.call === call);
  };
  // The provider refuses a conversation in which a call has no response. The rest goes back as it came: some parts
  // are signed.
  const said = parts.filter(isAnswered);
  const told = [...results.flatMap(toResponseParts), ...(remarks ? toGeminiParts(remarks) : [])];
  return [
    { role: 'model', parts: said },
    { role: 'user', parts: told },
  ].filter(({ parts }) => parts.length > 0);
}

function toResponseParts({ call: { id, name }, result, images = [] }: ToolResult): Part[] {
  return [{ functionResponse: { id, name, response: toResponse(result) } }, ...toGeminiParts(images)];
}

/** Only an object may be a response. Many tools give one as a text. */
function toResponse(result: unknown): JsonRecord {
  if (isRecord(result)) return result;
  try {
    const parsed: unknown = typeof result === 'string' && JSON.parse(result);
    if (isRecord(parsed)) return parsed;
  } catch {
    // It is plain text.
  }
  return { output: result };
}
