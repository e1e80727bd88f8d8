import type { JsonRecord } from '../../../../../src/shared/records.js';
import type { ChatMessage } from '../../../../utils/chat/chat-messages.js';
import { listReadableParts, toOpenAIContent } from '../../../../utils/chat/image-parts.js';
import type { OpenAICompletion, OpenAIMessage } from '../../../../utils/chat/openai-messages.js';
import { readToolArguments } from '../../../../utils/chat/tool-arguments.js';
import type { ToolOutcome } from '../request-tools.js';

// The form of Chat Completions, which xAI's models take too.

export type OpenAIToolCall = {
  id: string;
  name: string;
  args: JsonRecord;
  /** Set when the model wrote arguments that cannot be read. */
  argsError?: string;
};

export type OpenAIAnswer = {
  text: string;
  toolCalls: OpenAIToolCall[];
  /** The answer as the conversation goes on with it. */
  message: OpenAIMessage;
};

export function toOpenAIMessages(messages: ChatMessage[]): OpenAIMessage[] {
  return messages.map(({ role, content }) => {
    const parts = listReadableParts(content);
    return { role, content: parts.length > 0 ? toOpenAIContent(parts) : content };
  });
}

export function readOpenAIAnswer({ choices }: OpenAICompletion): OpenAIAnswer {
  const { content = null, tool_calls } = choices[0]?.message ?? {};
  // No other kind of tool is ever offered.
  const calls = (tool_calls ?? []).filter((call) => call.type === 'function');
  return {
    // A line break before a call is no answer.
    text: content?.trim() ? content : '',
    toolCalls: calls.map(({ id, function: { name, arguments: text } }) => {
      const { arguments: args, argsError } = readToolArguments(text);
      return { id, name, args, argsError };
    }),
    message: { role: 'assistant', content, ...(calls.length > 0 && { tool_calls: calls }) },
  };
}

/**
 * What the model is told of all the calls of one answer. These messages hold no pictures, and nothing may stand between
 * them, so the pictures follow as the user's.
 */
export function toToolMessages(finished: { call: OpenAIToolCall; outcome: ToolOutcome }[]): OpenAIMessage[] {
  const results = finished.map(({ call, outcome }) => ({
    role: 'tool',
    content: JSON.stringify(outcome.result),
    tool_call_id: call.id,
  }));
  const images = finished.flatMap(({ call, outcome: { image } }) => {
    const text = `Here is the image from the ${call.name} tool:`;
    return image ? [{ role: 'user', content: toOpenAIContent([{ type: 'text', text }, image]) }] : [];
  });
  return [...results, ...images];
}
