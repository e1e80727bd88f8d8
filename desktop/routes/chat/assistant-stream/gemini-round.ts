import { toGeminiParts } from '../../../utils/chat/image-parts.js';
import { explainGeminiSilence } from '../../../utils/chat/silent-answers.js';
import { declareGeminiFunctions } from '../../../utils/chat/tool-converters.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import { type CloudRound, MAX_OUTPUT_TOKENS, type ProviderAnswer } from './provider-round.js';

export async function askGemini(chat: ChatToolkit, round: CloudRound): Promise<ProviderAnswer> {
  const { model, system, messages } = round;
  const functionDeclarations = declareGeminiFunctions(round.tools);
  const client = await chat.providers.google();
  const response = await client.models.generateContent({
    model,
    contents: [
      { role: 'user', parts: [{ text: system }] },
      ...messages.map(({ role, content }) => ({
        role: role === 'assistant' ? 'model' : role,
        parts: toGeminiParts(content),
      })),
    ],
    config: {
      maxOutputTokens: MAX_OUTPUT_TOKENS,
      ...(functionDeclarations.length > 0 && { tools: [{ functionDeclarations }] }),
    },
  });
  const parts = response.candidates?.[0]?.content?.parts ?? [];
  return {
    text: parts.find(({ text, thought }) => text && !thought)?.text ?? '',
    toolCalls: parts.flatMap(({ functionCall: call }) =>
      call?.name ? [{ name: call.name, arguments: call.args ?? {}, providerToolId: null }] : [],
    ),
    model,
    response,
    notice: explainGeminiSilence(response),
  };
}
