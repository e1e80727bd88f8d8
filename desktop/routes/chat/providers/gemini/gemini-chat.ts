import type { Content, FunctionCall, GenerateContentParameters, Part } from '@google/genai';
import { convertToolsToGemini } from '../../../../utils/chat/tool-converters.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import { createDirectChatRoute, type DirectRequest, readMaxTokens, toTextTurn } from '../direct-chat.js';
import { runTool } from '../request-tools.js';
import { listTexts, readParts, toGeminiContents, toResponseParts } from './gemini-contents.js';

const MAX_OUTPUT_TOKENS = 16_384;
const MAX_REQUESTED_TOKENS = 32_768;
const MAX_FOLLOW_UP_TOKENS = 8000;

/** A model that never stops calling tools would cost the user's money without end. */
const MAX_TOOL_CALLS = 25;

type CallPart = Part & { functionCall: FunctionCall & { name: string } };

/** One tool in each round, until the model answers without one. */
export function createGeminiChatRoute(chat: ChatToolkit) {
  return createDirectChatRoute(chat, 'google', (request) => answer(chat, request));
}

async function answer(chat: ChatToolkit, request: DirectRequest): Promise<void> {
  const { model, toolMode, turns } = request;
  const client = await chat.providers.google();
  const functionDeclarations = convertToolsToGemini(request.tools);
  const contents = toGeminiContents(request);

  const toBody = (conversation: Content[], maxOutputTokens: number): GenerateContentParameters => ({
    model,
    contents: conversation,
    config: { tools: [{ functionDeclarations }], maxOutputTokens },
  });
  async function ask(body: GenerateContentParameters): Promise<Part[]> {
    const response = await client.models.generateContent(body);
    chat.recordUsageSafe({ ...request.account, provider: 'google', model, response });
    return readParts(response);
  }

  const limits = { fallback: MAX_OUTPUT_TOKENS, max: MAX_REQUESTED_TOKENS };
  const body = toBody(contents, readMaxTokens(request.generation, limits));
  chat.captureInspection({
    provider: 'google',
    model,
    route: '/gemini-chat',
    tools: functionDeclarations,
    messages: contents,
    toolMode,
    rawBody: body,
  });
  const parts = await ask(body);
  const call = toolMode === 'none' ? undefined : findCall(parts);
  const closing = call
    ? await playToolRounds(request, { parts, call, contents }, (conversation) =>
        ask(toBody(conversation, MAX_FOLLOW_UP_TOKENS)),
      )
    : (listTexts(parts)[0] ?? '');
  turns.push(toTextTurn(closing));
}

/** Gives the text that closes the turn: the model's, or one that stands for it. */
async function playToolRounds(
  request: DirectRequest,
  first: { parts: Part[]; call: CallPart; contents: Content[] },
  ask: (conversation: Content[]) => Promise<Part[]>,
): Promise<string> {
  const maxToolCalls = Math.min(request.maxToolCalls, MAX_TOOL_CALLS);
  let { parts, contents } = first;
  let call: CallPart | undefined = first.call;
  let ran = 0;
  while (call) {
    const { functionCall } = call;
    const { name: toolName, args: toolArgs = {} } = functionCall;
    const outcome = await runTool(request.executeTool, toolName, toolArgs);
    const { result: toolResult, status } = outcome;
    request.turns.push({ type: 'toolCall', toolName, toolArgs, toolResult, status });
    ran += 1;
    if (ran === maxToolCalls) return `(Reached maximum of ${maxToolCalls} tool calls per roundtable turn)`;

    contents = [
      ...contents,
      // The provider refuses a conversation in which a call has no response.
      { role: 'model', parts: parts.filter((part) => part === call || !part.functionCall) },
      { role: 'user', parts: toResponseParts(functionCall, outcome) },
    ];
    try {
      parts = await ask(contents);
    } catch {
      // What the tools did stands, so the caller has to hear of it.
      return `(${ran} tool(s) executed successfully, but follow-up response was invalid)`;
    }
    const [text] = listTexts(parts);
    if (text) return text;
    call = findCall(parts);
  }
  return `(${ran} tool(s) executed successfully)`;
}

function findCall(parts: Part[]): CallPart | undefined {
  return parts.find((part): part is CallPart => Boolean(part.functionCall?.name));
}
