import { isRecord } from '../../../../src/shared/unknown-values.js';
import type { ChatMessage } from './chat-messages.js';
import { buildToolResultContinuation } from './tool-result-continuation.js';

const NOTEBOOK_IMAGE_TOOL = 'fetch-notebook-image';

/** Some others refuse the whole request over a picture. */
const SEEING_MODEL = /^(claude|gemini|gpt)-/;

export type FinishedToolCall = { name: string; args: unknown; result: unknown; images: unknown[] };

/**
 * Parts a tool's result from the pictures hidden in it, so that no event, record or text ever carries a picture's data.
 */
export function takeToolImages(result: unknown): { result: unknown; images: unknown[] } {
  if (!isRecord(result) || !result._imageForClaude) return { result, images: [] };
  const { _imageForClaude: images, ...shown } = result;
  return { result: shown, images: [images].flat() };
}

/** Hands a finished call back to the model, with the pictures that it can see. */
export function buildToolResultMessage(
  model: string,
  { name, args, result, images }: FinishedToolCall,
): ChatMessage {
  const text = buildToolResultContinuation(name, args, result);
  // Those of the notebook are for Claude alone.
  const isShown = name === NOTEBOOK_IMAGE_TOOL ? model.startsWith('claude-') : SEEING_MODEL.test(model);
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
