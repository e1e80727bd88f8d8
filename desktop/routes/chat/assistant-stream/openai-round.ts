import { toOpenAIContent } from '../../../utils/chat/image-parts.js';
import { explainOpenAISilence } from '../../../utils/chat/silent-answers.js';
import { readToolArguments } from '../../../utils/chat/tool-arguments.js';
import { convertToolsToOpenAI } from '../../../utils/chat/tool-converters.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import { type CloudRound, MAX_OUTPUT_TOKENS, type ProviderAnswer } from './provider-round.js';

/** xAI speaks like OpenAI. */
export async function askOpenAI(
  chat: ChatToolkit,
  provider: 'openai' | 'xai',
  { model, system, messages, tools }: CloudRound,
): Promise<ProviderAnswer> {
  const response = await chat.callOpenAIAdapted(await chat.providers[provider](), {
    model,
    messages: [
      { role: 'system', content: system },
      ...messages.map(({ role, content }) => ({ role, content: toOpenAIContent(content) })),
    ],
    tools: convertToolsToOpenAI(tools),
    max_completion_tokens: MAX_OUTPUT_TOKENS,
  });
  const message = response.choices[0]?.message;
  return {
    text: message?.content ?? '',
    toolCalls: (message?.tool_calls ?? []).flatMap((call) =>
      call.type === 'function' && call.function.name
        ? [
            {
              name: call.function.name,
              ...readToolArguments(call.function.arguments),
              providerToolId: call.id,
            },
          ]
        : [],
    ),
    model,
    response,
    notice: explainOpenAISilence(response),
  };
}
