import { type ChatMessage, joinText, prependSystemText } from '../../../../utils/chat/chat-messages.js';
import { explainOpenAISilence } from '../../../../utils/chat/silent-answers.js';
import { buildSystemAnchor } from '../../../../utils/chat/system-anchor.js';
import { convertToolsToOpenAI } from '../../../../utils/chat/tool-converters.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import type { ExecuteRequestTool } from '../../local-services.js';
import { PROVIDER_ROUTES } from '../provider-routes.js';
import { guardArguments } from '../request-tools.js';
import { createProviderStreamRoute } from '../stream-route.js';
import { reportUsage, runStreamedTool, type StreamTurn, sayText } from '../stream-turn.js';
import {
  type OpenAIToolCall,
  readOpenAIAnswer,
  toOpenAIMessages,
  toToolMessages,
} from './openai-messages.js';

/** Calls of the model and of tools together. */
const MAX_STEPS = 25;

const MAX_OUTPUT_TOKENS = 8000;

const TOOL_NUDGE =
  '\n\nIMPORTANT: When writing code, HTML, or any file content, ALWAYS use the write_file_content tool to create the file rather than outputting code inline in your response. This ensures the file is saved to the project workspace where it can be previewed and rendered. After writing a file, you can use read_file_content to verify it was saved correctly.';

const DOCUMENTS_TIP =
  'Tip: To read a listed document, call get-document-chunks with { sourceName } (and optional chunkQuery). Avoid fs-read for ingested documents.';

export function createOpenAIStreamRoute(chat: ChatToolkit, provider: 'openai' | 'xai') {
  return createProviderStreamRoute(chat, provider, (turn) => answer(chat, provider, turn));
}

async function answer(chat: ChatToolkit, provider: 'openai' | 'xai', turn: StreamTurn): Promise<void> {
  const { model, toolMode } = turn;
  const client = await chat.providers[provider]();
  const tools = convertToolsToOpenAI(turn.tools);
  const executeTool = withDocumentsTip(turn);
  let messages = toOpenAIMessages(composePrompt(turn));
  const pending: OpenAIToolCall[] = [];
  let finished: Parameters<typeof toToolMessages>[0] = [];

  for (let step = 0; step < MAX_STEPS; step++) {
    const call = pending.shift();
    if (call) {
      const outcome = await runStreamedTool(turn, call, guardArguments(executeTool, call.argsError));
      finished.push({ call, outcome });
      if (pending.length > 0) continue;
      messages = [...messages, ...toToolMessages(finished)];
      finished = [];
      continue;
    }

    const body = { model, max_completion_tokens: MAX_OUTPUT_TOKENS, messages, tools };
    const route = `${PROVIDER_ROUTES[provider].path}/stream`;
    chat.captureInspection({
      provider,
      model,
      route,
      streaming: true,
      tools,
      messages,
      toolMode,
      rawBody: body,
    });
    const response = await chat.callOpenAIAdapted(client, body);
    reportUsage(chat, turn, response);
    const { text, toolCalls, message } = readOpenAIAnswer(response);
    sayText(turn, text);
    const notice = explainOpenAISilence(response);
    if (notice) turn.write({ type: 'assistantText', text: notice });
    if (toolMode === 'none' || toolCalls.length === 0) return;
    messages = [...messages, message];
    pending.push(...toolCalls);
  }
}

function composePrompt({ messages, redact, toolMode, tools }: StreamTurn): ChatMessage[] {
  const prompt = prependSystemText(redact(messages), buildSystemAnchor(tools));
  if (toolMode === 'none') return prompt;
  const index = prompt.findIndex(({ role }) => role === 'system');
  return prompt.with(index, { role: 'system', content: joinText(prompt[index]?.content) + TOOL_NUDGE });
}

/** Models take listed documents for files, which they are not. */
function withDocumentsTip({ executeTool, write }: StreamTurn): ExecuteRequestTool {
  return async (name, args) => {
    const result = await executeTool(name, args);
    if (name === 'list-ingested-documents') write({ type: 'assistantText', text: DOCUMENTS_TIP });
    return result;
  };
}
