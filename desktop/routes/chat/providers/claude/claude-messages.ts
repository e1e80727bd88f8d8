import type {
  ContentBlock,
  ImageBlockParam,
  ToolResultBlockParam,
} from '@anthropic-ai/sdk/resources/messages';
import type { ToolOutcome } from '../request-tools.js';

/** A model that thinks in between spreads its answer over several blocks. */
export function joinTextBlocks(content: ContentBlock[], separator: string): string {
  return content
    .flatMap((block) => (block.type === 'text' && block.text ? [block.text] : []))
    .join(separator);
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
