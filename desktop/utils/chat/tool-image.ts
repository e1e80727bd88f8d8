import { isRecord } from '../../../src/shared/records.js';
import type { ChatMessage } from './chat-messages.js';
import { buildToolResultContinuation } from './tool-result-continuation.js';

const IMAGE_TOOL = 'fetch-notebook-image';

export type FinishedToolCall = { name: string; args: unknown; result: unknown; image?: unknown };

/**
 * Parts a tool's result from the picture hidden in it, so that no event, record or text ever carries a picture's data.
 */
export function takeToolImage(name: string, result: unknown): { result: unknown; image?: unknown } {
  if (name !== IMAGE_TOOL || !isRecord(result)) return { result };
  const { _imageForClaude: image, ...shown } = result;
  return { result: shown, image };
}

/** Hands a finished call back to the model; only Claude gets the picture to see. */
export function buildToolResultMessage(
  model: string,
  { name, args, result, image }: FinishedToolCall,
): ChatMessage {
  const text = buildToolResultContinuation(name, args, result);
  if (!image || !model.startsWith('claude-')) return { role: 'user', content: text };
  if (!isComplete(image)) {
    const resultText = JSON.stringify(result);
    return {
      role: 'user',
      content: `Tool "${name}" completed with result: ${resultText}\n\nERROR: Image data structure invalid.`,
    };
  }
  return { role: 'user', content: [{ type: 'text', text }, image] };
}

function isComplete(image: unknown): boolean {
  if (!isRecord(image) || !image.type || !isRecord(image.source)) return false;
  return Boolean(image.source.type && image.source.data);
}
