/*
 * Asks an OpenAI or xAI model for one round and reduces its completion to spoken text and at most
 * one tool call. The messages are redacted and converted first, then callProvider gets send as its
 * callback. That function picks one of two request forms, and both give the same completion type,
 * so the code after it need not know which was used.
 */
import type { ChatCompletionMessageParam } from 'openai/resources/chat/completions';
import { toOpenAIContent } from '../../../../utils/chat/image-parts.js';
import { isResponsesApiModel, supportsMaxTokensParam } from '../../../../utils/chat/openai-helpers.js';
import type { OpenAICompletion } from '../../../../utils/chat/openai-messages.js';
import { explainOpenAISilence } from '../../../../utils/chat/silent-answers.js';
import { readToolArguments } from '../../../../utils/chat/tool-arguments.js';
import { convertToolsToOpenAI, isOpenAIToolName } from '../../../../utils/chat/tool-converters.js';
import type { ProposedToolCall } from '../../../../utils/chat/tool-loop-guard.js';
import { redactPIIMessages } from '../../../../utils/redaction/redact-pii.js';
import type { ChatToolkit } from '../../chat-toolkit.js';
import {
  type ChatRound,
  type ChatRoundResult,
  callProvider,
  MAX_OUTPUT_TOKENS,
  toSpoken,
} from './chat-round.js';
import { JSON_FORMS } from './json-forms.js';

/** xAI speaks like OpenAI. */
export async function askOpenAI(
  chat: ChatToolkit,
  provider: 'openai' | 'xai',
  round: ChatRound,
): Promise<ChatRoundResult> {
  const { model, json } = round;
  const client = await chat.providers[provider]();
  // The system text is put in front before the redaction, so personal data is taken out of it as
  // well as out of the conversation.
  const messages = redactPIIMessages([{ role: 'system', content: round.system }, ...round.messages]).map(
    ({ role, content }) => ({ role, content: toOpenAIContent(content) }),
  );

  function send(): Promise<OpenAICompletion> {
    // Without tools, which JSON never goes together with, Chat Completions serves these models too.
    if (!json && isResponsesApiModel(model)) {
      const tools = convertToolsToOpenAI(round.tools);
      return chat.callOpenAIAdapted(client, {
        model,
        messages,
        tools,
        max_completion_tokens: MAX_OUTPUT_TOKENS,
      });
    }
    // Names that OpenAI does not accept are dropped, and when none is left the functions field is
    // omitted instead of sent empty.
    const functions = round.tools.filter(({ name }) => isOpenAIToolName(name));
    return client.chat.completions.create({
      model,
      // Looser than the library's type, which has no message with other content than text and parts.
      messages: messages as ChatCompletionMessageParam[],
      [supportsMaxTokensParam(model) ? 'max_tokens' : 'max_completion_tokens']: MAX_OUTPUT_TOKENS,
      ...(json
        ? JSON_FORMS.openai(json.schema)
        : functions.length > 0 && { functions, function_call: 'auto' }),
    });
  }

  const response = await callProvider(chat, round, { provider, model }, send);
  const message = response.choices[0]?.message;
  // An empty list of choices is an error, unlike a message without content, which toSpoken
  // handles.
  if (!message) throw new Error(`${model} sent no answer`);
  const spoken = toSpoken(message.content ?? '', explainOpenAISilence(response));
  return { ...spoken, toolCall: readToolCall(message) };
}

function readToolCall(message: OpenAICompletion['choices'][0]['message']): ProposedToolCall | undefined {
  // The function_call field, which answers a request made with functions, goes first. Otherwise
  // the first entry of tool_calls counts, provided that it is a function. Further calls in the
  // same message are dropped.
  const [first] = message.tool_calls ?? [];
  const call = message.function_call ?? (first?.type === 'function' ? first.function : undefined);
  return call && { name: call.name, ...readToolArguments(call.arguments) };
}
