import type OpenAI from 'openai';
import type { ChatCompletionMessageParam, ChatCompletionTool } from 'openai/resources/chat/completions';
import type { DebugLog } from '../../../src/backend/base/debug-log.js';
import { isResponsesApiModel } from './openai-helpers.js';
import type { OpenAICompletion, OpenAIMessage } from './openai-messages.js';
import {
  convertMessagesToResponsesInput,
  convertResponsesToChatCompletion,
  convertToolsForResponsesApi,
} from './responses-converters.js';

type AdaptedRequest = {
  model: string;
  messages: OpenAIMessage[];
  tools?: ChatCompletionTool[];
  max_completion_tokens?: number;
};

type CallOpenAIAdapted = (
  client: OpenAI,
  request: AdaptedRequest,
  options?: { signal?: AbortSignal },
) => Promise<OpenAICompletion>;

/**
 * One call that takes and gives the form of Chat Completions for every OpenAI and xAI model, also for those that answer
 * only through the Responses interface.
 */
export function createOpenAIAdapter({ debugLog }: { debugLog?: DebugLog } = {}) {
  const callOpenAIAdapted: CallOpenAIAdapted = async (client, request, options) => {
    const { model, messages, tools, max_completion_tokens: limit } = request;
    if (!isResponsesApiModel(model)) {
      return client.chat.completions.create(
        {
          model,
          // Looser than the library's type, which has no message with other content than text and parts.
          messages: messages as ChatCompletionMessageParam[],
          ...(limit && { max_completion_tokens: limit }),
          // An empty list would be refused.
          ...(tools?.length && { tools }),
        },
        options,
      );
    }

    debugLog?.(`Responses interface: ${model}`);
    const { instructions, input } = convertMessagesToResponsesInput(messages);
    const responsesTools = convertToolsForResponsesApi(tools);
    const response = await client.responses.create(
      {
        model,
        input,
        // This interface would keep every conversation at the provider, where nobody asks for it again.
        store: false,
        ...(instructions && { instructions }),
        ...(responsesTools?.length && { tools: responsesTools }),
        ...(limit && { max_output_tokens: limit }),
      },
      options,
    );
    return convertResponsesToChatCompletion(response);
  };
  return callOpenAIAdapted;
}
