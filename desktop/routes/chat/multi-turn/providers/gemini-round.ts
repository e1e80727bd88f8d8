/*
 * Asks a Gemini model for one round of a chat and reduces its response to spoken text and at most
 * one tool call. The tool declarations and the client are prepared before callProvider, which gets
 * the request itself as a callback. JSON output and tools exclude each other here: a round that
 * wants JSON sends no function declarations at all.
 */
import { toGeminiParts } from '../../../../utils/chat/image-parts.js';
import { explainGeminiSilence } from '../../../../utils/chat/silent-answers.js';
import { declareGeminiFunctions } from '../../../../utils/chat/tool-converters.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import {
  type ChatRound,
  type ChatRoundResult,
  callProvider,
  MAX_OUTPUT_TOKENS,
  toSpoken,
} from './chat-round.js';
import { JSON_FORMS } from './json-forms.js';

export async function askGemini(chat: ChatToolkit, round: ChatRound): Promise<ChatRoundResult> {
  const { model, system, messages, json } = round;
  const functionDeclarations = declareGeminiFunctions(round.tools);
  const client = await chat.providers.google();
  const response = await callProvider(chat, round, { provider: 'google', model }, () =>
    client.models.generateContent({
      model,
      contents: [{ role: 'system', content: system }, ...messages].map(({ role, content }) => ({
        role: role === 'assistant' ? 'model' : 'user',
        parts: toGeminiParts(content),
      })),
      config: {
        maxOutputTokens: MAX_OUTPUT_TOKENS,
        ...(json
          ? JSON_FORMS.google(json.schema)
          : functionDeclarations.length > 0 && { tools: [{ functionDeclarations }] }),
      },
    }),
  );

  // A response without candidates or content gives an empty list, so the text becomes '' and
  // toSpoken has the explanation of the silence to go by.
  const parts = response.candidates?.[0]?.content?.parts ?? [];
  const call = parts.find(({ functionCall }) => functionCall?.name)?.functionCall;
  const text = parts.find(({ text, thought }) => text && !thought)?.text ?? '';
  return {
    ...toSpoken(text, explainGeminiSilence(response)),
    ...(call?.name && { toolCall: { name: call.name, arguments: call.args ?? {} } }),
  };
}
