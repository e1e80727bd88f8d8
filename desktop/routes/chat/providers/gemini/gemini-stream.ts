import type {
  Content,
  FunctionCallingConfigMode,
  GenerateContentConfig,
  GenerateContentResponse,
  Part,
} from '@google/genai';
import { explainGeminiSilence } from '../../../../utils/chat/silent-answers.js';
import { buildSystemAnchor } from '../../../../utils/chat/system-anchor.js';
import { convertToolsToGemini } from '../../../../utils/chat/tool-converters.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import { createProviderStreamRoute } from '../stream-route.js';
import { reportUsage, type StreamTurn, sayText } from '../stream-turn.js';
import { type GeminiCall, listCalls, runGeminiCall } from './gemini-calls.js';
import { listTexts, toGeminiContents, toUserContent } from './gemini-contents.js';
import { EMPTY_REPLY_NUDGE, FIRST_STEP_NUDGE, TOOL_GUIDANCE, TOOL_PREAMBLE } from './prompt-texts.js';
import { findQuestion } from './search-query.js';

/** In each, the model answers and one tool runs, or one more tool of the same answer. */
const MAX_STEPS = 25;

const MAX_OUTPUT_TOKENS = 8000;
const TEMPERATURE = 0.2;

/** Gemini tends to write about tools in place of calling them, and to answer nothing: both are made up for here. */
export function createGeminiStreamRoute(chat: ChatToolkit) {
  return createProviderStreamRoute(chat, 'google', (turn) => answer(chat, turn));
}

async function answer(chat: ChatToolkit, turn: StreamTurn): Promise<void> {
  const { toolMode } = turn;
  const hasTools = toolMode !== 'none';
  const ask = await connect(chat, turn);
  const question = findQuestion(turn.messages);
  let contents = [...(hasTools ? [toUserContent(TOOL_PREAMBLE)] : []), ...toGeminiContents(turn)];
  const pending: GeminiCall[] = [];
  let responses: Part[] = [];
  let notice: string | undefined;

  for (let step = 1; step <= MAX_STEPS; step++) {
    if (pending.length === 0) {
      let response: GenerateContentResponse;
      try {
        response = await ask(contents);
      } catch (error) {
        closeFailedTurn(turn, chat.describeFailure(error) || 'Unknown error');
        return;
      }
      notice = explainGeminiSilence(response);
      const parts = response.candidates?.[0]?.content?.parts ?? [];
      const text = listTexts(parts).join('\n');
      if (!parts.some(({ functionCall }) => functionCall)) {
        const nudge = chooseNudge(text, { isToolWanted: step === 1 && hasTools && toolMode !== 'force' });
        if (nudge) {
          contents = [...contents, toUserContent(nudge)];
          continue;
        }
      }
      sayText(turn, text);
      if (!hasTools) return;
      pending.push(...listCalls(parts, text));
      if (pending.length === 0) return;
      contents = [...contents, { role: 'model', parts }];
    }

    responses.push(...(await runGeminiCall(turn, pending.shift()!, question)));
    if (pending.length > 0) continue;
    // The provider wants the responses to all calls of an answer together.
    contents = [...contents, { role: 'user', parts: responses }];
    responses = [];
  }
  if (notice) turn.write({ type: 'assistantText', text: notice });
}

async function connect(chat: ChatToolkit, turn: StreamTurn) {
  const { model, provider, toolMode } = turn;
  const client = await chat.providers.google();
  const functionDeclarations = convertToolsToGemini(turn.tools);
  const hasTools = toolMode !== 'none';
  const config: GenerateContentConfig = {
    ...(hasTools && { tools: [{ functionDeclarations }] }),
    // The library's own names for these would load it with the application.
    toolConfig: {
      functionCallingConfig: { mode: (hasTools ? 'AUTO' : 'NONE') as FunctionCallingConfigMode },
    },
    maxOutputTokens: MAX_OUTPUT_TOKENS,
    temperature: TEMPERATURE,
    systemInstruction: { parts: [{ text: `${buildSystemAnchor(turn.tools)}\n\n${TOOL_GUIDANCE}` }] },
  };

  return async (contents: Content[]): Promise<GenerateContentResponse> => {
    const body = { model, contents, config };
    chat.captureInspection({
      provider,
      model,
      route: '/gemini-chat/stream',
      streaming: true,
      tools: functionDeclarations,
      messages: contents,
      toolMode,
      rawBody: body,
    });
    const response = await client.models.generateContent(body);
    reportUsage(chat, turn, response);
    return response;
  };
}

/** What the model is asked to do instead of an answer that calls no tool, if that is not good enough. */
function chooseNudge(text: string, { isToolWanted }: { isToolWanted: boolean }): string | undefined {
  if (!text) return EMPTY_REPLY_NUDGE;
  return isToolWanted ? FIRST_STEP_NUDGE : undefined;
}

/** The answer is closed all the same, with what there is of it. */
function closeFailedTurn(turn: StreamTurn, error: string): void {
  turn.write({ type: 'error', error });
  turn.ending = { text: turn.finalText || `⚠️ Gemini API Error: ${error}`, error };
}
