import type { ChatCompletionTool } from 'openai/resources/chat/completions';
import type { Response, ResponseInputItem, Tool } from 'openai/resources/responses/responses';
import { isRecord } from '../../../src/shared/records.js';
import { contentToText } from './chat-messages.js';
import type { OpenAICompletion, OpenAIMessage } from './openai-messages.js';

export function convertMessagesToResponsesInput(messages: OpenAIMessage[]) {
  const instructions = messages
    .filter(({ role }) => role === 'system')
    .map(({ content }) => contentToText(content))
    .join('\n');
  const input = messages.filter(({ role }) => role !== 'system').flatMap(convertMessage);
  // The parts of a message are the caller's own; the library's type knows only those it lists.
  return { instructions, input: input as ResponseInputItem[] };
}

export function convertToolsForResponsesApi(tools: ChatCompletionTool[] | undefined): Tool[] | undefined {
  if (!Array.isArray(tools)) return undefined;
  const converted = tools.map((tool) => {
    if (tool.type !== 'function' || !isRecord(tool.function)) return tool;
    const { name, description, parameters } = tool.function;
    // Otherwise this interface makes the model fill in every argument that may be left out.
    return { type: 'function', name, description, parameters, strict: false };
  });
  // Only function tools have another form here.
  return converted as Tool[];
}

export function convertResponsesToChatCompletion(response: Response): OpenAICompletion {
  const toolCalls = (response.output ?? [])
    .filter((item) => item.type === 'function_call')
    .map((item) => ({
      id: item.call_id,
      type: 'function' as const,
      function: { name: item.name, arguments: item.arguments },
    }));
  const refusal = findRefusal(response);
  const { usage, incomplete_details: cut } = response;
  const end = cut?.reason === 'max_output_tokens' ? 'length' : 'stop';
  return {
    choices: [
      {
        message: {
          role: 'assistant',
          content: response.output_text || null,
          ...(refusal && { refusal }),
          ...(toolCalls.length > 0 && { tool_calls: toolCalls }),
        },
        finish_reason: toolCalls.length > 0 ? 'tool_calls' : end,
      },
    ],
    usage: {
      prompt_tokens: usage?.input_tokens ?? 0,
      completion_tokens: usage?.output_tokens ?? 0,
      total_tokens: usage?.total_tokens ?? 0,
      prompt_tokens_details: { cached_tokens: usage?.input_tokens_details?.cached_tokens ?? 0 },
    },
  };
}

function findRefusal({ output }: Response): string | undefined {
  const parts = (output ?? []).flatMap((item) => (item.type === 'message' ? item.content : []));
  return parts.find((part) => part.type === 'refusal')?.refusal;
}

function convertMessage({ role, content, tool_calls, tool_call_id }: OpenAIMessage): object[] {
  if (role === 'assistant' && tool_calls?.length) {
    const calls = tool_calls.map((call) => ({
      type: 'function_call',
      call_id: call.id,
      name: call.function.name,
      arguments: call.function.arguments,
    }));
    return content ? [{ role, content }, ...calls] : calls;
  }
  if (role === 'tool') {
    return [{ type: 'function_call_output', call_id: tool_call_id, output: contentToText(content) }];
  }
  if (role === 'user' && Array.isArray(content)) return [{ role, content: content.map(convertPart) }];
  return [{ role, content }];
}

function convertPart(part: unknown): unknown {
  if (!isRecord(part)) return part;
  if (part.type === 'text') return { type: 'input_text', text: part.text };
  if (part.type === 'image_url') {
    const image = part.image_url;
    return { type: 'input_image', image_url: isRecord(image) && image.url ? image.url : image };
  }
  return part;
}
