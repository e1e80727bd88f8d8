import type {
  ChatCompletionMessageFunctionToolCall,
  ChatCompletionMessageToolCall,
} from 'openai/resources/chat/completions';
import type { CompletionUsage } from 'openai/resources/completions';

/** A message in the form of Chat Completions, as the chat routes build it. */
export type OpenAIMessage = {
  role: string;
  content?: unknown;
  tool_calls?: ChatCompletionMessageFunctionToolCall[];
  tool_call_id?: string;
};

/** What the chat routes read of a Chat Completions result. */
export type OpenAICompletion = {
  choices: {
    message: {
      role: 'assistant';
      content: string | null;
      /** The model's words where it declines, in place of `content`. */
      refusal?: string | null;
      tool_calls?: ChatCompletionMessageToolCall[];
      /** In place of `tool_calls`, when the tools were offered as `functions`. */
      function_call?: { name: string; arguments: string } | null;
    };
    finish_reason: string;
  }[];
  usage?: CompletionUsage;
};
