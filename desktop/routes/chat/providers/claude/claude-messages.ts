import type {
  ContentBlock,
  ImageBlockParam,
  Message,
  ToolResultBlockParam,
} from '@anthropic-ai/sdk/resources/messages';
import type { ToolOutcome } from '../request-tools.js';

/** A model that thinks in between spreads its answer over several blocks, and puts blank ones before its calls. */
export function joinTextBlocks(content: ContentBlock[], separator: string): string {
  return content
    .flatMap((block) => (block.type === 'text' && block.text.trim() ? [block.text] : []))
    .join(separator);
}

/** The answer as the conversation goes on with it: the provider refuses blank texts, and calls without a result. */
export function toPastAnswer(content: ContentBlock[], results: ToolResultBlockParam[]): ContentBlock[] {
  const answered = new Set(results.map(({ tool_use_id }) => tool_use_id));
  return content.filter((block) => {
    if (block.type === 'text') return block.text.trim() !== '';
    return block.type !== 'tool_use' || answered.has(block.id);
  });
}

/**
 * What is wrong with the arguments of a call, if anything. The library closes half-written ones to valid JSON, so only
 * the end of the answer tells that the last call was cut short.
 */
export function findArgsError({ content, stop_reason }: Message, call: ContentBlock): string | undefined {
  return stop_reason !== 'tool_use' && call === content.at(-1)
    ? 'the answer ended in the middle of them'
    : undefined;
}

/** What the model is told of a call. Only Claude takes a picture as part of a result. */
export function toToolResult(id: string, { result, image, status }: ToolOutcome): ToolResultBlockParam {
  const text = JSON.stringify(result);
  return {
    type: 'tool_result',
    tool_use_id: id,
    // The system's pictures have this provider's form.
    content: image ? [{ type: 'text', text }, image as ImageBlockParam] : text,
    ...(status === 'error' && { is_error: true }),
  };
}
