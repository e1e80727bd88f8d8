import type { GeminiActivityEntry } from './activity-entry.js';

/** Which pictures the memories of a prompt and of its answer show. */
export function findPictures({ userMessage, images, attachedImages, previewImage }: GeminiActivityEntry) {
  const isShownWithPrompt = userMessage.includes('[Image') || previewImage !== undefined;
  return {
    prompt: isShownWithPrompt ? images : attachedImages,
    answer: userMessage ? images.filter((name) => name === previewImage) : images,
  };
}
