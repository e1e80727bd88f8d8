import { findCloudProvider } from '#shared/models/catalog.js';
import { isRecord } from '#shared/values/unknown-values.js';
import type { ProposedToolCall, ToolResult } from '../model-rounds/model-round.js';
import type { CallOutcome } from '../tool-loop/call-runner.js';
import type { ChatMessage } from './chat-messages.js';
import type { ImageBlock } from './image-parts.js';
import { hasFailed } from './tool-failure.js';
import { buildToolResultContinuation } from './tool-result-continuation.js';

const NOTEBOOK_IMAGE_TOOL = 'fetch-notebook-image';

/**
 * Parts a tool's result from the pictures hidden in it, so that no event, record or text ever carries a picture's data.
 */
export function takeToolImages(result: unknown): { result: unknown; images: unknown[] } {
  if (!isRecord(result) || !result._imageForClaude) return { result, images: [] };
  const { _imageForClaude: images, ...shown } = result;
  return { result: shown, images: [images].flat() };
}

/** What came of a call. Nobody has looked yet whether its pictures are whole. */
export function toToolResult(call: ProposedToolCall, given: unknown): ToolResult & { images: ImageBlock[] } {
  const { result, images } = takeToolImages(given);
  return { call, result, images: images as ImageBlock[], isError: hasFailed(result) };
}

/** Hands a call back to the model as a message, with the pictures that it can see. */
export function buildToolResultMessage(
  model: string,
  { call: { name, arguments: args }, result, images = [], isRefused }: CallOutcome,
): ChatMessage {
  if (isRefused) return { role: 'user', content: result };
  const text = buildToolResultContinuation(name, args, result);
  const provider = findCloudProvider(model);
  // Those of the notebook are for Claude alone. Models on this computer may refuse the whole request over a picture.
  const isShown = name === NOTEBOOK_IMAGE_TOOL ? provider === 'anthropic' : provider;
  if (images.length === 0 || !isShown) return { role: 'user', content: text };
  if (!images.every(isComplete)) {
    const resultText = JSON.stringify(result);
    return {
      role: 'user',
      content: `Tool "${name}" completed with result: ${resultText}\n\nERROR: Image data structure invalid.`,
    };
  }
  return { role: 'user', content: [{ type: 'text', text }, ...images] };
}

function isComplete(image: unknown): boolean {
  if (!isRecord(image) || !image.type || !isRecord(image.source)) return false;
  return Boolean(image.source.type && image.source.data);
}
